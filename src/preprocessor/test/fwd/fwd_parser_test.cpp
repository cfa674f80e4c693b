#include "preprocessor/fwd_parser.h"

#include "derived_settings.h"
#include "installation.h"

using namespace gorv;
using preproc::FWDParser;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

namespace {

class Definitions : public Installation {
protected:
    int load(const std::vector<std::string>& names) {
        config.common_opts.fwd_attributes->fwd_file_list = names;
        return run([&] { return FWDParser().load_fwds(config, true); });
    }
    const Fwd& fwd(const std::string& name) {
        return *config.common_opts.fwd_attributes->fwds.at(root + "/etc/fwd/" + name + ".xml");
    }
    static std::string include(const std::string& names) {
        std::string result = "<includes>";
        for (char name : names)
            result += std::string("<include>fwd/") + name + ".xml</include>";
        return result + "</includes>";
    }
    static std::vector<std::string> names(const std::vector<FwdNode::ptr_type>& nodes) {
        std::vector<std::string> result;
        for (const auto& node : nodes)
            result.push_back(node->fwd->name);
        return result;
    }
    void print(const std::string& name) {
        run([&] { return FWDParser().print_fwds_with_rules(name, config), 0; });
    }
};

} // namespace

TEST_F(Definitions, IncludedOnesAreReadOnceHoweverOftenTheyAreNamed) {
    write_fwd("a", include("bc"));
    write_fwd("b", include("d"));
    write_fwd("c", "<provider_path>$HOME/p</provider_path><includes><include>" + root +
                       "/etc/../etc/fwd/d.xml</include></includes><providers>"
                       "<provider>cpu</provider><provider>net</provider></providers>");
    write_fwd("d", "<providers><provider>cpu</provider></providers><includes/>");
    ASSERT_EQ(load({"a", root + "/etc/fwd/c.xml", "a"}), 0) << errors;

    const FWDAttributes& all = *config.common_opts.fwd_attributes;
    EXPECT_EQ(all.fwds.size(), 4u);
    EXPECT_THAT(names(all.fwd_roots), ElementsAre("a", "c", "a"));
    EXPECT_THAT(names(all.fwd_leaves), ElementsAre("d", "b", "c", "a"));
    EXPECT_THAT(names(fwd("d").fwdNode->parent_fwds), ElementsAre("b", "c"));
    EXPECT_EQ(fwd("a").provider_path, root + "/etc/providers");
    EXPECT_EQ(fwd("c").provider_path, std::string(getenv("HOME")) + "/p");

    // Definitions share the record of a provider.
    const auto& cpu = config.common_opts.m_provider_configs.at("cpu");
    EXPECT_EQ(cpu->nb_fwd_list.size(), 2u);
    EXPECT_EQ(cpu->baseinfo.provider_path, fwd("d").provider_path);
    EXPECT_THAT(fwd("c").pgroups.at(0).members,
                ElementsAre(cpu, config.common_opts.m_provider_configs.at("net")));
}

TEST_F(Definitions, AProviderWithoutADescriptionIsNamedOnce) {
    const std::string providers =
        "<providers><provider>none</provider><provider>cpuinfo</provider></providers>";
    write_fwd("a", include("b") + providers);
    write_fwd("b", providers);
    ASSERT_EQ(load({"a"}), 0);
    EXPECT_TRUE(run([&] { return preproc::build_provider_list(config); }));
    EXPECT_EQ(errors, "Error reading provider configuration '" + root +
                          "/etc/providers/none.xml' (2): No such file or directory\n");
    EXPECT_THAT(config.common_opts.m_provider_configs, ElementsAre(testing::Key("cpuinfo")));
}

TEST_F(Definitions, AnIgnoredDescriptionOfAProviderIsNamed) {
    gorv::log::LOG_LEVEL = gorv::log::WARNING;
    const std::string one = write("one/cpuinfo.xml", "<configuration/>"),
                      other = write("other/cpuinfo.xml", "<configuration></configuration>");
    write("copy/cpuinfo.xml", "<configuration/>");
    const std::string told =
        "/b.xml: The provider cpuinfo runs as " + one + " says. " + other + " has no effect.\n";
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"/other", "/one", told},
        {"/copy", "/one", ""},
        {"/etc/providers", "/one", ""},
        {"/other", "/without", ""},
    };
    for (const auto& [included, own, expected] : cases) {
        const auto definition = [&](const std::string& folder) {
            return "<provider_path>" + root + folder +
                   "</provider_path><providers><provider>cpuinfo</provider></providers>";
        };
        write_fwd("a", include("b") + definition(own));
        write_fwd("b", definition(included));
        config.common_opts.fwd_attributes->resetComputedFields();
        config.common_opts.m_provider_configs.clear();
        ASSERT_EQ(load({"a"}), 0);
        EXPECT_THAT(errors, testing::EndsWith(expected));
        EXPECT_EQ(errors.empty(), expected.empty()) << errors;
    }
}

