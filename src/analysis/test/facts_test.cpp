#include "temporary_directory.h"
#include "wessel/clips.h"
#include "wessel/cluster.h"
#include "wessel/environment.h"
#include "wessel/extension.h"
#include "wessel/network_device.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using gorv::analysis::Environment;
using gorv::analysis::read_instances;
using testing::ElementsAre;

namespace {

// The classes that a text defines.
struct Classes : Environment {
    explicit Classes(const std::string& text) {
        const TemporaryDirectory folder;
        std::ofstream(folder / "classes.clp") << text;
        EXPECT_TRUE(load_rules(folder / "classes.clp", folder.path));
        reset();
    }
};

struct PlugIn : Extension {
    explicit PlugIn(const Environment& environment) : Extension(environment.get()) {
        set_name("part");
    }
    bool parse() override { return true; }
    bool sanitize_values(std::map<std::string, std::vector<std::string>>& values,
                         const Conditionals&) const override {
        return !values.contains("speed") || values["speed"] != std::vector<std::string>{"-1"};
    }
    using Extension::set_conditional_variables;
    using Extension::update_header_route;
};

const std::string part = R"((defclass PART (is-a USER) (slot label) (slot speed (default 5))
  (slot expected-speed) (multislot tags))
)";

} // namespace

TEST(Facts, ValuesKeepTheirKind) {
    Classes classes(part + R"((defrule seen (object (is-a PART) (label ?n) (tags $?t)) =>
                                 (printout t (type ?n) " " (length$ ?t) " " $?t crlf))
)");
    PlugIn plugin(classes);
    plugin.set_header({"label", "tags", "row-id"}); // the last one may be missing
    DpMulti tags;
    for (const DataPt& tag : {DataPt("a b"), DataPt("\"c \\\"d\\\"\""), DataPt(""), DataPt(7)})
        tags.append(tag);
    plugin.route({"\") (system \"touch x\") (\"", tags, 1});
    plugin.route({"(system \"touch x\")", "one", 1});

    const auto parts = read_instances(classes.get(), "PART");
    ASSERT_EQ(parts.size(), 2u);
    // A text in quotes is a string, whatever stands between them; all others are symbols.
    EXPECT_EQ(parts[0].at("label").text, R"x(") (system \"touch x\") (")x");
    EXPECT_EQ(parts[1].at("label").text, "(system \"touch x\")");
    const auto& members = parts[0].at("tags").members;
    ASSERT_EQ(members.size(), 4u);
    EXPECT_EQ(members[0]->text, "a b");
    EXPECT_EQ(members[1]->text, "\"c \\\"d\\\"\"");
    EXPECT_EQ(members[2]->text, "\"\""); // lists that run side by side keep their length
    EXPECT_EQ(members[3]->integer, 7);
    EXPECT_EQ(parts[1].at("tags").members.size(), 1u);
    EXPECT_EQ(parts[0].at("speed").integer, 5);

    // Neither an unknown slot nor a class that doesn't exist keeps the rules from running,
    // and they see no instance that is half done.
    using Record = std::map<std::string, DataPt>;
    EXPECT_THROW(plugin.route(Record{{"label", "x"}, {"lable", "x"}}), std::runtime_error);
    plugin.set_clips_class_name("NOTHING");
    EXPECT_THROW(plugin.route(Record{{"label", "x"}}), std::runtime_error);
    classes.run();
    EXPECT_EQ(classes.take_output(), "SYMBOL 1 (one)\nSTRING 4 (a b \"c \"d\"\" \"\" 7)\n");
}

TEST(Facts, ASlotKeepsItsDefaultWhenThePlugInRefusesTheValue) {
    Classes classes(part);
    PlugIn plugin(classes);
    DpMulti two;
    two.append(1);
    two.append(2);
    plugin.route({{"label", "a"}, {"speed", -1}});
    plugin.route({{"label", "b"}, {"speed", 2.5}});
    plugin.route({{"label", "c"}, {"speed", two}});
    const auto parts = read_instances(classes.get(), "PART");
    ASSERT_EQ(parts.size(), 3u);
    EXPECT_EQ(parts[0].at("speed").integer, 5);
    EXPECT_EQ(parts[1].at("speed").floating, 2.5);
    EXPECT_EQ(parts[2].at("speed").integer, 5);
}

TEST(Facts, RulesSeeEachOthersInstancesAfterAPlugInHasThrown) {
    Classes classes(part + R"((defrule first => (make-instance of PART (label made)))
(defrule second (object (is-a PART) (label made)) => (printout t seen))
)");
    struct Throwing : PlugIn {
        using PlugIn::PlugIn;
        bool sanitize_values(std::map<std::string, std::vector<std::string>>&,
                             const Conditionals&) const override {
            throw std::runtime_error("no number");
        }
    } plugin(classes);
    EXPECT_THROW(plugin.route({{"label", "a"}, {"speed", 1}}), std::runtime_error);
    classes.run();
    EXPECT_EQ(classes.take_output(), "seen");
}

