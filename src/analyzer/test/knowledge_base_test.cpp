// The rules of share/kb with the texts of their findings.
#include "support/plugin_test.h"

#include "pimmet/xml.h"
#include "temporary_directory.h"
#include "trindle/strings.h"

#include <array>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <regex>
#include <set>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

const std::filesystem::path share = GORV_SOURCE_DIR "/share";

std::string read_file(const std::filesystem::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::vector<std::filesystem::path> files_in(const std::string& folder) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(share / folder))
        files.push_back(entry.path());
    return files;
}

std::set<std::string> find_all(const std::string& text, const std::regex& pattern) {
    std::set<std::string> found;
    for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match)
        found.insert((*match)[1]);
    return found;
}

} // namespace

class KnowledgeBaseTest : public PluginTest {
protected:
    // Lets the rules judge what the plug-ins have found so far.
    std::vector<std::string> judge() {
        for (const auto& file : files_in("kb/rules"))
            EXPECT_TRUE(environment.load_rules(file, share / "kb"));
        environment.run();
        EXPECT_EQ(environment.take_output(), "");
        std::vector<std::string> findings;
        for (const char* kind : {"SIGN", "DIAGNOSIS"})
            for (const Fact& finding : facts(kind))
                findings.push_back(finding.at("id") + finding.at("node_id") +
                                   finding.at("message-args"));
        return findings;
    }

    // Adds facts as CLIPS reads them.
    void load(const std::string& text) {
        const TemporaryDirectory folder;
        std::ofstream(folder / "facts.clp") << text;
        EXPECT_TRUE(environment.load_rules(folder / "facts.clp", folder.path));
        EXPECT_EQ(environment.take_output(), "");
    }

    // The engine makes these of the node list.
    void load_nodes(const std::vector<std::string>& names, const std::string& kind = "NODE") {
        for (const std::string& name : names)
            load("(make-instance [" + name + "] of " + kind + " (node_id " + name +
                 ") (role compute))\n");
    }
};

TEST_F(KnowledgeBaseTest, EveryFindingHasItsTexts) {
    std::string catalogues;
    for (const auto& file : files_in("etc/messages"))
        catalogues += read_file(file);
    const auto texts = find_all(catalogues, std::regex("msg name=\"([^\"]+)\""));
    const auto categories = find_all(read_file(share / "etc/categories.xml"),
                                     std::regex("<message_id>([^<]+)</message_id>"));
    std::set<std::string> used{"provider-error-code"}; // the engine's own, with its remedies
    for (const std::string remedy :
         {"collect", "expected", "facts", "install", "look", "roles", "rules", "together"})
        used.insert("provider-error-code-" + remedy);
    for (const auto& file : files_in("kb/rules")) {
        const std::string text = read_file(file);
        used.merge(find_all(text, std::regex("-id \"([^\"]+)\"")));
        // These functions name further texts by the finding.
        const bool has_all_three = std::regex_search(
            text, std::regex("\\((compare-|find-slow|report-benchmarks|str-cat \\?id \"-short\")"));
        const bool finds_slow_pairs = text.find("(report-slow-pairs") != text.npos;
        for (const std::string& id : find_all(text, std::regex("\\(id \"([^\"]+)\""))) {
            used.insert(id);
            EXPECT_TRUE(categories.contains(id)) << id;
            if (finds_slow_pairs)
                used.insert(id + "-short");
            else if (has_all_three)
                used.insert({id + "-short", id + "-remedy"});
        }
        for (const std::string& id :
             find_all(text, std::regex("\\((?:diagnose \\S+|unexpected)\\s+\\(id \"([^\"]+)\"")))
            used.insert(id + "-remedy");
    }
    EXPECT_EQ(texts, used);
}

TEST_F(KnowledgeBaseTest, DefinitionsNameWhatExists) {
    const struct {
        const char *list, *entry, *folder, *extension;
    } lists[] = {{"includes", "include", "etc/", ""},
                 {"providers", "provider", "etc/providers/", ".xml"},
                 {"kb_mods", "mod", "kb/", ""},
                 {"analyzer_extension", "entry", "../src/analyzer/plugins/", ".cpp"},
                 {"message_catalogs", "entry", "etc/messages/", ""}};
    std::string definitions = read_file(share / "mpi_benchmarks.xml.in");
    for (const auto& file : files_in("etc/fwd")) {
        definitions += read_file(file);
        const gorv::xml::File definition(file);
        const xmlNode* root = gorv::xml::get_child_node(definition.root(), "framework_definition");
        for (const auto& [list, entry, folder, extension] : lists)
            for (const std::string& name :
                 gorv::xml::get_str_list(gorv::xml::get_child_node(root, list), entry))
                EXPECT_TRUE(std::filesystem::exists(share / (folder + name + extension)))
                    << file << ": " << name;
    }
    for (const auto& file : files_in("kb/rules"))
        EXPECT_TRUE(file.stem() == "diagnosis" ||
                    definitions.find("/" + file.filename().string()) != std::string::npos)
            << file << " is in no definition";
}

TEST_F(KnowledgeBaseTest, OnlyNodesUnlikeMostOthersAreNamed) {
    load_nodes({"a", "b", "c", "d"});
    load("(make-instance [e] of NODE (node_id e) (role storage))\n");
    const auto load_libraries = [&](const std::string& node, const std::string& names,
                                    const std::string& versions) {
        load("(make-instance of MARROCK (node_id " + node + ") (libraries " + names +
             ") (versions " + versions + "))\n");
    };
    load_libraries("a", "x y z unnumbered", "1 1 1 \"none\"");
    load_libraries("b", "x z", "1 2");
    load_libraries("c", "x y z unnumbered", "1 1 1 \"none\"");
    load_libraries("d", "w x y z unnumbered", "\"\" 1 1 3 \"none\"");
    load_libraries("e", "x", "9");
    EXPECT_THAT(judge(), ElementsAre("\"libraries-differ\"(b)"
                                     "(\"y is missing (1 elsewhere), z is 2 (1 elsewhere), "
                                     "unnumbered is missing (present elsewhere)\")",
                                     "\"libraries-differ\"(d)(\"z is 3 (1 elsewhere)\")"));
}

TEST_F(KnowledgeBaseTest, WithoutAnUsualValueAllNodesAreNamed) {
    load_nodes({"a", "b", "c"});
    for (const std::string node : {"a", "b", "c"})
        load("(make-instance of TESKET (node_id " + node + ") (version " +
             std::to_string(node[0] - 'a') + "))\n");
    EXPECT_EQ(judge().size(), 3u);
}

