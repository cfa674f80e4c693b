#include "rule_files.h"

#include "temporary_directory.h"
#include "trindle/log.h"
#include "wessel/clips.h"
#include "wessel/environment.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace gorv;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

Element slot(std::string name, std::string comparison, std::string value, std::string how = "") {
    Element element;
    element.type = ELEMENT_TYPE::SLOT;
    element.internals.slot = {-1, false, comparison, how, value, name};
    return element;
}

Element statement(CONTROL_TYPE type, std::vector<Element> elements) {
    Element element;
    element.type = ELEMENT_TYPE::CONTROL_STATEMENT;
    element.internals.statement = {type, std::move(elements)};
    return element;
}

Element rule(std::string id, std::vector<Element> elements, std::set<std::string> nodes = {}) {
    Element element;
    element.type = ELEMENT_TYPE::RULE;
    RuleBlock& block = element.internals.rule_block;
    block.class_name = "BENCHMARK";
    block.message_id = id;
    block.nodes = nodes;
    block.elements = std::move(elements);
    return element;
}

// Writes the rules and says which facts of the class make each of them fire.
class GeneratedRules : public testing::Test {
protected:
    GeneratedRules() {
        config.rule_config.kb_path = directory.path;
        config.rule_config.rules_dir = "made (here)";
        config.rule_config.rules_xml = "/tmp/rules.xml";
        std::ofstream(directory / "facts.clp")
            << "(defclass BENCHMARK (is-a ROW) (slot flops) (multislot states) (slot text))\n"
               "(definstances facts\n"
               "  (of BENCHMARK (node_id slow) (flops 5) (states up down) (text \"a \\\"b\\\"\"))\n"
               "  (of BENCHMARK (node_id fast) (flops 50.0) (states up up) (text \"1.20\")))\n";
    }

    std::string written(const std::string& name) const {
        std::ifstream file(directory / ("made (here)/" + name));
        return {std::istreambuf_iterator<char>(file), {}};
    }

    std::vector<std::string> nodes_found(const std::string& name) const {
        analysis::Environment clips;
        EXPECT_TRUE(clips.load_folder(GORV_SOURCE_DIR "/share/kb/classes"));
        clips.load_rules(directory / "facts.clp", directory.path);
        clips.load_rules(directory / ("made (here)/" + name + ".clp"), directory.path);
        EXPECT_TRUE(clips.has_rule(name)) << clips.take_output() << written(name + ".clp");
        clips.reset();
        clips.run();
        std::vector<std::string> nodes;
        for (auto& sign : analysis::read_instances(clips.get(), "SIGN"))
            nodes.push_back(sign["node_id"].members.at(0)->text);
        std::ranges::sort(nodes);
        return nodes;
    }

    TemporaryDirectory directory;
    Config config;
};

} // namespace