TEST(Facts, ExpectedValuesJoinTheRecordsThatTheyApplyTo) {
    Environment environment;
    PlugIn plugin(environment);
    gorv::Solution solution;
    solution.slots = {{"expected-speed", {{"role", {{"head", "10"}, {"login", "many"}}}}},
                      {"expected-size", {{"default", {{"default", "3 \"x\""}}}}}};
    Transform::Conditionals conditionals;
    Transform::Expectations expectations;
    plugin.set_conditional_variables(solution, conditionals, expectations);
    Transform::TypeMap types{{"speed", DataPt::Type::TYPE_LONG},
                             {"expected-size", DataPt::Type::TYPE_STRING}};
    Transform::TypeMap element_types;

    const auto expected_speed = [&](const char* role) {
        DpMulti roles;
        roles.append("compute");
        roles.append(role);
        std::map<std::string, DataPt> record{{"role", roles}};
        plugin.update_header_route(record, conditionals, expectations, types, element_types);
        EXPECT_EQ(record["expected-size"].text, "\"3 \\\"x\\\"\"");
        return record.contains("expected-speed") ? record["expected-speed"].integer : 0;
    };
    EXPECT_EQ(expected_speed("head"), 10);
    EXPECT_EQ(expected_speed("login"), 0); // "many" is no number
    EXPECT_EQ(expected_speed("storage"), 0);
}

