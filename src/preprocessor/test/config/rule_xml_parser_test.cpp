#include "installation.h"
#include "preprocessor/rule_xml_parser.h"

using namespace gorv;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class RuleDescriptions : public Installation {
protected:
    int parse(const std::string& content) {
        config.rule_config.rules_xml =
            write("rules.xml", "<configuration>" + content + "</configuration>");
        config.rule_config.rules_xsd = root + "/etc/rules_generator.xsd";
        config.rule_config.ruleVector.clear();
        return run([&] { return parseRulesXML(config); });
    }

    const std::vector<Element>& rules() const { return config.rule_config.ruleVector; }
};

// Conditions as text, such as " (and x (not y))".
std::string text(const std::vector<Element>& elements) {
    std::string result;
    for (const Element& element : elements) {
        const auto& [rule, slot, statement] = element.internals;
        if (element.type == ELEMENT_TYPE::SLOT)
            result += " " + slot.name + slot.value_constraint + slot.value;
        else
            result += (statement.type == CONTROL_TYPE::OR    ? " (or"
                       : statement.type == CONTROL_TYPE::AND ? " (and"
                                                             : " (not") +
                      text(statement.elements) + ")";
    }
    return result;
}

} // namespace

TEST_F(RuleDescriptions, RulesAreTreesOfConditions) {
    ASSERT_EQ(parse(R"(
        <config><kb_path>/kb</kb_path><rules_directory>rules</rules_directory></config>
        <values>
          <rule class="HARLEN" msg_id="low" severity="warning" nodes="a,b,,a" list="true">
            <or_statement>
              <slot value="20" value_constraint="&lt;" multislot_constraint="any">flops</slot>
              <not_statement><slot>x</slot></not_statement>
            </or_statement>
            <slot>y</slot>
          </rule>
          <rule class="MOSSEL" list="TRUE"/>
        </values>)"),
              0)
        << errors;
    EXPECT_EQ(config.rule_config.kb_path + config.rule_config.rules_dir, "/kbrules");
    ASSERT_EQ(rules().size(), 2);
    const RuleBlock& rule = rules()[0].internals.rule_block;
    EXPECT_EQ(rules()[0].type, ELEMENT_TYPE::RULE);
    EXPECT_EQ(rule.class_name + rule.message_id, "HARLENlow");
    EXPECT_EQ(rule.severity, 25);
    EXPECT_TRUE(rule.list);
    EXPECT_THAT(rule.nodes, ElementsAre("", "a", "b"));
    EXPECT_EQ(text(rule.elements), " (or flops<20 (not x)) y");
    EXPECT_EQ(rule.elements[0].internals.statement.elements[0].internals.slot.multislot_constraint,
              "any");
    EXPECT_EQ(rules()[1].internals.rule_block.severity, -1);
    EXPECT_FALSE(rules()[1].internals.rule_block.list);
}

TEST_F(RuleDescriptions, ABadRuleIsLeftOutWithAReason) {
    const std::pair<std::string, std::string> cases[] = {
        {"<rule/>", "Rule attribute \"class\" must be defined.\n"},
        {"<rule class=''/>", "Attribute class cannot be empty.\n"},
        {"<rule class='A'><slot/></rule>", "Content not found for slot.\n"},
    };
    for (const auto& [rule, reason] : cases) {
        EXPECT_EQ(parse("<values><rule class='X'/>" + rule + "<rule class='Y'/></values>"), 1);
        EXPECT_EQ(errors, reason);
        EXPECT_EQ(rules().size(), 2);
    }
    EXPECT_EQ(parse("<values><rule class='A' severity='warnin'/></values>"), 0);
    EXPECT_THAT(errors, HasSubstr("/rules.xml:1: The severity \"warnin\" is neither"));
    ASSERT_EQ(rules().size(), 1);
    EXPECT_EQ(rules()[0].internals.rule_block.severity, -1);
    EXPECT_EQ(parse("<config/>"), 1);
    EXPECT_EQ(errors, "No rules found.\n");
    EXPECT_EQ(parse("<rules/>"), 1);
    EXPECT_THAT(errors,
                testing::EndsWith("Could not validate the xml file:" + root + "/rules.xml\n"));
}

TEST_F(RuleDescriptions, ABadStatementKeepsWhatItHas) {
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"<and_statement><slot>a</slot></and_statement>", "at least 2 elements", " (and a)"},
        {"<not_statement><slot>a</slot><slot>b</slot></not_statement>", "exactly 1 element",
         " (not a b)"},
        {"<or_statement><slot>a</slot><slot>b</slot><slot/><slot>c</slot></or_statement>",
         "Content not found for slot.", " (or a b)"},
    };
    for (const auto& [statement, reason, kept] : cases) {
        EXPECT_EQ(parse("<values><rule class='A'>" + statement + "</rule></values>"), 0);
        EXPECT_THAT(errors, HasSubstr(reason));
        ASSERT_EQ(rules().size(), 1);
        EXPECT_EQ(text(rules()[0].internals.rule_block.elements), kept);
    }
}