TEST_F(GeneratedRules, FindWhatTheirConditionsSay) {
    using enum CONTROL_TYPE;
    const std::string slow = "slow", fast = "fast";
    const struct {
        Element rule;
        std::vector<std::string> nodes;
    } cases[] = {
        {rule("all-facts", {}), {fast, slow}},
        {rule("less", {slot("flops", "<", "20")}), {slow}},
        {rule("equal-numbers", {slot("flops", "", "50")}), {fast}},
        {rule("quotes", {slot("text", "eq", "a \"b\"")}), {slow}},
        {rule("long", {slot("text", "neq", std::string(100'000, '1'))}), {fast, slow}},
        {rule("signs", {slot("flops", ">", "+1.e1")}), {fast}},
        {rule("any", {slot("states", "eq", "down")}), {slow}},
        {rule("all", {slot("states", "eq", "up", "all")}), {fast}},
        {rule("none", {slot("states", "eq", "down", "none")}), {fast}},
        {rule("both", {slot("flops", ">=", "5"), slot("text", "neq", "1.20")}), {slow}},
        {rule("or", {statement(OR, {slot("flops", ">", "20"), slot("text", "neq", "1.20")})}),
         {fast, slow}},
        {rule("not", {statement(NOT, {slot("flops", "<=", "20")}), statement(AND, {})}), {fast}},
        {rule("node", {}, {"", "slow", "other"}), {slow}},
    };
    for (const auto& c : cases)
        config.rule_config.ruleVector.push_back(c.rule);
    ASSERT_EQ(write_rule_files(config), 0);
    for (const auto& c : cases)
        EXPECT_EQ(nodes_found(c.rule.internals.rule_block.message_id), c.nodes)
            << c.rule.internals.rule_block.message_id;
}

TEST_F(GeneratedRules, AreWrittenAsTheListingReadsThem) {
    Element low = rule("low%flops", {slot("flops", "<", "20")});
    low.internals.rule_block.severity = 75;
    config.rule_config.message_prefix = "site/";
    config.rule_config.ruleVector = {low};
    ASSERT_EQ(write_rule_files(config), 0);
    EXPECT_EQ(written("site_low_flops.clp"), "(defrule site_low_flops\n"
                                             "  \"Generated from rules.xml\"\n"
                                             "  ?o <- (object (is-a BENCHMARK))\n"
                                             "  (test (slot-holds any < 20 (send ?o get-flops)))\n"
                                             "  =>\n"
                                             "  (make-instance of SIGN\n"
                                             "    (id \"site/low%flops\")\n"
                                             "    (severity 75)\n"
                                             "    (node_id (send ?o get-node_id))\n"
                                             "    (row-id (send ?o get-row-id))\n"
                                             "    (row-db (send ?o get-row-db))))\n");
}

// What can't stand in a rule as a name costs that rule only.
TEST_F(GeneratedRules, LeaveOutWhatIsNoRule) {
    auto& rules = config.rule_config.ruleVector;
    rules = {rule("good", {}),
             rule("", {}),
             rule("code", {slot("x) (system \"touch /tmp/x\"", "eq", "1")}),
             rule("comparison", {slot("flops", "like", "1")}),
             rule("threshold", {slot("flops", ">", "95%")}),
             rule("good", {}),
             rule("7", {}),
             rule("a blank", {}),
             rule("a:colon", {}),
             rule("a\"quote", {}),
             rule("long", {slot(std::string(100'000, 'x') + ')', "eq", "1")})};
    testing::internal::CaptureStderr();
    EXPECT_EQ(write_rule_files(config), 1);
    const std::string errors = testing::internal::GetCapturedStderr();
    EXPECT_THAT(errors, HasSubstr("msg_id \"\" is left out: it has no msg_id"));
    EXPECT_THAT(errors, HasSubstr("unknown constraint 'like'"));
    EXPECT_THAT(errors, HasSubstr("'95%' is no number"));
    EXPECT_THAT(errors, HasSubstr("'a blank' can't be the id of a sign"));

    std::vector<std::string> files;
    for (const Element& element : rules)
        files.push_back(element.internals.rule_block.rule_filename);
    EXPECT_THAT(
        files, ElementsAre("good.clp", "", "", "", "", "good-2.clp", "rule-7.clp", "", "", "", ""));
    EXPECT_THAT(nodes_found("rule-7"), ElementsAre("fast", "slow"));
}

// One that CLIPS can't evaluate would spoil the others.
TEST_F(GeneratedRules, AreTriedOnAnEmptyFact) {
    config.layer_config.install_path = directory.path;
    config.rule_config.kb_path = std::filesystem::relative(directory.path);
    std::filesystem::create_directories(directory / "kb");
    std::filesystem::create_directory_symlink(GORV_SOURCE_DIR "/share/kb/classes",
                                              directory / "kb/classes");
    auto& rules = config.rule_config.ruleVector;
    rules = {rule("good", {slot("flops", "<", "20")}), rule("slot", {slot("flobs", "<", "20")}),
             rule("class", {})};
    rules[0].internals.rule_block.class_name = rules[1].internals.rule_block.class_name = "HARLEN";
    testing::internal::CaptureStderr();
    EXPECT_EQ(write_rule_files(config), 1);
    const std::string errors = testing::internal::GetCapturedStderr();
    EXPECT_THAT(errors, HasSubstr("the class has no slot flobs\n"));
    EXPECT_THAT(errors, HasSubstr("there is no class BENCHMARK\n"));
    EXPECT_NE(written("good.clp"), "");
    for (const auto& file : std::filesystem::directory_iterator(directory / "made (here)"))
        EXPECT_EQ(file.path().filename(), "good.clp");

    // A mistake costs no rule that works, and no name one that somebody has written.
    const std::string good = written("good.clp"), own = "(defrule class\n  =>)\n";
    std::ofstream(directory / "made (here)/class.clp") << own;
    rules[0].internals.rule_block.elements = {slot("flobs", "<", "20")};
    rules[2].internals.rule_block.class_name = "HARLEN";
    testing::internal::CaptureStderr();
    EXPECT_EQ(write_rule_files(config), 1);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("another rule stands in "));
    EXPECT_EQ(written("good.clp"), good);
    EXPECT_EQ(written("class.clp"), own);
}