TEST_F(Definitions, AreRefusedWithAClearRecord) {
    const struct {
        std::string elements, expected;
    } cases[] = {
        {"<includes><include>fwd/b.xml</include></includes>",
         "\n Circular depedency detected for " + root + "/etc/fwd/x.xml in " + root +
             "/etc/fwd/b.xml\n"},
        {"<includes><include>fwd/x.xml</include></includes>", " Circular depedency detected for " +
                                                                  root + "/etc/fwd/x.xml in " +
                                                                  root + "/etc/fwd/x.xml\n"},
        {"<includes><include>fwd/none.xml</include></includes>",
         "Failed to open and validate framework definition " + root + "/etc/fwd/none.xml\n"},
        {"<unknown/>", "Failed to open and validate framework definition " + root +
                           "/etc/fwd/x.xml\nPlease use the -X list option to print list of valid "
                           "frameworks.\n"},
        {"<kb_path>", "Failed to open and validate framework definition"},
        {"<provider_path>$(touch p)</provider_path>", "word expansion failed with error 4: "},
        {"<providers config_file='none.xml'/>",
         "Could not validate the xml file\n:" + root +
             "/etc/providers/none.xml\n"
             "Failed to parse provider tag in framework definition\n"},
        {"<providers><provider>" + std::string(64, 'x') + "</provider></providers>",
         "The name of a provider can't be longer than 63 letters: xxx"},
        {"<postproc_extensions path='$(x)'/>",
         "Failed to parse postproc_extensions tag from framework\n"
         "Failed to parse postprocessor extension tag in framework definition\n"},
    };
    write_fwd("b", include("x"));
    for (const auto& [elements, expected] : cases) {
        write_fwd("x", elements);
        EXPECT_EQ(load({"x"}), 1) << elements;
        EXPECT_THAT(errors, HasSubstr(expected));
        config.common_opts.fwd_attributes->resetComputedFields();
    }
}