TEST_F(KnowledgeBaseTest, AllMembersOfAListAreComparedAsOneValue) {
    load_nodes({"a", "b", "c"});
    std::string members = "0";
    for (int i = 1; i < 60; ++i)
        members += " " + std::to_string(i);
    for (const std::string node : {"a", "b", "c"})
        load("(make-instance of PETTICK (node_id " + node + ") (values " + members +
             (node == "c" ? " old" : " new") + "))\n");
    load("(defrule values-differ => (compare-values (id \"values-differ\") PETTICK values all))");
    EXPECT_THAT(judge(), ElementsAre(HasSubstr("59, old (...")));
}

TEST_F(KnowledgeBaseTest, LongValuesAreShownWhereTheyDiffer) {
    const std::string common(200, 'x'), shown = "..." + std::string(29, 'x') + "/";
    load_nodes({"a", "b", "c"});
    for (const std::string node : {"a", "b", "c"})
        load("(make-instance of PETTICK (node_id " + node + ") (params PATH) (values " + common +
             (node == "c" ? "/old" : "/new") + "))\n");
    EXPECT_THAT(judge(), ElementsAre(HasSubstr("(c)(\"PATH is " + shown + "old (" + shown +
                                               "new elsewhere)\")")));
}

// Where the hardware lister is missing, the kernel tells less.
TEST_F(KnowledgeBaseTest, HardwareIsComparedWithThatOfTheSameSource) {
    const std::string brief = "<node id=\"source\"><product>kernel</product></node>";
    const std::string memory = "<node id=\"memory\"><size>8</size></node>";
    const std::string board = "<node id=\"board\"><product>B</product></node>";
    for (const char* node : {"a", "b", "c", "d", "e"})
        add_node(node);
    load_nodes({"a", "b", "c", "d", "e"});
    const auto add = [&](const char* node, const std::string& parts) {
        add_row("orrin", node, "<node id=\"computer\">\n" + parts + "\n</node>\n");
    };
    add("a", board + memory);
    add("b", board + memory);
    add("c", brief + memory);
    add("d", brief + memory);
    add("e", brief + "<node id=\"memory\"><size>4</size></node>");
    EXPECT_TRUE(run("orrin"));
    EXPECT_THAT(judge(), ElementsAre("\"hardware-differs\"(e)"
                                     "(\"memory-size is 4 (8 elsewhere)\")"));
}

TEST_F(KnowledgeBaseTest, OfHardwareListersInTwoVersionsOnlyTheTotalsAreCompared) {
    const std::string old = "<node id=\"lister\"><version>1</version></node><node id=\"cpu\"/>";
    const std::string newer = "<node id=\"lister\"><version>2</version></node>"
                              "<node id=\"cpu\"><version>6.85.7</version></node>";
    load_nodes({"a", "b", "c", "d"});
    const auto add = [&](const char* node, const std::string& parts, const std::string& memory) {
        add_node(node);
        add_row("orrin", node,
                "<node id=\"computer\">" + parts + "<node id=\"memory\" class=\"total\"><total>" +
                    memory + "</total></node></node>");
    };
    add("a", old, "8");
    add("b", old, "8");
    add("c", newer, "8");
    add("d", newer, "4");
    EXPECT_TRUE(run("orrin"));
    EXPECT_THAT(judge(),
                ElementsAre("\"hardware-differs\"(d)(\"memory-total is 4 (8 elsewhere)\")"));
}

TEST_F(KnowledgeBaseTest, AKernelThatDoesNotTellItsOptionsIsNotCompared) {
    load_nodes({"a", "b", "c", "silent"});
    load("(make-instance of CADDOW (node_id a) (params CONFIG_SMP) (values y))\n"
         "(make-instance of CADDOW (node_id b) (params CONFIG_SMP) (values y))\n"
         "(make-instance of CADDOW (node_id c) (params CONFIG_SMP) (values n))\n"
         "(make-instance of CADDOW (node_id silent))\n");
    EXPECT_THAT(judge(),
                ElementsAre(R"x("kernel-build-differs"(c)("CONFIG_SMP is n (y elsewhere)"))x"));
}

// Also when a node has no such fact at all.
TEST_F(KnowledgeBaseTest, AMissingAdapterIsFound) {
    load_nodes({"a", "b", "c", "silent"});
    load("(send [silent] put-unknown lspci)\n");
    for (const char* node : {"a", "b"})
        load("(make-instance of SORREL_PCI_DEVICE (node_id " + std::string(node) +
             ") (slot 3b:00.0) (device \"A 100\") (driver core))\n");
    EXPECT_THAT(judge(), ElementsAre("\"fabric-adapters-differ\"(c)"
                                     "(\"3b:00.0 is missing (A 100 elsewhere)\")"));
}

TEST_F(KnowledgeBaseTest, AdaptersAreToldByTheirNumbers) {
    load_nodes({"a", "b", "c", "d"});
    const auto add = [&](const std::string& node, const std::string& name, const char* number) {
        load("(make-instance of SORREL_PCI_DEVICE (node_id " + node +
             ") (slot 3b:00.0) (vendor_id 15b3) (device_id " + number + ") (device \"" + name +
             "\") (driver core))\n");
    };
    add("a", "Device", "101b"); // its list of names is older
    add("b", "A 100", "101b");
    add("c", "A 100", "101b");
    add("d", "Device", "101d");
    EXPECT_THAT(judge(), ElementsAre("\"fabric-adapters-differ\"(d)(\"3b:00.0 is device 15b3:101d "
                                     "(A 100 elsewhere)\")"));
}

TEST_F(KnowledgeBaseTest, AnAdapterWithoutPortsIsFound) {
    load_nodes({"a", "b", "c", "none"});
    for (const std::string node : {"a", "b", "c"})
        load("(make-instance of SORREL_PCI_DEVICE (node_id " + node +
             ") (slot 3b:00.0) (driver core))\n");
    load("(send [none] put-unknown lspci)\n");
    for (const std::string node : {"a", "b"})
        load("(make-instance of FABRIC_PORT (node_id " + node +
             ") (ca x) (port 1) (state Active) (rate 100))\n");
    EXPECT_THAT(judge(), ElementsAre(R"x("fabric-ports-differ"(c)("x port 1 state is missing )x"
                                     R"x((Active elsewhere), x port 1 rate is missing )x"
                                     R"x((100 elsewhere)"))x"));
}

