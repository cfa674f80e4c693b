// Every plug-in survives whatever its providers print, and nothing of it is run.
#include "support/plugin_test.h"

#include <filesystem>
#include <string>
#include <vector>

// Each plug-in that is built, by name.
class HostileOutputTest : public PluginTest, public testing::WithParamInterface<std::string> {
public:
    static std::vector<std::string> all() {
        std::vector<std::string> names;
        for (const auto& file : std::filesystem::directory_iterator(GORV_PLUGIN_DIR))
            if (file.path().extension() == ".so")
                names.push_back(file.path().stem());
        return names;
    }
};

static std::string repeat(const std::string& text, int times) {
    std::string repeated;
    for (int i = 0; i < times; ++i)
        repeated += text;
    return repeated;
}

// All that any plug-in reads.
static const char* const providers[] = {
    "brimmet",
    "caddow",
    "corvle",
    "cpuinfo",
    "dallow_event",
    "dmesg",
    "dmidecode",
    "ethernet_info",
    "fesker",
    "fw_ver",
    "harlen",
    "ibstat",
    "kavro_calder_version",
    "larrap",
    "ldlibpath",
    "lindle",
    "lsmod",
    "lspci",
    "lspci_version",
    "marrock",
    "mesa",
    "modinfo",
    "mossel",
    "nvme_info",
    "ofedinfo",
    "orrin",
    "paraview",
    "pennick",
    "printenv",
    "quarrant",
    "quindle",
    "shells",
    "sysctl",
    "systemctl_status",
    "tarnhfirev",
    "tarnsmaquery",
    "tarntools",
    "tavish_check_servers",
    "tavish_stripe",
    "thessel",
    "torvane16",
    "torvane8",
    "uname",
    "vessick",
    "vtk",
    "yarrel",
};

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
    for (const char* provider : providers)
        add_row(provider, "node1", output, errors);
    store_rows();
    run(GetParam());
    environment.run();
    EXPECT_FALSE(std::filesystem::exists(harm));
}

INSTANTIATE_TEST_SUITE_P(PlugIns, HostileOutputTest, testing::ValuesIn(HostileOutputTest::all()),
                         [](const auto& name) { return name.param; });