TEST_F(Definitions, RulesComeFromAllFilesThatCanBeRead) {
    const std::string clock = write("rules/clock.clp", R"(;(defrule hidden
(defrule first
(batch* more.clp)
(batch* clock.clp)
(defrule  slow-clock
  "The clock of a core
   is slow."
  (not (object (id "absent")))
  =>
  (bind ?id "clock-slow") (id ?id)
  (bind ?text "a text"
  "and more")
  (make-instance of SIGN (id "clock")))
)");
    write("kb/more.clp",
          "(defrule more\n  (id (str-cat \"more-sign:\" ?x))\n(batch* more.clp)\n(not " +
              std::string(200'000, 'x') + "\n");
    write("kb/health.clp", "(defrule health\n  \"Looks well.\"\n(id \"well:node1\")\n");
    write_fwd("x", "<kb_mods config_path='/opt/kb/' config_file='kb.xml'><mod>.</mod><mod> </mod>"
                   "<mod>" +
                       clock + "</mod><mod>missing.clp</mod><mod> </mod></kb_mods>");
    print("x");

    EXPECT_EQ(errors, "Exception opening file " + root +
                          "/kb/.\nFailed to parse knowledge base tag in framework definition\n");
    EXPECT_THAT(config.a_opts.kb_configs, ElementsAre("/opt/kb/kb.xml"));
    EXPECT_THAT(fwd("x").kb_mods, ElementsAre(root + "/kb/.", root + "/kb/health.clp", clock,
                                              root + "/kb/missing.clp"));
    std::vector<std::string> rules;
    for (const Rule& rule : fwd("x").rule_list)
        rules.push_back(rule.name + ":" + rule.description);
    EXPECT_THAT(rules, ElementsAre("health:  Looks well.\n",
                                   "more:", "slow-clock:  The clock of a core\n   is slow.\n"));
    EXPECT_THAT(config.post_opts.mapped_signs,
                ElementsAre(Pair("clock", ElementsAre("slow-clock")),
                            Pair("clock-slow", ElementsAre("slow-clock")),
                            Pair("more-sign", ElementsAre("more")),
                            Pair("well", ElementsAre("health"))));
    EXPECT_THAT(output, HasSubstr("\nIncludes the following rules:\n"
                                  "-----------------------------\n\n" +
                                  root + "/kb/health.clp:\n"));
}

TEST_F(Definitions, CommentsAndLineEndsAreNoPartOfARule) {
    write("kb/r.clp", "\xEF\xBB\xBF(defrule always; for now\r\n"
                      "  \"Always.\" \r\n"
                      "  ; was (defrule sometimes \"Sometimes.\"\r\n"
                      "  (object (is-a NODE)) ; as in (defrule never\r\n");
    write_fwd("x", "<kb_mods><mod>r.clp</mod></kb_mods>");
    ASSERT_EQ(load({"x"}), 0) << errors;
    EXPECT_THAT(fwd("x").rule_list,
                ElementsAre(testing::FieldsAre("always", root + "/kb/r.clp", "  Always.\n")));
}

TEST_F(Definitions, EachHasTheRulesOfAFileThatTheyShare) {
    write("kb/r.clp", "(defrule shared\n");
    write("my $kb/r.clp", "(defrule shared\n");
    write_fwd("a", "<kb_mods><mod>r.clp</mod></kb_mods>" + include("b"));
    write_fwd("b", "<kb_path>" + std::filesystem::relative(root + "/my $kb").string() +
                       "</kb_path><kb_mods><mod>r.clp</mod></kb_mods>");
    ASSERT_EQ(load({"a"}), 0) << errors;
    EXPECT_EQ(fwd("a").rule_list.size(), 1u);
    EXPECT_EQ(fwd("b").rule_list.size(), 1u);
    EXPECT_THAT(fwd("b").kb_path, testing::StartsWith("/"));
}

TEST_F(Definitions, TheOptionFileIsNamedSoThatNodesFindIt) {
    const std::string options =
        write("site/options.xml", "<configuration><collector/></configuration>");
    write_fwd("x", "<providers config_file='options.xml' config_path='" +
                       std::filesystem::relative(root + "/site").string() + "'/>");
    ASSERT_EQ(load({"x"}), 0) << errors;
    EXPECT_EQ(config.common_opts.p_configfile, options);
}

TEST_F(Definitions, ListingNamesThemByFolder) {
    write("etc/fwd/site/gpu.v2.xml", "");
    write("etc/fwd/a", "");
    write("etc/fwd/.#b.xml", "");
    write("etc/fwd/b.xml~", "");
    std::filesystem::remove(root + "/etc/fwd/health_base.xml");
    write_fwd("b", "");
    print("list");
    EXPECT_EQ(errors, "");
    EXPECT_THAT(output, HasSubstr("Framework definition file path: " + root +
                                  "/etc/fwd/\n\nFramework definition list: \n     a\n     b\n"));
    EXPECT_THAT(output, HasSubstr("Framework definition file path: " + root +
                                  "/etc/fwd/site/\n\nFramework definition list: \n     gpu.v2\n"));
}

TEST_F(Definitions, DetailsGoDownThroughTheIncludes) {
    write_fwd("a", "<fwd_desc>Says a.</fwd_desc>" + include("b"));
    write_fwd("b", "<providers><provider>cpu</provider></providers>");
    print("a");
    const std::string dashes = std::string(80, '-') + "\n";
    EXPECT_THAT(output, HasSubstr("Framework definition name: a\n"));
    EXPECT_THAT(output, HasSubstr("Description:\n     Says a.\n"
                                  "\nIncludes the following framework definitions:\n"
                                  "---------------------------------------------\n\n     b\n" +
                                  dashes + "Framework definition name: b\n"));
    EXPECT_THAT(output, testing::EndsWith("\nIncludes the following providers:\n"
                                          "---------------------------------\n\n     cpu\n" +
                                          dashes));
    print("none");
    EXPECT_THAT(errors, testing::EndsWith("Invalid XML File\n"));
}

TEST_F(Definitions, InstalledOnesLoad) {
    for (const auto& file : std::filesystem::directory_iterator(root + "/etc/fwd"))
        EXPECT_EQ(load({file.path().stem()}), 0) << errors;
    EXPECT_EQ(errors, "");
}

TEST_F(Definitions, OtherDefaultPathsHoldUntilTheyAreRefreshed) {
    write("site/fwd/b.xml", "<configuration><framework_definition><kb_path/>"
                            "</framework_definition></configuration>");
    write_fwd("a", include("b"));
    auto& all = *config.common_opts.fwd_attributes;
    all.fwd_file_list = {"a"};
    FWDParser parser;
    parser.set_default_paths(root + "/etc/fwd.xsd", "/plugins", "/kb", "/my providers", "/aux",
                             root + "/site");
    ASSERT_EQ(run([&] { return parser.load_fwds(config, false); }), 0) << errors;
    EXPECT_EQ(fwd("a").kb_path, "/kb");
    EXPECT_EQ(fwd("a").provider_path, "/my providers");
    EXPECT_EQ(fwd("a").provider_aux_path, "/aux");
    EXPECT_EQ(all.fwds.at(root + "/site/fwd/b.xml")->kb_path, root + "/kb"); // its element is empty

    all.resetComputedFields();
    EXPECT_EQ(run([&] { return parser.load_fwds(config, true); }), 1);
    EXPECT_THAT(errors, HasSubstr(root + "/etc/fwd/b.xml"));
}
