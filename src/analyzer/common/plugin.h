// What an analyzer plug-in is made of. It reads the stored output of its providers and
// sends facts, which the rules in share/kb judge. A complete one:
//
//     // The kernel's release: provider "release" to class RELEASE.
//     #include "common/plugin.h"
//
//     namespace gorv::analyzer {
//
//     class Release : public Plugin {
//     public:
//         explicit Release(void* context) : Plugin(context, "release") {}
//
//         bool parse() override {
//             for (const Row& row : rows("release")) {
//                 const Node* node = node_of(row);
//                 const auto release = after(row.stdout, "Linux version ");
//                 if (!release)
//                     add_unreadable(row);
//                 else if (node)
//                     send("RELEASE", row, {{"role", list(node->roles)},
//                                           {"release", quoted(*release)}});
//             }
//             return !rows("release").empty();
//         }
//     };
//
//     } // namespace gorv::analyzer
//
//     GORV_ANALYZER(gorv::analyzer::Release)
//
// It stands in analyzer/plugins/release.cpp, from which the build makes release.so, with
// its class in share/kb/classes and its tests in analyzer/test (see support/plugin_test.h).
// A class or slot that isn't defined there never reaches the rules, and counts as a failure of the
// plug-in.
#pragma once

#include "common/text.h"
#include "trindle/log.h"
#include "wessel/clips.h"
#include "wessel/extension.h"

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace gorv::analyzer {

// Slots with their values. `record.emplace_back("slot", value)` adds one.
using Record = std::vector<std::pair<std::string, DataPt>>;

// The items as one value: texts and numbers as they are, what `form` makes of them with
// a second argument: list(names, quoted), list(rows, &Row::row_id).
template <class Items>
DpMulti list(const Items& items) {
    DpMulti values;
    for (const auto& item : items)
        values.append(item);
    return values;
}
template <class Items, class Form>
DpMulti list(const Items& items, Form form) {
    DpMulti values;
    for (const auto& item : items)
        values.append(std::invoke(form, item));
    return values;
}

// Whether the node has a role that runs computations.
bool is_compute_node(const Node& node);

class Plugin : public Extension {
protected:
    using Row = datastore::Row;

    // A rule that wants facts which no plug-in of the run makes couldn't be judged. The classes
    // tell it; without them the plug-in may make any.
    Plugin(void* context, const std::string& name, const std::set<std::string>& classes = {})
        : Extension(context) {
        set_name(name);
        set_clips_classes(classes);
    }

    using Sources = std::vector<const Row*>; // results that a fact rests on

    // The results of a provider on the cluster's nodes that count, in the order of storing: a
    // node's newest of each option set. Their providers may have failed, so expect any text.
    const std::vector<Row>& rows(const std::string& provider) const;
    // The same, with runs across the cluster's nodes that others have started. A run's node_names
    // are those that it still tells of.
    Sources runs(const std::string& provider) const;
    // The same for each host that has any.
    std::map<std::string, Sources> rows_by_host(const std::string& provider) const;

    // The node that a result is from. Null, with a debug record, when the cluster has none.
    // That has two wordings.
    enum Wording { NAME_AT_THE_END, NAME_IN_THE_MIDDLE };
    const Node* node_of(const Row& row, Wording wording = NAME_AT_THE_END) const;
    // The same for a name in an output, without a record. One of the names may lack its
    // domain.
    const Node* find_node(const std::string& host) const;

    // Makes a fact of the class. The slots node_id, option-id, timestamp, row-id and row-db tell
    // which result it rests on, unless the record has them itself: that of a run across nodes needs
    // its own node_id, as only the node is named otherwise that began it.
    void send(const std::string& class_name, const Row& source, Record record);
    // The same for several results; the first three are those of the last one.
    void send(const std::string& class_name, const Sources& sources, Record record);
    // Takes the record as it is, and adds what the site's configuration expects of the class.
    void send_with_expected(const std::string& class_name, const Record& record);

    // For a result that isn't what its provider prints: nobody knows what the node has. Its facts
    // give no verdict, and the reports name it.
    void add_unreadable(const Row& row);
};

} // namespace gorv::analyzer

// Ends the file of a plug-in: lets the engine make an object of the class.
#define GORV_ANALYZER(CLASS)                                                                       \
    extern "C" __attribute__((visibility("default"))) Extension* create(void* context) {           \
        return new CLASS(context);                                                                 \
    }
