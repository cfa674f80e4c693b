#include "support/plugin_test.h"

#include "model/constants.h"
#include "pimmet/command.h"
#include "pimmet/xml.h"
#include "trindle/log.h"
#include "trindle/strings.h"
#include "wessel/clips.h"

#include <dlfcn.h>

#include <set>
#include <sstream>

namespace {

// As CLIPS prints it.
std::string to_text(const DataPt& value) {
    std::ostringstream text;
    switch (value.tag) {
    case DataPt::Type::TYPE_LONG:
        text << value.integer;
        break;
    case DataPt::Type::TYPE_DOUBLE:
        text << value.floating;
        break;
    case DataPt::Type::TYPE_MULTI:
        text << '(';
        for (const auto& member : value.members)
            text << (member == value.members.front() ? "" : " ") << to_text(*member);
        text << ')';
        break;
    default:
        text << value.text;
    }
    return text.str();
}

} // namespace

PluginTest::PluginTest() {
    EXPECT_TRUE(environment.load_folder(GORV_SOURCE_DIR "/share/kb/classes"));
    environment.reset();
}

gorv::Node& PluginTest::add_node(const std::string& name) {
    auto node = std::make_shared<gorv::Node>();
    node->name = name;
    node->subcluster = gorv::DEFAULT_CLUSTER;
    node->architecture = "x86_64";
    node->roles = {gorv::ROLE_COMPUTE};
    return *nodes_.emplace_back(std::move(node));
}

gorv::datastore::Row& PluginTest::add_row(const std::string& provider, const std::string& host,
                                          const std::string& stdout_text,
                                          const std::string& stderr_text) {
    ++last_row_;
    gorv::datastore::Row row;
    row.row_id = last_row_;
    row.provider = provider;
    row.hostname = host;
    row.num_nodes = 1;
    row.node_names = {host};
    row.exit_status = 0;
    row.timestamp = 1000 + last_row_;
    row.unique_timestamp = 2000 + last_row_;
    row.stdout = stdout_text;
    row.stderr = stderr_text;
    row.OptionID = "default";
    row.row_db = "db";
    return (*rows_)[provider].emplace_back(std::move(row));
}

gorv::datastore::Row& PluginTest::run_provider(const std::string& provider,
                                               const std::string& host) {
    const gorv::xml::File description(GORV_SOURCE_DIR "/share/etc/providers/" + provider + ".xml");
    return run_provider(provider, host, gorv::xml::get_str(description.root(), "command", ""));
}

gorv::datastore::Row& PluginTest::run_provider(const std::string& provider, const std::string& host,
                                               const std::string& command) {
    EXPECT_NE(command, "") << provider;
    gorv::util::cmd run(gorv::str::replace(command, "%PROVIDER_AUXILIARY_PATH%", provider_scripts),
                        60);
    EXPECT_EQ(run.popen3(), 0);
    auto& row = add_row(provider, host, {run.out().begin(), run.out().end()},
                        {run.err().begin(), run.err().end()});
    row.exit_status = run.exit_status();
    return row;
}

bool PluginTest::run(const std::string& name) {
    void* library = dlopen((GORV_PLUGIN_DIR "/" + name + ".so").c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!library) {
        ADD_FAILURE() << dlerror();
        return false;
    }
    const NsCluster::Cluster cluster({nodes_.begin(), nodes_.end()});
    const auto create = reinterpret_cast<Extension* (*)(void*)>(dlsym(library, "create"));
    gorv::log::LOG_LEVEL = gorv::log::DEBUG;
    testing::internal::CaptureStderr();
    std::unique_ptr<Extension> plugin(create(environment.get()));
    plugin->set_cluster(has_cluster ? &cluster : nullptr);
    plugin->set_provider_data(rows_);
    plugin->set_expected_data(expected_data, type_map, element_types);
    const std::vector<void*> before = get_instances(environment.get(), "ROW");
    const bool result = plugin->parse();
    log = testing::internal::GetCapturedStderr();
    unreadable.clear();
    for (const auto& [row, reason] : plugin->get_unreadable_rows())
        unreadable.push_back(row->hostname);
    gorv::log::LOG_LEVEL = gorv::log::ERROR;
    // The library stays open: expected_data may hold objects whose code is in it.

    // The engine knows by its classes which rules can be judged.
    std::set<void*> known(before.begin(), before.end());
    for (const std::string& made : plugin->get_clips_classes())
        for (void* fact : get_instances(environment.get(), made))
            known.insert(fact);
    for (void* fact : get_instances(environment.get(), "ROW"))
        EXPECT_TRUE(known.contains(fact)) << name << " makes facts of a class that it doesn't name";

    for (const char* loss : {"takes one value", "values for"})
        EXPECT_EQ(log.find(loss), std::string::npos) << log;
    return result;
}

std::vector<PluginTest::Fact> PluginTest::facts(const std::string& class_name) const {
    std::vector<Fact> facts;
    for (const auto& instance : gorv::analysis::read_instances(environment.get(), class_name)) {
        Fact& fact = facts.emplace_back();
        for (const auto& [slot, value] : instance)
            fact[slot] = to_text(value);
    }
    return facts;
}

std::vector<std::string> PluginTest::values(const std::string& class_name,
                                            const std::string& slot) const {
    std::vector<std::string> values;
    for (const Fact& fact : facts(class_name))
        values.push_back(fact.at(slot));
    return values;
}