TEST_F(KnowledgeBaseTest, SwapIsComparedWhateverItsNameAndAnIdleAutomountIsMounted) {
    const auto add = [&](const std::string& node, const std::string& swap,
                         const std::string& mount) {
        add_node(node);
        load_nodes({node});
        add_row("systemctl_status", node,
                "UNIT LOAD ACTIVE SUB DESCRIPTION\n"
                "data.automount loaded active running Data\n"
                "data.mount loaded " +
                    mount +
                    " - Data\n"
                    "dev-disk-of-" +
                    node + ".swap loaded " + swap +
                    " - Disk\n"
                    "swap.target loaded active active Swaps\n");
    };
    add("a", "active", "active");
    add("b", "active", "inactive");
    add("c", "inactive", "active");
    EXPECT_TRUE(run("wennet"));
    EXPECT_THAT(judge(), ElementsAre(R"x("swap-differs"(c)("swap is off (on elsewhere)"))x"));
}

// Nodes "a" and "b" list the unit alike, "c" in another way.
TEST_F(KnowledgeBaseTest, FaultyUnitsAreFoundEverywhereAndMissingOnesWhereTheyDontRun) {
    const std::string up = "loaded active running", down = "loaded inactive dead",
                      repeated = "loaded activating auto-restart";
    const auto found = [](const std::string& id, const std::string& node,
                          const std::string& unit = "x.service") {
        return "\"" + id + "\"(" + node + ")(\"" + unit + "\" \"X\" " + unit.substr(2) + ")";
    };
    const std::string failed = "service-failed", restarts = "service-restarts";
    const struct {
        std::string unit, others, c;
        std::vector<std::string> findings;
    } cases[] = {
        {"x.service",
         up,
         down,
         {"\"services-differ\"(c)(\"x.service is missing (active elsewhere)\")"}},
        {"x.mount",
         "loaded active mounted",
         down,
         {"\"mounts-differ\"(c)(\"x.mount is missing (active elsewhere)\")"}},
        {"x.service", up, repeated, {found(restarts, "c")}},
        {"x.service", repeated, down, {found(restarts, "a"), found(restarts, "b")}},
        {"x.service", "loaded failed failed", down, {found(failed, "a"), found(failed, "b")}},
        {"x.timer",
         "loaded failed failed",
         "bad-setting inactive dead",
         {found(failed, "a", "x.timer"), found(failed, "b", "x.timer"),
          found("service-unreadable", "c", "x.timer")}},
        {"x.service",
         "masked inactive dead",
         "error inactive dead",
         {found("service-unreadable", "c")}},
        {"session-7.scope", up, down, {}},
    };
    for (const char* node : {"a", "b", "c"})
        add_node(node);
    for (const auto& [unit, others, c, findings] : cases) {
        environment.reset();
        load_nodes({"a", "b", "c"});
        clear_rows();
        for (const std::string node : {"a", "b", "c"})
            add_row("systemctl_status", node,
                    "UNIT LOAD ACTIVE SUB DESCRIPTION\n" + unit + " " + (node == "c" ? c : others) +
                        " X\n");
        EXPECT_TRUE(run("wennet"));
        EXPECT_THAT(judge(), testing::UnorderedElementsAreArray(findings)) << unit << ": " << c;
    }
}

// Kernel parameters and variables of the environment alike.
TEST_F(KnowledgeBaseTest, IdentitiesAndCountersAreNoSettings) {
    const std::string unknown = "any", missing;
    const struct {
        std::vector<std::string> values; // by node
        std::vector<std::string> found;  // the nodes that differ
    } cases[] = {{{"1", "2", "3"}, {}},
                 {{"1", "2"}, {"n1", "n2"}},
                 {{"1", "1", "3"}, {"n3"}},
                 {{"1", "1", "2", "2"}, {"n1", "n2", "n3", "n4"}},
                 {{"1", "2", "3", "4"}, {}},
                 {{"1", "1", "1", "1", "2", "3", "4"}, {"n5", "n6", "n7"}},
                 {{unknown, "2", "3", "4"}, {}},
                 {{missing, "2", "3", "4"}, {"n1"}},
                 {{missing, missing, "3", "4", "5"}, {"n1", "n2"}},
                 {{missing, "2", "3"}, {"n1"}},
                 {{missing, missing, missing, missing, "5", "6", "7"}, {"n5", "n6", "n7"}},
                 {{"1", "1", "3", "4"}, {"n3", "n4"}},
                 {{"1", "1", "3", "4", "5"}, {"n3", "n4", "n5"}},
                 {{"10.0.0.1", "10.0.0.1", "10.0.0.3", "10.0.0.4", "10.0.0.5"}, {}},
                 {{"10.0.0.1", "10.0.0.2"}, {}},
                 {{"10.0.0.1", "10.0.0.1", "10.0.0.2"}, {"n3"}},
                 {{"d9b373ed55a64feb8242e02dbe79a49c", "7ad2d189f7e94e70a38c781354912448"}, {}},
                 {{"1", "1", "3", "4", "5", "6", "7", "8", "9", "10"}, {}}};
    for (const auto& [values, found] : cases) {
        environment.reset();
        for (std::size_t i = 0; i < values.size(); ++i) {
            const std::string node = "n" + std::to_string(i + 1);
            load_nodes({node});
            const std::string value = values[i] == unknown ? unknown : '"' + values[i] + '"';
            load("(make-instance of PETTICK (node_id " + node +
                 ") (params id swappiness) (values " + value +
                 " \"60\"))\n(make-instance of ENVIRONMENT (node_id " + node +
                 ") (variable ID) (value " + value + ") (require-uniformity TRUE))\n");
        }
        std::vector<testing::Matcher<std::string>> expected;
        for (const std::string& node : found)
            for (const std::string id : {"kernel-parameters-differ", "environment-differs"})
                expected.push_back(testing::StartsWith("\"" + id + "\"(" + node + ")"));
        EXPECT_THAT(judge(), testing::UnorderedElementsAreArray(expected))
            << values.size() << values.front() << values.back();
    }
}

// Where its module isn't loaded, a node lacks a parameter ("-"); an empty one is a setting.
TEST_F(KnowledgeBaseTest, AParameterIsComparedAmongTheNodesThatHaveIt) {
    const struct {
        std::vector<std::string> values; // by node
        std::size_t findings;
    } cases[] = {{{"1", "1", "1", "-"}, 0}, {{"-", "1", "-", "-"}, 0}, {{"1", "1", "2", "-"}, 1},
                 {{"1", "2", "3", "-"}, 0}, {{"", "", "", "80"}, 1},   {{"", "80", "80", "80"}, 1},
                 {{"", "80", "80", "-"}, 1}};
    for (const char* node : {"n1", "n2", "n3", "n4"})
        add_node(node);
    for (const auto& [values, findings] : cases) {
        environment.reset();
        clear_rows();
        for (std::size_t i = 0; i < values.size(); ++i) {
            const std::string node = "n" + std::to_string(i + 1);
            load_nodes({node});
            add_row("sysctl", node,
                    (values[i] == "-" ? "" : "x = " + values[i] + "\n") + "vm.swappiness = 60\n");
        }
        EXPECT_TRUE(run("pettick"));
        EXPECT_EQ(judge().size(), findings) << values.front() << values.back();
    }
}