TEST(Facts, AnInstanceTextIsReadButNeverRun) {
    Classes classes(part);
    clips_eval_string(classes.get(), "(make-instance of PART (label a-b )(speed 1.5) "
                                     "(tags (create$  #x 0 \"a \\\"b\\\" (c)\" -3 t[usec])))");
    const char* const refused[] = {
        "(make-instance of PART (label (system \"touch x\")))",
        "(make-instance of PART (label a)) (exit)",
        "(make-instance of PART (label a) ) ; (",
        "(make-instance of PART (label a;b))",
        "(make-instance of PART ((exit) a))",
        "(make-instance of PART (label \"a))",
        "(make-instance of PART (label a)",
        "(exit)",
        "",
    };
    for (const char* text : refused)
        clips_eval_string(classes.get(), text);

    std::string many = "(make-instance of PART (label many) (tags (create$ ";
    for (int i = 0; i < 200'000; ++i)
        many += " 1.5";
    clips_eval_string(classes.get(), many + ")))");

    const auto parts = read_instances(classes.get(), "PART");
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(parts[0].at("label").text, "a-b");
    EXPECT_EQ(parts[0].at("speed").floating, 1.5);
    const auto& tags = parts[0].at("tags").members;
    ASSERT_EQ(tags.size(), 5u);
    EXPECT_EQ(tags[0]->text, "#x");
    EXPECT_EQ(tags[1]->integer, 0);
    EXPECT_EQ(tags[2]->text, "\"a \\\"b\\\" (c)\"");
    EXPECT_EQ(tags[3]->integer, -3);
    EXPECT_EQ(tags[4]->text, "t[usec]");
    EXPECT_EQ(parts[1].at("tags").members.size(), 200'000u);
}

TEST(Facts, CopiesOfAListShareItsMembers) {
    DpMulti list;
    list.append(1);
    DataPt copy = list;
    copy = *&copy;
    copy.members[0]->integer = 2;
    EXPECT_EQ(copy.tag, DataPt::Type::TYPE_MULTI);
    EXPECT_EQ(list.members[0]->integer, 2);
}

TEST(Environment, ReturnsToAFolderThatNoPathLeadsTo) {
    const TemporaryDirectory folder;
    std::filesystem::create_directory(folder / "gone");
    std::filesystem::current_path(folder / "gone");
    std::filesystem::remove(folder / "gone");
    const Classes classes(part);
    EXPECT_TRUE(std::filesystem::equivalent("..", folder.path));
    std::filesystem::current_path("/");
}

TEST(Environment, RunsEveryCommandOfAFile) {
    const TemporaryDirectory folder;
    const std::string rule = "(defrule seen =>)", path = folder / "rules.clp";
    std::ofstream(folder / "more.clp") << rule;
    const struct {
        std::string text;
        bool is_known = true;
        std::string complaint = "";
    } cases[] = {
        {rule}, // the last line may lack its end
        {"\r\n; (\r\n(defrule seen \"a \\\" ( b\" ; )\r\n =>)\r\n"},
        {"\xEF\xBB\xBF" + rule},
        {"(batch* more.clp)\n"},
        {"(defrule other =>)) " + rule},
        {"word " + rule, true, "outside of parentheses: word"},
        {"(no-such 1)\n" + rule, true, "no-such"},
        {"(defrule seen =>\n", false, "lacks a parenthesis that closes (defrule seen"},
        {"; " + std::string(1'000'000, 'a') + "\n" + rule}, // each in a moment
        {"(defrule seen" + std::string(1'000'000, ' ') + "=>)"},
        {"(defrule other => (printout t" + std::string(1'000'000, ' ') + "))\n" + rule},
        {"(batch* rules.clp)\n" + rule, true, "unable to open file"}, // itself
        {rule + rule},
        {rule + "(defrule seen => (halt))", true, "The rule seen of "},
        {"(load more.clp)(defrule seen => (halt))", true, "another one, of more.clp"},
        {rule + "(undefrule seen)(defrule seen => (halt))"},
        {rule + "(deffunction f (?x))(deffunction f (?x) 1)(deffunction f (?x) 1)"},
        {rule + "(deffunction f (?x) 1)(deffunction f(?x) 2)", true, "The function f of "},
        {rule + "(defclass A (is-a USER))(defclass A (is-a USER) (slot a))", true, "The class A "},
        {rule + "\n)\n"},
    };
    for (const auto& [text, is_known, complaint] : cases) {
        std::ofstream(path) << text;
        Environment environment;
        EXPECT_TRUE(environment.load_rules(path, folder.path));
        EXPECT_EQ(environment.has_rule("seen"), is_known) << text.substr(0, 80);
        const std::string output = environment.take_output();
        EXPECT_THAT(output, testing::HasSubstr(complaint));
        EXPECT_EQ(Environment::find_complaint(output).empty(), complaint.empty()) << output;
    }
}

TEST(Cluster, NodesAreFoundByNameAndAlias) {
    gorv::Node first, second;
    first.name = "node1";
    first.aliases = {"head", "node2"};
    second.name = "node2";
    const NsCluster::Cluster cluster(
        {std::make_shared<const gorv::Node>(first), std::make_shared<const gorv::Node>(second)});
    const auto name = [&](const char* host) {
        const auto found = cluster.find(host);
        return gorv::is_valid(found) ? gorv::get_node(found).name : "";
    };
    EXPECT_EQ(name("head"), "node1");
    EXPECT_EQ(name("node2"), "node2");
    EXPECT_EQ(name("Node1"), "");
    EXPECT_EQ(name("node1.site"), "");
}

TEST(NetworkDevice, TheFirstAdapterThatFitsTellsWhatToExpect) {
    Classes classes(R"((defclass NETWORK_DEVICE (is-a USER) (slot fabric) (slot provider)
  (slot device) (slot bandwidth) (slot latency))
(definstances devices
  (of NETWORK_DEVICE (fabric ofi) (provider "psm2") (device "") (bandwidth 12000.0) (latency 1.5))
  (of NETWORK_DEVICE (fabric ofi) (provider "") (device "Adapter 9") (bandwidth 5) (latency 5))
  (of NETWORK_DEVICE (fabric ofi) (provider "") (device "") (bandwidth 1000) (latency 2)))
)");
    NetworkDevice devices(classes.get());
    EXPECT_FALSE(devices.parse());
    const auto node = std::make_shared<gorv::Node>();
    node->name = "node1";
    const NsCluster::Cluster cluster({node});
    devices.set_cluster(&cluster);
    EXPECT_TRUE(devices.parse());
    double bandwidth = 0, latency = 0;
    EXPECT_TRUE(devices.get_ofi_expected_perf("node1", "psm2", bandwidth, latency));
    EXPECT_EQ(std::pair(bandwidth, latency), std::pair(12000.0, 1.5));
    EXPECT_TRUE(devices.get_ofi_expected_perf("node1", "verbs", bandwidth, latency));
    EXPECT_EQ(std::pair(bandwidth, latency), std::pair(1000.0, 2.0));

    const auto data = std::make_shared<Extension::ProviderData>();
    auto& row = (*data)["lspci"].emplace_back();
    row.hostname = "node1";
    row.stdout = "Device: Adapter 9";
    devices.set_provider_data(data);
    EXPECT_TRUE(devices.parse());
    EXPECT_TRUE(devices.get_ofi_expected_perf("node1", "verbs", bandwidth, latency));
    EXPECT_EQ(std::pair(bandwidth, latency), std::pair(5.0, 5.0));
    EXPECT_FALSE(devices.get_tmi_expected_perf("node1", "psm2", bandwidth, latency));
    EXPECT_EQ(bandwidth, 5);
}
