// Every plug-in survives whatever its providers print, and nothing of it is run.
#include "support/plugin_test.h"
#include "temporary_directory.h"

#include <ctime>
#include <filesystem>
#include <string>
#include <vector>

class HostileOutputTest : public PluginTest, public testing::WithParamInterface<std::string> {};

// "a" for a file a.so
static std::vector<std::string> names_of_files(const std::string& folder,
                                               const std::string& extension) {
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(folder))
        if (file.path().extension() == extension)
            names.push_back(file.path().stem());
    return names;
}

static std::string repeat(const std::string& text, int times) {
    std::string repeated;
    for (int i = 0; i < times; ++i)
        repeated += text;
    return repeated;
}

TEST_P(HostileOutputTest, DoesNoHarm) {
    const TemporaryDirectory root;
    const std::string harm = root / "harm", attack = "(system \"touch " + harm + "\")";
    std::string bytes;
    for (int byte = 0; byte < 256; ++byte)
        bytes += char(byte);
    const std::string errors = "\") " + attack + " (\"\n" + attack + "\n) " + attack + " (a b\n\"" +
                               repeat(bytes, 4) + "\n";
    const std::string output = errors + repeat("a", 1'000'000) + "\n" + repeat(" 1", 50'000) +
                               "\n" + repeat("a: ", 30'000) + "\n" + repeat("a=\n", 30'000);
    add_node("node1");
    // Who reads the datastore itself looks for the provider of its own name.
    add_row(GetParam(), "node1", output, errors);
    for (const auto& provider : names_of_files(GORV_SOURCE_DIR "/share/etc/providers", ".xml"))
        add_row(provider, "node1", output, errors);
    run(GetParam());
    environment.run();
    EXPECT_FALSE(std::filesystem::exists(harm));
}

// Lines that a pattern could divide among its parts in a million ways, and still not match.
TEST_P(HostileOutputTest, HoldsNothingUp) {
    const std::string beginnings[] = {"Class:\t",
                                      "Vendor:\t",
                                      "Device:\t",
                                      "vexrdma ",
                                      "GUID: ",
                                      "HFI ",
                                      "HFI: ",
                                      "Board: ",
                                      "Version ",
                                      "Update ",
                                      "Python ",
                                      "\"version\": ",
                                      "Kavro Fortran RTL Core Library V",
                                      "machine: ",
                                      "memory=1 mflops=",
                                      "mops=",
                                      "HPCG result is VALID ",
                                      "# OSU ",
                                      "# [ pairs: ",
                                      "# Size ",
                                      "Hello world: rank ",
                                      "|1||1|1| DIMM ",
                                      "n1: ",
                                      "a-OST0-",
                                      " 1 1 1 1"};
    const std::string adapter = "HFI 1\nHFI: 1\nBoard: 1\n"; // its GUID follows
    std::string text = "Slot:\t1\nClass:\tNetwork controller\n" + adapter;
    for (const std::string& beginning : beginnings)
        for (const std::string rest : {" ", ":", "-", "1", ".", "v1.", ": .", beginning.c_str()})
            text += beginning + repeat(rest, 950 / rest.size()) + "\n" + adapter;
    std::string report = "<node id='1'>";
    for (const std::string id : {"bank", "cache", "network", "pci", "cpu:", "scsi:", "-mount."})
        report += "<node id='" + repeat(id, 950 / id.size()) + "'>1</node>";
    add_node("node1");
    for (const auto& provider : names_of_files(GORV_SOURCE_DIR "/share/etc/providers", ".xml")) {
        add_row(provider, "node1", text + "\n", text);
        add_row(provider, "node1", report + "</node>");
    }
    const std::clock_t begin = std::clock();
    run(GetParam());
    EXPECT_LT((std::clock() - begin) / CLOCKS_PER_SEC, 3);
}

INSTANTIATE_TEST_SUITE_P(PlugIns, HostileOutputTest,
                         testing::ValuesIn(names_of_files(GORV_PLUGIN_DIR, ".so")),
                         [](const auto& name) { return name.param; });