TEST_F(KnowledgeBaseTest, AParameterThatSoftwareSetsOnItsFirstUseHasNoVerdict) {
    const std::string quiet = "kernel.tainted = V\nnet.core.xfrm_acq_expires = V\n"
                              "net.ipv4.ip_forward = V\n";
    for (const std::string node : {"a", "b", "c"}) {
        add_node(node);
        load_nodes({node});
        add_row(
            "sysctl", node,
            gorv::str::replace(quiet + "net.core.rmem_max = V\n", "V", node == "c" ? "1" : "0"));
    }
    EXPECT_TRUE(run("pettick"));
    EXPECT_THAT(judge(), ElementsAre("\"kernel-parameters-differ\"(c)"
                                     "(\"net.core.rmem_max is 1 (0 elsewhere)\")"));
}

// The kernel names adapters in the order in which it meets them. Older results tell only the names.
TEST_F(KnowledgeBaseTest, ANetworkAdapterIsKnownByItsAddress) {
    const auto adapter = [](const std::string& id, const std::string& name,
                            const std::string& state, const std::string& speed) {
        return "DEVICE ID\n" + id + (name.empty() ? "" : "\nDEVICE LABEL\n" + name) +
               "\nDEVICE STATE\n" + state + "\nDEVICE SPEED\n" + speed + "\n";
    };
    const std::string first = adapter("0000:3b:00.0", "eth0", "up", "25000"),
                      second = adapter("0000:3b:00.1", "eth1", "up", "1000"),
                      old_first = adapter("eth0", "", "up", "25000"),
                      old_second = adapter("eth1", "", "up", "1000");
    const struct {
        std::string others, c, difference;
    } cases[] = {
        {first + second,
         adapter("0000:3b:00.1", "eth0", "up", "1000") +
             adapter("0000:3b:00.0", "eth1", "up", "25000"),
         ""},
        {first + second, first + adapter("0000:3b:00.1", "eth1np0", "up", "1000"), ""},
        {first + second, first + adapter("0000:3b:00.1", "eth1", "down", "1000"),
         "0000:3b:00.1 (eth1) state is down (up elsewhere)"},
        {first + second, adapter("0000:3b:00.0", "lan0", "up", "100") + second,
         "0000:3b:00.0 (eth0, lan0) speed is 100 (25000 elsewhere)"},
        {first + second, first,
         "0000:3b:00.1 (eth1) state is missing (up elsewhere), "
         "0000:3b:00.1 (eth1) speed is missing (1000 elsewhere)"},
        {first + second, old_first + old_second, ""},
        {old_first + old_second, first + adapter("0000:3b:00.1", "eth1", "up", "100"),
         "eth1 speed is 100 (1000 elsewhere)"},
    };
    for (const char* node : {"a", "b", "c"})
        add_node(node);
    for (const auto& [others, c, difference] : cases) {
        environment.reset();
        clear_rows();
        load_nodes({"a", "b", "c"});
        for (const std::string node : {"a", "b", "c"})
            add_row("ethernet_info", node, node == "c" ? c : others);
        EXPECT_TRUE(run("tallen"));
        std::vector<std::string> findings;
        if (!difference.empty())
            findings.push_back("\"devices-differ\"(c)(\"" + difference + "\")");
        EXPECT_EQ(judge(), findings) << c;
    }
}

TEST_F(KnowledgeBaseTest, ANodesOwnNameInAValueIsNoDifference) {
    const std::vector<std::string> nodes{"n1.site", "n2.site", "n3.site", "n4.rack"};
    const struct {
        std::vector<std::string> values; // by node
        std::vector<std::string> findings;
    } cases[] = {
        {{"/cores/n1/%e", "/cores/n2/%e", "/cores/n3/%e", "/cores/n4/%e"}, {}},
        {{"/s/n1", "/s/n2", "/s/n3", "/tmp"},
         {"(n4.rack)(\"x is /tmp (/s/<its name> elsewhere)\")"}},
        {{"/s/n1", "/s/n2", "/s/n3", "/s/n3"},
         {"(n4.rack)(\"x is /s/n3 (/s/<its name> elsewhere)\")"}},
        {{"n1", "n1", "n1", "n1"}, {}},
        {{"n1", "n1", "n1", "n4"}, {"(n4.rack)(\"x is n4 (n1 elsewhere)\")"}},
        {{"n12", "n2", "n2", "n2"}, {"(n1.site)(\"x is n12 (n2 elsewhere)\")"}},
        {{"N1.site", "n2.site", "n3.site", "n4.rack"}, {}},
        {{"/s/host1", "/s/host2.org", "/s/host3", "/s/host4"}, // by their aliases
         {"(n2.site)(\"x is /s/<its name>.org (/s/<its name> elsewhere)\")"}},
        {{"/s/host1", "/s/host2", "/s/host3", "/s/host3"},
         {"(n4.rack)(\"x is /s/host3 (/s/<its name> elsewhere)\")"}},
        // A name that is also a word of the value: n1 serves all, or a node has such an alias.
        {{"n1:/home,n1", "n1:/home,n2", "n1:/home,n3", "n1:/home,n4"}, {}},
        {{"n1:/home,n1", "n1:/home,n2", "n2:/home,n3", "n1:/home,n4"},
         {"(n3.site)(\"x is n2:/home,<its name> (n1:/home,<its name> elsewhere)\")"}},
        {{"host1/n1/host1", "host1/n2/host1", "host1/n3/host1", "host1/n3/host1"},
         {"(n4.rack)(\"x is host1/n3/host1 (host1/<its name>/host1 elsewhere)\")"}},
        {{"host1/n2", "host1/n2", "host1/n3", "host1/n4"},
         {"(n1.site)(\"x is <its name>/n2 (host1/<its name> elsewhere)\")"}},
    };
    for (const auto& [values, findings] : cases) {
        environment.reset();
        load_nodes(nodes);
        std::vector<std::string> expected;
        for (const std::string& finding : findings)
            expected.push_back("\"kernel-parameters-differ\"" + finding);
        for (std::size_t i = 0; i < nodes.size(); ++i)
            load("(send [" + nodes[i] + "] put-alias host" + std::to_string(i + 1) +
                 ")\n(make-instance of PETTICK (node_id " + nodes[i] + ") (params x) (values \"" +
                 values[i] + "\"))\n");
        EXPECT_EQ(judge(), expected) << values[3];
    }
}

