#include "preprocessor/provider_options.h"

#include "installation.h"
#include "pimmet/xml.h"

using namespace gorv;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class ProviderOptions : public Installation {
protected:
    static std::string configuration(const std::string& collector) {
        return "<configuration><collector>" + collector + "</collector></configuration>";
    }
    // The option sets of the provider "cpu-x" as "ID SECONDS SCALE VARIABLES".
    std::vector<std::string> sets(const std::string& elements) {
        const xml::File file(write("options.xml", configuration("<provider><cpu-x>" + elements +
                                                                "</cpu-x></provider>")),
                             root + "/provider/provider.xsd");
        EXPECT_TRUE(file);
        run([&] { return preproc::update_provider_options(config, file.document()), 0; });
        std::vector<std::string> result;
        for (const auto& set : preproc::populate_option_vars_map(config, "CPU-X"))
            result.push_back(set.id + " " + std::to_string(set.base_timeout) + " " +
                             std::to_string(set.scale) + " " + set.env_string);
        return result;
    }
};

} // namespace

TEST_F(ProviderOptions, SetsTakeWhatTheyDoNotSayFromTheProvider) {
    EXPECT_THAT(sets("<level>3</level><timeout scale='linear'> 300 </timeout>"
                     "<optionset id='a'><my-opt> fast </my-opt></optionset>"
                     "<optionset id='b'><level>4</level><timeout>60</timeout></optionset>"),
                ElementsAre("a 300 1 GORV_PROVIDER_CPU_X_LEVEL=\"3\" "
                            "GORV_PROVIDER_CPU_X_MY_OPT=\"fast\" ",
                            "b 60 0 GORV_PROVIDER_CPU_X_LEVEL=\"4\" "));
    EXPECT_THAT(sets("<level>3</level>"), ElementsAre("None 0 0 GORV_PROVIDER_CPU_X_LEVEL=\"3\" "));
    EXPECT_THAT(sets(""), ElementsAre("None 0 0 "));
    EXPECT_THAT(preproc::populate_option_vars_map(config, "cpu-x"), IsEmpty());
}

TEST_F(ProviderOptions, ValuesStayValuesInTheShell) {
    const auto set = sets("<a>$(id) `id` \\</a>");
    const std::string command = set.at(0).substr(std::string("None 0 0 ").size()) +
                                "sh -c 'printf %s \"$GORV_PROVIDER_CPU_X_A\"' > " + root + "/out";
    ASSERT_EQ(std::system(command.c_str()), 0);
    std::ifstream file(root + "/out");
    std::string line;
    std::getline(file, line);
    EXPECT_EQ(line, "$(id) `id` \\");
}

TEST_F(ProviderOptions, BadOnesAreLeftOutWithAWarning) {
    const struct {
        const char* elements;
        const char* expected;
        const char* set;
    } cases[] = {
        {"<a>\"x\"</a>", "should not contain double quotes. The value <\"x\"> will be ignored.\n",
         "None 0 0 "},
        {"<optionset><a>1</a></optionset>",
         "Unable to find ID for optionset. Options will be ignored for provider CPU-X\n",
         "None 0 0 "},
        {"<optionset id='i'><timeout>1</timeout></optionset>",
         "Timeout specification for provider cpu-x, with option set i is invalid, with the given "
         "value of, 1 and will be ignored\n",
         "i 0 0 "},
        {"<timeout>45s</timeout>", "Timeout specification is invalid, with the given value of, 45s",
         "None 0 0 "},
        {"<timeout>99999999999999999999</timeout>", "Timeout specification is invalid",
         "None 0 0 "},
        {"<timeout/>", "Timeout specification is invalid", "None 0 0 "},
        {"<optionset id='i' scale='linear'/>", "Unknown attribute scale of <optionset>.", "i 0 0 "},
        {"<timeout scal='linear'>45</timeout>", "Unknown attribute scal of <timeout>.",
         "None 45 0 "},
        {"</cpu-x><cpu-x><a>1</a>", "The provider cpu-x stands here a second time.", "None 0 0 "},
        {"<timeout>45</timeout><scale>Linear</scale>",
         "The scale of a timeout can't be \"Linear\", only one of: constant, linear", "None 45 0 "},
        {"<timeout scale='Linear'>45</timeout>",
         "Timeout scaling option 'Linear' did not match known options, using default scaling "
         "value\n",
         "None 45 0 "},
    };
    log::LOG_LEVEL = log::WARNING;
    for (const auto& [elements, expected, set] : cases) {
        EXPECT_THAT(sets(elements), ElementsAre(set)) << elements;
        EXPECT_THAT(errors, testing::StartsWith(root + "/options.xml:1: "));
        EXPECT_THAT(errors, HasSubstr(expected));
    }
}

// With equal ones, the result of one set would pass for a later run of the other.
TEST_F(ProviderOptions, OfSetsWithOneIdTheFirstCounts) {
    const std::string letters(59, 'x');
    const struct {
        std::string first, second;
        bool are_same;
    } cases[] = {
        {"large", "large", true},
        {letters + "1", letters + "2", true},
        {letters.substr(1) + "1", letters.substr(1) + "2", false},
        {"large", "Large", false},
    };
    log::LOG_LEVEL = log::WARNING;
    for (const auto& [first, second, are_same] : cases) {
        EXPECT_EQ(sets("<optionset id='" + first + "'><a>1</a></optionset>\n<optionset id='" +
                       second + "'><a>2</a></optionset>")
                      .size(),
                  are_same ? 1 : 2);
        EXPECT_EQ(
            errors.find("/options.xml:2: The provider cpu-x doesn't run with this option set") !=
                errors.npos,
            are_same)
            << errors;
    }
}
