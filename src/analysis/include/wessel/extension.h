// Base of the analyzer plug-ins, which turn stored provider output into facts, and
// the values that facts are made of. How a plug-in is written: analyzer/common/plugin.h.
#pragma once

#include "model/row.h"
#include "model/solution.h"
#include "wessel/cluster.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

// Plug-ins name the classes without this namespace. It keeps their virtual functions apart from
// those of a program that runs the checks itself and has classes of the same names.
namespace gorv::facts {

// One value of a fact. A text in double quotes becomes a CLIPS string, any other one a
// symbol; an empty text leaves the slot at its default. The members of a list are
// shared by its copies.
class DataPt {
public:
    using Type = gorv::templates::DataPt_TYPES;

    DataPt() = default;
    DataPt(int value) : DataPt(static_cast<long>(value)) {}
    DataPt(long value) : tag(Type::TYPE_LONG), integer(value) {}
    DataPt(double value) : tag(Type::TYPE_DOUBLE), floating(value) {}
    DataPt(std::string value) : tag(Type::TYPE_STRING), text(std::move(value)) {}
    DataPt(const char* value) : DataPt(std::string(value)) {}
    DataPt(const DataPt&) = default;
    DataPt& operator=(const DataPt&) = default;
    DataPt(DataPt&&) = default;
    DataPt& operator=(DataPt&&) = default;
    virtual ~DataPt() = default;

    Type tag = Type::TYPE_UNKNOWN;
    std::int64_t integer = 0;
    double floating = 0;
    std::string text;
    std::vector<std::shared_ptr<DataPt>> members;
};

// A list value.
class DpMulti : public DataPt {
public:
    DpMulti() { tag = Type::TYPE_MULTI; }
    void append(DataPt value) { members.push_back(std::make_shared<DataPt>(std::move(value))); }
};

// What turns records into facts: instances of CLIPS classes.
class Transform {
public:
    // A value that holds where a slot has a certain other value: the slot it is for, and
    // (the slot to look at, its value, the expected value).
    using Conditional = std::pair<std::string, std::tuple<std::string, std::string, std::string>>;
    using Conditionals = std::vector<Conditional>;
    // A slot and the value expected whatever the others hold.
    using Expectations = std::vector<std::pair<std::string, std::string>>;
    using TypeMap = gorv::templates::CLIPS_MAP_TYPE;

    explicit Transform(void* clips_env) : clips_env(clips_env) {}
    virtual ~Transform() = default;
    Transform(const Transform&) = delete;
    Transform& operator=(const Transform&) = delete;

    // Makes the facts. Called once; false means that there was nothing to analyse.
    virtual bool parse() = 0;

    // One record is one instance of the current class. A list gives the slots of the
    // header their values in order, a map names its slots. Throws std::runtime_error, and no rule
    // sees the record, when no file of the knowledge base defines the class or a slot of it; only
    // node_id, option-id, timestamp, row-id, row-db and what a site expects may be missing there.
    virtual void route(const std::vector<DataPt>& record);
    virtual void route(const std::map<std::string, DataPt>& record);

    // Asked for each slot before its value is set, with the slot's name and its value as
    // texts. False leaves the slot at its default.
    virtual bool sanitize_values(std::map<std::string, std::vector<std::string>>& values,
                                 const Conditionals& attributes) const = 0;

    void set_name(const std::string& value) { name = value; }
    // For the records routed next. Without one it is the plug-in's name in upper case.
    void set_clips_class_name(const std::string& value) { clips_class_name = value; }
    void set_header(const std::vector<std::string>& slots) { header = slots; }
    void set_route_mask(int value) { route_mask = value; } // has no effect

protected:
    std::string name;
    void* clips_env;
    std::string clips_class_name;
    std::vector<std::string> header;
    int route_mask = 0;
    std::map<std::string, std::vector<std::string>> slot_values;

private:
    void make_fact(const std::vector<std::pair<std::string, const DataPt*>>& slots);
};

// An analyzer plug-in. Its file exports `extern "C" Extension* create(void* context)`,
// whose context is the CLIPS environment; the engine deletes the object.
class Extension : public Transform {
public:
    using ProviderData = std::unordered_map<std::string, std::vector<gorv::datastore::Row>>;
    using ExpectedData = std::map<std::string, gorv::Solution>;

    explicit Extension(void* context) : Transform(context) {}

    // The sizes of what plug-ins share with the engine, which runs none that was built with others.
    // Inlined, as a plug-in that called the engine's function would get the engine's sizes.
    using Sizes = std::array<std::size_t, 5>;
    [[gnu::always_inline]] static Sizes sizes() {
        return {sizeof(Extension), sizeof(gorv::datastore::Row), sizeof(gorv::Solution),
                sizeof(NsCluster::Cluster), sizeof(gorv::Node)};
    }
    const Sizes built_with = sizes();

    bool sanitize_values(std::map<std::string, std::vector<std::string>>& values,
                         const Conditionals& attributes) const override;

    // Those that the plug-in makes facts of. With none it may be any.
    void set_clips_classes(const std::set<std::string>& classes) { clips_classes = classes; }
    const std::set<std::string>& get_clips_classes() const { return clips_classes; }

    // Set before parse().
    void set_cluster(const NsCluster::Cluster* nodes) { cluster = nodes; }
    void set_provider_data(std::shared_ptr<ProviderData> rows) { provider_data = std::move(rows); }
    void set_guest_data(std::shared_ptr<ProviderData> rows) { guest_data = std::move(rows); }
    void set_expected_data(std::shared_ptr<ExpectedData> expected, std::shared_ptr<TypeMap> types,
                           std::shared_ptr<TypeMap> element_types);

    // The results that parse() couldn't read, each with the reason. They count as checks that
    // couldn't run.
    using UnreadableRows = std::vector<std::pair<const gorv::datastore::Row*, std::string>>;
    const UnreadableRows& get_unreadable_rows() const { return unreadable_rows; }
    // The providers that parse() has looked for.
    const std::set<std::string>& get_asked_providers() const { return asked_providers; }

protected:
    // Sorts the expected values of a class into those that always hold and those that
    // hold under a condition.
    void set_conditional_variables(gorv::Solution& solution, Conditionals& conditionals,
                                   Expectations& expectations);

    // Adds to a record the expected values that apply to it, as the types of their slots
    // want them.
    void update_header_route(std::map<std::string, DataPt>& record, Conditionals& conditionals,
                             Expectations& expectations, TypeMap& types, TypeMap& element_types);

    const NsCluster::Cluster* cluster = nullptr;
    // The rows that count, by provider, their output decoded. Never null; a lookup of a provider
    // without rows adds an empty list.
    std::shared_ptr<ProviderData> provider_data = std::make_shared<ProviderData>();
    std::shared_ptr<ExpectedData> expected_data; // by class; may be null, as the types
    std::shared_ptr<TypeMap> type_map;
    std::shared_ptr<TypeMap> data_type_map; // of list members
    std::set<std::string> clips_classes;
    UnreadableRows unreadable_rows; // of provider_data
    mutable std::set<std::string> asked_providers;
    // The same of runs that tell of the cluster's nodes, but were started by others.
    std::shared_ptr<ProviderData> guest_data = std::make_shared<ProviderData>();
};

} // namespace gorv::facts

using gorv::facts::DataPt;
using gorv::facts::DpMulti;
using gorv::facts::Extension;
using gorv::facts::Transform;