TEST_F(KnowledgeBaseTest, ABrokenOrUnknownShellIsNoMissingOne) {
    const std::string good = "0 output stdout:", broken = "126 output stdout:";
    const struct {
        std::string node, csh, tcsh;
    } cases[] = {
        {"a", good, good},
        {"b", good, good},
        {"c", "126 output link:tcsh", broken},
        {"d", good, "127 output stdout:"},
        {"e", good, "0 output stdout:Welcome to this node"},
    };
    for (const auto& [node, csh, tcsh] : cases) {
        load_nodes({node});
        add_node(node);
        add_row("shells", node, "csh status " + csh + "\ntcsh status " + tcsh + "\n");
    }
    EXPECT_TRUE(run("shells"));
    EXPECT_THAT(judge(), testing::UnorderedElementsAre(
                             "\"shell-broken\"(c)(tcsh)",
                             "\"shells-differ\"(d)(\"tcsh is missing (present elsewhere)\")"));
}

// Nodes "a" and "b" print the same, "c" something else.
TEST_F(KnowledgeBaseTest, WhatALoginMakesAnewOrAUserCantReadIsNoDifference) {
    const std::string job = "A=1\nPATH=/a:/b\nJOB=new at each login\n",
                      unreadable = "unreadable /etc/environment\n";
    const struct {
        std::string others, c, difference;
    } cases[] = {
        {job, job, ""},
        {job, "A=1\nPATH=/a:/b\nJOB=7\n", ""}, // by chance the same twice
        {job, "A=1\nPATH=/a:/b\n", "JOB is missing (new at each login elsewhere)"},
        {job, "PATH=/a\n" + unreadable, ""},
        {job, "A=2\n" + unreadable, ""}, // it may come from a variable that is lacking
        {job + unreadable, "A=2\nPATH=/a:/b\nJOB=7\n" + unreadable, "A is 2 (1 elsewhere)"},
        {job + unreadable, "PATH=/a:/b\nJOB=7\n" + unreadable, "A is missing (1 elsewhere)"},
    };
    std::vector<gorv::Node*> nodes;
    for (const char* node : {"a", "b", "c"})
        nodes.push_back(&add_node(node));
    for (const bool all_are_login_nodes : {false, true}) {
        for (gorv::Node* node : nodes)
            if (all_are_login_nodes)
                node->roles.push_back("login");
        for (const auto& [others, c, difference] : cases) {
            environment.reset();
            clear_rows();
            for (const std::string node : {"a", "b", "c"}) {
                load_nodes({node});
                add_row("printenv", node, node == "c" ? c : others);
            }
            EXPECT_TRUE(run("environment"));
            std::vector<std::string> findings;
            if (!difference.empty())
                findings.push_back("\"environment-differs\"(c)(\"" + difference + "\")");
            EXPECT_EQ(judge(), findings) << c;
        }
    }
}

// One of two processors and half the memory are lost.
TEST_F(KnowledgeBaseTest, LostHardwareIsMissingWhereItIsLostAndTotalsComeFirst) {
    const std::string cpu = "<product>P</product></node>",
                      memory = "<node id=\"memory\" class=\"total\"><total>";
    load_nodes({"a", "b", "c"});
    for (const std::string node : {"a", "b", "c"}) {
        add_node(node);
        add_row("orrin", node,
                "<node id=\"computer\">" +
                    (node == "c" ? memory + "4</total></node><node id=\"cpu\">" + cpu
                                 : memory + "8</total></node><node id=\"cpu:0\">" + cpu +
                                       "<node id=\"cpu:1\">" + cpu) +
                    "</node>");
    }
    EXPECT_TRUE(run("orrin"));
    EXPECT_THAT(judge(), ElementsAre("\"hardware-differs\"(c)(\"memory-total is 4 (8 elsewhere), "
                                     "cpu:1-product is missing (P elsewhere)\")"));
}

// What the providers of a single node print, and what is found in it.
struct Case {
    const char* finding;
    std::vector<std::pair<const char*, const char*>> outputs; // by provider
    std::vector<const char*> plugins;
    const char* error = "";
};

class FindingsTest : public KnowledgeBaseTest, public testing::WithParamInterface<Case> {};

static const char adapter[] =
    "Slot:\t3b:00.0\nClass:\tSorrel [0207]\nVendor:\tMellanox Technologies [15b3]\n"
    "Device:\tA 100 [101b]\nDriver:\tcore\n\n";
static const char idle_adapter[] =
    "Slot:\t3b:00.0\nClass:\tSorrel [0207]\nVendor:\tMellanox Technologies [15b3]\n"
    "Device:\tA 100 [101b]\n\n";
static const char ethernet_adapter[] =
    "Slot:\t3b:00.0\nClass:\tNetwork controller [0280]\nVendor:\tMellanox Technologies [15b3]\n"
    "Device:\tA 100 [101b]\nDriver:\tcore\n\n";
static const char port_down[] =
    "CA 'fabric0'\n\tCA type: T1\n\tNumber of ports: 1\n\tFirmware version: 20.1\n"
    "\tHardware version: 0\n\tNode GUID: 0x1\n\tSystem image GUID: 0x2\n\tPort 1:\n"
    "\t\tState: Down\n\t\tPhysical state: Polling\n\t\tRate: 100\n\t\tBase lid: 7\n\t\tLMC: 0\n"
    "\t\tSM lid: 1\n\t\tCapability mask: 0x2651\n\t\tPort GUID: 0x11\n\t\tLink layer: Sorrel\n";
static const char low_limit[] = "max locked memory       (kbytes, -l) 8192\n";

TEST_P(FindingsTest, AreMadeOfWhatProvidersPrint) {
    add_node("node1");
    load_nodes({"node1"});
    for (const auto& [provider, output] : GetParam().outputs)
        add_row(provider, "node1", output, GetParam().error);
    for (const char* plugin : GetParam().plugins)
        run(plugin);
    const std::string finding = GetParam().finding;
    if (finding.empty())
        EXPECT_THAT(judge(), IsEmpty());
    else
        EXPECT_THAT(judge(), ElementsAre(finding));
}

INSTANTIATE_TEST_SUITE_P(
    KnowledgeBase, FindingsTest,
    testing::Values(
        Case{"", {{"fesker", low_limit}}, {"fesker"}},
        Case{"\"memlock-too-small\"(node1)(8192 65536)",
             {{"fesker", low_limit}, {"lspci", ethernet_adapter}},
             {"fesker", "sorrel"}},
        Case{"\"adapter-without-driver\"(node1)(\"A 100\" 3b:00.0)",
             {{"lspci", idle_adapter}},
             {"sorrel"}},
        Case{"\"fabric-down\"(node1)()", {{"lspci", adapter}, {"ibstat", port_down}}, {"sorrel"}},
        Case{"\"fabric-down\"(node1)()", {{"lspci", adapter}, {"ibstat", ""}}, {"sorrel"}},
        Case{"", {{"lspci", ethernet_adapter}, {"ibstat", ""}}, {"sorrel"}},
        Case{"\"service-failed\"(node1)(\"a.service\" \"The A\" service)",
             {{"systemctl_status", "UNIT LOAD ACTIVE SUB DESCRIPTION\n"
                                   "a.service loaded failed failed The A\n"
                                   "b.service loaded inactive dead The B\n"}},
             {"wennet"}},
        Case{"\"memory-module-event\"(node1)(0x1 \"DIMM 0x1 is hot\")",
             {{"dallow_event", "Time | EventID | Severity | Action | Code | Message\n====\n"
                               "2021 | 7 | Warning | 1 | 2 | DIMM 0x1 is hot\n"
                               "2021 | 8 | Info | 0 | 3 | DIMM 0x2 is new\n"}},
             {"dallow_events"}},
        Case{"\"power-settings\"(node1)(\"turbo mode is off\")",
             {{"brimmet", "x:OX1A0:x:0>274877906944\nx:OX1B0:x:0>6\n"}},
             {"brimmet"}},
        Case{"\"mpi-missing\"(node1)()",
             {{"quarrant", "\n****************************************\n"}},
             {"quarrant"},
             "hello: missing Velloc runtime environment\n"},
        Case{"\"mpi-local-run\"(node1)(\"/bin/mpirun\")",
             {{"quarrant", "/bin/mpirun\n****************************************\n"}},
             {"quarrant"}},
        Case{"\"benchmark-without-result\"(node1)(harlen \"it printed no figure\")",
             {{"harlen", "no result\n"}},
             {"harlen"}},
        Case{"", {{"harlen", "memory=1 mflops=2.5\n"}}, {"harlen"}}));

TEST_F(KnowledgeBaseTest, BenchmarksAreComparedWithThePeakAndWithOtherNodes) {
    load_nodes({"a", "b", "c"});
    const auto load_result = [&](const std::string& node, const std::string& flops) {
        load("(make-instance of HARLEN (node_id " + node + ") (flops " + flops +
             ") (peak 2e12) (peak-fraction 0.5))\n");
    };
    load_result("a", "1.2e12");
    load_result("b", "1.1e12");
    load_result("c", "0.9e12");
    EXPECT_THAT(judge(),
                testing::UnorderedElementsAre("\"processor-slow\"(c)(900 1000)",
                                              "\"slower-than-others\"(c)"
                                              "(\"matrix multiplication (double precision)\" 82)"));
}

// Six nodes in a ring have run with both neighbours.
TEST_F(KnowledgeBaseTest, PairsAreComparedWithinABenchmarkAndItsOptions) {
    load_nodes({"a", "b", "c", "d", "e", "f"});
    int row = 0;
    const auto add = [&](const std::string& fact, const std::array<const char*, 6>& figures) {
        const std::array pairs = {"a b", "c d", "e f", "a f", "b c", "d e"};
        for (std::size_t i = pairs.size(); i-- > 0;) // their order tells nothing
            load("(make-instance of " + fact + " " + figures[i] + ") (node_id " + pairs[i] +
                 ") (row-db db) (row-id " + std::to_string(row + i) + "))\n");
        row += 6;
    };
    const std::string quillon = "QUILLON_POINT_TO_POINT (result PASS) (provider QUILLON_";
    const std::string uniband = "SAPRO_UNIBAND (endpoints remote) (option_id ";
    add(quillon + "BW) (bandwidth", {"1 100", "1 9", "1 100", "1 100", "1 8", "1 100"});
    add(quillon + "BW) (option-id small) (bandwidth", {"50", "50", "50", "50", "50", "50"});
    add(quillon + "LATENCY) (latency", {"1.5 900", "4", "1.5", "1.5", "4", "15 90"});
    add(uniband + "y) (bandwidth", {"70", "7", "70", "70", "7", "70"});
    EXPECT_THAT(judge(), testing::UnorderedElementsAre(
                             "\"node-slow-in-pairs\"(c)(c b \"sapro_uniband gives 7 MB/s (70 "
                             "elsewhere), quillon_bw gives 8 MB/s (100 elsewhere)\")",
                             "\"pair-slow\"(d e)(d e \"quillon_latency gives 15 microseconds "
                             "(1.5 elsewhere)\")"));

    // A healthy node between two slow ones.
    environment.reset();
    load_nodes({"a", "b", "c", "d", "e", "f"});
    add(quillon + "BW) (bandwidth", {"100", "9", "9", "100", "9", "9"});
    EXPECT_THAT(judge(), testing::UnorderedElementsAre(HasSubstr("\"node-slow-in-pairs\"(c)"),
                                                       HasSubstr("\"node-slow-in-pairs\"(e)")));
    EXPECT_THAT(values("UNTOLD_RUN", "provider"), ElementsAre("quillon_bw", "quillon_bw"));
}

TEST_F(KnowledgeBaseTest, OnlyRunsOfOneKindAreCompared) {
    load_nodes({"a", "b"});
    load("(make-instance of YARREL (node_id a) (perf 10.0))\n"
         "(make-instance of YARREL (node_id b) (perf 10.0))\n"
         "(make-instance of YARREL (node_id a) (perf 30.0) (option-id large))\n"
         "(make-instance of YARREL (node_id b) (perf 30.0) (option-id large))\n"
         "(make-instance of THESSEL (node_id a) (perf 19.0))\n"
         "(make-instance of THESSEL (node_id b) (perf 19.0))\n"
         "(make-instance of THESSEL (node_id a) (perf 19.0) (nodes a b))\n");
    EXPECT_THAT(judge(), IsEmpty());
}

// What has failed on the same nodes is one finding. Of one provider an answer may be that there is
// no program.
TEST_F(KnowledgeBaseTest, BenchmarksWithoutAResultAreNamedWithTheReasons) {
    load_nodes({"a", "b"});
    load("(make-instance of THESSEL (node_id a) (row-id 1) (row-db d))\n"
         "(make-instance of THESSEL (node_id b) (row-id 1) (row-db d))\n"
         "(make-instance of THESSEL (node_id a) (row-id 1) (row-db d) (nodes a b))\n"
         "(make-instance of MOSSEL (node_id b) (row-id 2) (row-db d))\n"
         "(make-instance of FAILED_RUN (node_id b) (row-id 2) (row-db d) (provider mossel)"
         " (lacks-program TRUE))\n"
         "(make-instance of QUILLON_COLLECTIVES (node_id a b) (provider QUILLON_BCAST)"
         " (result PASS))\n");
    const struct {
        const char *provider, *nodes, *reason, *lacks_program;
    } failures[] = {{"sapro_bcast", "a b", "\"exit status: 3\"", "FALSE"},
                    {"sapro_gather", "a b", "\"it ran out of time\"", "FALSE"},
                    {"quillon_bw", "b", "\"exit status: 3\"", "FALSE"},
                    {"sapro_scatter", "b", "\"\"", "TRUE"},
                    {"sapro_pingpong", "b", "\"exit status: 127\"", "TRUE"},
                    {"yarrel", "b", "\"\"", "TRUE"},
                    {"tarnsmaquery", "b", "\"\"", "TRUE"},
                    {"sysctl", "b", "\"exit status: 3\"", "FALSE"}};
    for (const auto& [provider, nodes, reason, lacks_program] : failures)
        load(std::string("(make-instance of FAILED_RUN (node_id ") + nodes + ") (provider " +
             provider + ") (reason " + reason + ") (lacks-program " + lacks_program + "))\n");
    EXPECT_THAT(
        judge(),
        testing::UnorderedElementsAre(
            R"x("benchmark-without-result"(a)(thessel "it printed no figure"))x",
            R"x("benchmark-without-result"(b)(thessel "it printed no figure"))x",
            R"x("benchmark-without-result"(b)(mossel "its program is missing"))x",
            R"x("benchmark-without-result"(b)(yarrel "its program is missing"))x",
            R"x("mpi-benchmark-failed"(a b)("sapro_bcast, sapro_gather, quillon_bcast" )x"
            R"x("exit status: 3, it ran out of time, it printed no table that can be read"))x",
            R"x("mpi-benchmark-failed"(b)("quillon_bw" "exit status: 3"))x",
            R"x("mpi-benchmark-missing"(b)("sapro_scatter, sapro_pingpong" )x"
            R"x("its program is missing, exit status: 127"))x"));
}

// Facts of nodes a, b and c, of which c has the fault.
TEST_F(KnowledgeBaseTest, FaultsOfASingleNodeAreFound) {
    const struct {
        const char *good, *bad, *finding; // NODE stands for the node's name
    } cases[] = {
        {"TALLEN (node_id NODE) (device_names eth0) (device_model m) (device_state up)"
         " (device_speed 10000) (device_size 0) (device_fw Unknown)",
         "TALLEN (node_id NODE) (device_names eth0) (device_model m) (device_state up)"
         " (device_speed 1000) (device_size 0) (device_fw Unknown)",
         R"x("devices-differ"(c)("eth0 speed is 1000 (10000 elsewhere)"))x"},
        {"SORREL_HCA (node_id NODE) (ca x) (port 1) (state Active) (rate 100) (firmware-version 2)",
         "SORREL_HCA (node_id NODE) (ca x) (port 1) (state Active) (rate 50) (firmware-version 2)",
         R"x("fabric-ports-differ"(c)("x port 1 rate is 50 (100 elsewhere)"))x"},
        {"ENVIRONMENT (node_id NODE) (variable LANG) (value \"C\") (require-uniformity TRUE)",
         "ENVIRONMENT (node_id NODE) (variable LANG) (value \"\") (require-uniformity TRUE)",
         R"x("environment-differs"(c)("LANG is missing (C elsewhere)"))x"},
        {"SYSCTL_STATUS (node_id NODE)", "SYSCTL_STATUS (node_id NODE) (missing \"users.mount\")",
         R"x("mounts-differ"(c)("users.mount is missing (active elsewhere)"))x"},
        {"DRIVER (node_id NODE) (provider modinfo) (driver_name rdma) (driver_version NA)",
         "DRIVER (node_id NODE) (provider modinfo) (driver_name rdma) (driver_version NA)"
         " (driver_err \"rdma not found\")",
         R"x("driver-versions-differ"(c)("rdma is missing (NA elsewhere)"))x"},
        {"PARVEX_VERSIONS (node_id NODE) (toolnames lumo lumo) (types EXECUTABLE SHARED_OBJECT)"
         " (versions 2 2)",
         "PARVEX_VERSIONS (node_id NODE) (toolnames lumo lumo) (types EXECUTABLE SHARED_OBJECT)"
         " (versions 2 1)",
         R"x("toolkit-versions-differ"(c)("lumo library is 1 (2 elsewhere)"))x"},
        {"DORLAN_VERSIONS (node_id NODE) (toolnames gcc) (versions 12)",
         "DORLAN_VERSIONS (node_id NODE) (toolnames gcc) (versions 11)",
         R"x("dorlan-versions-differ"(c)("gcc is 11 (12 elsewhere)"))x"},
        {"MOTHERBOARD (node_id NODE) (product-name A)",
         "MOTHERBOARD (node_id NODE) (product-name B)",
         R"x("mainboard-differs"(c)("mainboard is B (A elsewhere)"))x"},
        {"DISK_COUNT (node_id NODE) (disk-count 2)", "DISK_COUNT (node_id NODE) (disk-count 1)",
         R"x("disk-count-differs"(c)("number of disks is 1 (2 elsewhere)"))x"},
        {"BRIMMET (node_id NODE) (epb-settings 0 6)", "BRIMMET (node_id NODE) (epb-settings 0 15)",
         R"x("power-settings"(c)("the energy bias favours saving"))x"},
        {"TAVISH (node_id NODE) (kernel_modules_loaded ok)",
         "TAVISH (node_id NODE) (kernel_modules_loaded error)", R"x("file-system-client"(c)())x"},
        {"VESSICK_INFO (node_id NODE) (class_version 2) (toolnames vessick)",
         "VESSICK_INFO (node_id NODE) (class_version -1) (toolnames vessick)",
         R"x("subnet-manager-silent"(c)())x"},
        {"SAPRO_PINGPONG (node_id NODE) (bandwidth 9.5) (expected-bandwidth 9) (latency 1)",
         "SAPRO_PINGPONG (node_id NODE) (bandwidth 5.7) (expected-bandwidth 9) (latency 1)",
         R"x("fabric-bandwidth-low"(c)(6 9))x"},
        {"SAPRO_UNIBAND (node_id a b) (bandwidth 7) (expected-bandwidth 9)",
         "SAPRO_UNIBAND (node_id b a) (bandwidth 11) (expected-bandwidth 9)", ""},
        {"CORVLE (node_id NODE) (bandwidth 100)", "CORVLE (node_id NODE) (bandwidth 60)", ""},
        {"PENNICK (node_id NODE) (status PASS)",
         "PENNICK (node_id NODE) (status PASS) (ends FALSE)", R"x("mpi-job-hangs"(c)())x"},
    };
    std::vector<std::string> findings;
    load_nodes({"a", "b", "c"});
    for (const auto& [good, bad, finding] : cases) {
        for (const std::string node : {"a", "b", "c"})
            load("(make-instance of " + gorv::str::replace(node == "c" ? bad : good, "NODE", node) +
                 ")\n");
        if (*finding)
            findings.push_back(finding);
    }
    for (const std::string node : {"a", "b", "c"})
        load("(send [" + node + "] put-providers orrin)\n" +
             "(make-instance of TARN_PCI_DEVICE (node_id " + node + "))\n");
    load("(make-instance of ROLES-storage (node_id a) (node-count-storage 3)"
         " (expected-node-count-storage 4))\n");
    findings.push_back(R"("role-count"()(storage 3 4))");
    EXPECT_THAT(judge(), testing::UnorderedElementsAreArray(findings));
}

// Where a node can't compile, a program that another one has built may have run there.
TEST_F(KnowledgeBaseTest, OnlyALauncherIsTestedWhereNoRealProgramHasRun) {
    const std::string told = R"("mpi-launcher-only"(a)("there is no mpicc"))";
    const struct {
        std::string run;
        std::vector<std::string> findings;
    } cases[] = {{"", {told}},
                 {"(status PASS) (velloc_fabrics tcp)", {}},
                 {"(status PASS) (velloc_fabrics no)", {told}}};
    for (const auto& [run, findings] : cases) {
        environment.reset();
        load_nodes({"a"});
        load("(make-instance of QUARRANT (node_id a) (stderr \"\") (valid_lines 2)"
             " (mpi_path \"/usr/bin/mpirun (alone: there is no mpicc)\"))\n");
        if (!run.empty())
            load("(make-instance of PENNICK (node_id a) (stderr \"\") " + run + ")\n");
        auto found = judge();
        std::erase_if(found, [](const std::string& finding) {
            return finding.find("mpi-launcher-only\"") == finding.npos;
        });
        EXPECT_EQ(found, findings) << run;
    }
}

TEST_F(KnowledgeBaseTest, WhatIsUnusedOrUnknownIsNoFault) {
    load_nodes({"a", "b", "silent"});
    load("(send [silent] put-unknown printenv)\n");
    const auto add = [&](const std::string& node, const std::string& type,
                         const std::string& slots) {
        load("(make-instance of " + type + " (node_id " + node + ") " + slots + ")\n");
    };
    for (const std::string node : {"a", "b"}) {
        load("(send [" + node + "] put-providers orrin)\n");
        add(node, "MOTHERBOARD", "(product-name main)");
        add(node, "MOTHERBOARD", "(product-name riser)");
        add(node, "DISK_COUNT", "(disk-count 1)");
        add(node, "ENVIRONMENT", "(variable LANG) (value C) (require-uniformity TRUE)");
        add(node, "TARN_HFI_INFO", "(ca y) (port 1) (state unknown)");
        add(node, "VESSICK_INFO", "(class_version -1) (toolnames vessick)"); // but no adapter
    }
    add("a", "SORREL_HCA", "(ca x) (port 1) (link-layer Ethernet) (state Down) (rate 10)");
    add("b", "SORREL_HCA", "(ca x) (port 1) (link-layer Ethernet) (state Down) (rate 40)");
    add("silent", "DISK_COUNT", "(disk-count 0)");
    add("silent", "ENVIRONMENT", "(variable LANG) (require-uniformity TRUE)");
    EXPECT_THAT(judge(), IsEmpty());
}

// Nodes "a", "b" and "c" have mounted these, and see these targets as active.
TEST_F(KnowledgeBaseTest, ANodesOwnFileSystemIsNotMissedElsewhere) {
    const std::string all = "abc";
    const struct {
        std::string mounted, active;
        std::vector<std::string> findings;
        std::string others = ""; // have mounted another one
    } cases[] = {
        {"abc", "abc", {}},
        {"ab", "ab", {R"x("file-system-unmounted"(c)("/s"))x"}}, // which sees no targets then
        {"c", "c", {}, "ab"},                                    // it tries something
        {"c",
         "c",
         {R"x("file-system-unmounted"(b)("/s"))x", R"x("file-system-unmounted"(a)("/s"))x"}},
        {"abc", "ab", {R"x("file-system-target"(c)("s-OST0001-osc"))x"}},
    };
    for (const auto& [mounted, active, findings, others] : cases) {
        environment.reset();
        load_nodes({"a", "b", "c"});
        for (const char node : all) {
            const auto add = [&](const std::string& type, const std::string& slots) {
                load("(make-instance of " + type + " (node_id " + node + ") " + slots + ")\n");
            };
            const auto has = [&](const std::string& nodes) {
                return nodes.find(node) == nodes.npos ? "FALSE)" : "TRUE)";
            };
            add("TAVISH", "(kernel_modules_loaded ok)");
            add("TAVISH_MOUNT_POINT",
                std::string("(mount_point \"/s\") (fs_name \"s\") (mounted ") + has(mounted));
            if (others.find(node) != others.npos)
                add("TAVISH_MOUNT_POINT", "(mount_point \"/o\") (fs_name \"o\") (mounted TRUE)");
            add("TAVISH_TARGET", std::string("(target \"s-OST0001-osc\") (active ") + has(active));
        }
        EXPECT_THAT(judge(), testing::UnorderedElementsAreArray(findings)) << mounted << active;
    }
}

TEST_F(KnowledgeBaseTest, WhetherTheOthersRunTogetherIsUnknownWhereOneHasNoMpi) {
    load_nodes({"a", "b"});
    load("(make-instance of QUARRANT (node_id a) (stderr missing) (valid_lines 0))\n"
         "(make-instance of PENNICK (node_id a b) (status FAIL))\n");
    EXPECT_THAT(judge(), ElementsAre("\"mpi-missing\"(a)()"));
    EXPECT_EQ(facts("UNTOLD_RUN").size(), 1u);
}

TEST_F(KnowledgeBaseTest, DiagnosesTellWhyMpiFails) {
    load_nodes({"a", "b"});
    load("(make-instance of PENNICK (node_id a) (status FAIL))\n"
         "(make-instance of PENNICK (node_id b) (status FAIL))\n"
         "(make-instance of SORREL_HCA (node_id a) (ca x) (port 1) (state Down))\n");
    EXPECT_THAT(judge(), testing::Contains("\"mpi-blocked-by-fabric\"(a)()"));
    EXPECT_EQ(facts("DIAGNOSIS").size(), 1u);
}
