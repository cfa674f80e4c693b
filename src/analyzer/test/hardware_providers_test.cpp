// The providers of hardware and fabric print what the plug-ins read.
#include "support/provider_test.h"

#include "trindle/strings.h"

#include <sys/utsname.h>

#include <iterator>

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

namespace fs = std::filesystem;

// Runs copies of the scripts, which find in a folder of the test what the kernel tells in /sys.
class HardwareProvidersTest : public ProviderTest {
protected:
    HardwareProvidersTest() {
        for (const auto& script : fs::directory_iterator(provider_scripts)) {
            std::ifstream file(script.path());
            const std::string text(std::istreambuf_iterator<char>(file), {});
            write(script.path().filename(),
                  gorv::str::replace(gorv::str::replace(text, "/sys/", folder_ / "sys/"),
                                     "/proc/cpuinfo", folder_ / "cpuinfo"));
        }
        write("cpuinfo", "processor : 0\nmicrocode : 0xd0\n\nprocessor : 1\nmicrocode : 0xd0\n");
        provider_scripts = folder_.path;
    }

    void add_to_sys(const std::string& folder, const std::map<std::string, std::string>& files) {
        for (const auto& [name, text] : files) {
            const fs::path file = fs::path(folder_ / "sys") / folder / name;
            fs::create_directories(file.parent_path());
            std::ofstream(file) << text << '\n';
        }
    }

    void add_network_adapter(const std::string& name, const std::string& device,
                             const std::string& state, const std::string& speed) {
        add_to_sys("class/net/" + name, {{"type", "1"}, {"operstate", state}, {"speed", speed}});
        add_to_sys(device, {{"vendor", "0x1"}, {"device", "0x2"}});
        fs::create_symlink(folder_ / ("sys/" + device),
                           folder_ / ("sys/class/net/" + name + "/device"));
    }

    void run_providers(std::initializer_list<const char*> providers) {
        for (const char* provider : providers)
            EXPECT_EQ(run_provider(provider, "node1").exit_status, 0) << provider;
    }
};

TEST_F(HardwareProvidersTest, DevicesAreListedWithoutWhatHoldsTheNodesAddress) {
    add_network_adapter("eth0", "devices/pci0/0000:3b:00.1", "up", "25000");
    add_network_adapter("eth1", "devices/pci0/0000:3b:00.0/virtio0", "down", "-1");
    add_to_sys("devices/pci0/0000:3b:00.0/virtio0/net", {{"eth1", ""}, {"other", ""}});
    add_to_sys("class/net/eth1", {{"dev_port", "1"}});
    add_network_adapter("eth2", "devices/platform/2", "up", "1000");
    add_network_adapter("enxb03af2b6059f", "devices/pci0/3/usb1/1-14", "down", "-1");
    add_to_sys("class/net/bridge0", {{"type", "1"}});
    // Some hypervisors make up addresses on each virtual machine.
    add_network_adapter("enP46703s1", "devices/pci0/4", "up", "25000");
    add_to_sys("class/net/enP46703s1/master/device", {{"vendor", "0x1"}});
    const std::string bus = "devices/VMBUS:00/5b63b1d5-c05b-4f2e-8a4e-1c2d3e4f5a6b/pcic05b:00";
    add_to_sys(bus, {{"vendor", "0x1"}});
    add_to_sys("class/nvme/nvme3", {{"transport", "pcie"},
                                    {"address", "c05b:00:00.0"},
                                    {"model", "Disk of a host"},
                                    {"state", "live"},
                                    {"firmware_rev", "F1"}});
    fs::create_symlink(folder_ / ("sys/" + bus), folder_ / "sys/class/nvme/nvme3/device");
    add_to_sys("class/nvme/nvme1", {{"transport", "pcie"},
                                    {"address", "0000:5e:00.0"},
                                    {"model", "Disk 960   "},
                                    {"state", "live"},
                                    {"firmware_rev", "F1  "},
                                    {"nvme0c1n1/size", "1875385008"}});
    add_to_sys("class/nvme/nvme2",
               {{"transport", "tcp"}, {"address", "src_addr=10.0.0.1"}, {"model", "Target"}});
    run_providers({"ethernet_info", "nvme_info"});
    EXPECT_TRUE(run("tallen"));

    const Fact fact = facts("TALLEN").at(0);
    EXPECT_EQ(fact.at("device_ids"), "(0000:3b:00.1 0000:3b:00.0/1 eth2 0000:5e:00.0 nvme-1)");
    EXPECT_THAT(fact.at("device_label"), StartsWith(R"(("eth0" "eth1" "eth2" )"));
    EXPECT_EQ(fact.at("device_state"), R"(("up" "down" "up" "live" "live"))");
    EXPECT_EQ(fact.at("device_model"),
              R"(("0x1:0x2" "0x1:0x2" "0x1:0x2" "Disk 960" "Disk of a host"))");
    EXPECT_EQ(fact.at("device_speed"), "(25000 0 1000 0 0)");
    EXPECT_EQ(fact.at("device_size"), "(0 0 0 960 0)");
    EXPECT_EQ(fact.at("device_fw"), R"((Unknown Unknown Unknown "F1" "F1"))");
}

TEST_F(HardwareProvidersTest, TheGenerationOfPciExpressIsReadFromOldAndNewKernels) {
    add_to_sys("bus/pci/devices",
               {{"1/max_link_speed", "2.5 GT/s"}, {"2/max_link_speed", "Unknown speed"}});
    for (const char* speed : {"Unknown", "8 GT/s", "16.0 GT/s PCIe"}) {
        add_to_sys("bus/pci/devices", {{"3/max_link_speed", speed}});
        run_providers({"lspci_version"});
    }
    EXPECT_TRUE(run("tesket"));
    EXPECT_THAT(values("TESKET", "version"), ElementsAre("1", "3", "4"));
}

TEST_F(HardwareProvidersTest, WithoutTheListerDisksAreAlikeInAnyOrder) {
    add_tool("lshw", "");
    add_node("node2");
    const auto add_disks = [&](const std::string& small, const std::string& large) {
        add_to_sys("block/" + small, {{"removable", "0"}, {"size", "9"}, {"device/model", "A&B "}});
        add_to_sys("block/" + large, {{"removable", "0"}, {"size", "10"}, {"device/model", "C"}});
    };
    add_to_sys("block/sdc", {{"removable", "1"}});
    add_disks("sda", "sdb");
    run_provider("orrin", "node1");
    add_disks("sdb", "sda");
    run_provider("orrin", "node2");
    EXPECT_TRUE(run("orrin"));
    EXPECT_TRUE(run("drumlet"));

    const auto hardware = values("ORRIN", "values");
    EXPECT_THAT(hardware.at(0), HasSubstr(R"("A&B" "4608" "C" "5120")"));
    EXPECT_EQ(hardware.at(0), hardware.at(1));
    EXPECT_THAT(values("DISK_COUNT", "disk-count"), ElementsAre("2", "2"));
}

TEST_F(HardwareProvidersTest, WithoutToolsTheKernelTellsFirmwareBoardDevicesAndEnergyBias) {
    for (const char* tool : {"lshw", "dmidecode", "rdmsr"})
        write(tool, "#!/bin/sh\nexit 1\n");
    add_to_sys("class/dmi/id", {{"bios_version", "2.4"}, {"board_name", "B 1"}});
    for (const std::string device : {"1", "2", "3"})
        add_to_sys("bus/pci/devices/" + device, {{"vendor", "0x000a"}, {"device", "0x000b"}});
    add_to_sys("bus/pci/devices/3", {{"physfn", ""}});
    add_to_sys("bus/pci/drivers/drawer", {{"bind", ""}});
    add_to_sys("bus/pci/devices/1", {{"class", "0x030200"}});
    fs::create_symlink("../../drivers/drawer", folder_ / "sys/bus/pci/devices/1/driver");
    add_to_sys("devices/system/cpu/cpu0/power", {{"energy_perf_bias", "15"}});
    run_providers({"orrin", "dmidecode", "brimmet"});
    for (const char* plugin : {"orrin", "motherboard", "brimmet"})
        EXPECT_TRUE(run(plugin)) << plugin;

    const Fact report = facts("ORRIN").at(0);
    EXPECT_THAT(report.at("keys"), StartsWith("(bios-version "));
    EXPECT_THAT(report.at("values"), StartsWith(R"(("2.4" )"));
    EXPECT_THAT(report.at("keys"), EndsWith(" pci:000a:000b-count pci:000a:000b:drawer-count "
                                            "source-product)"));
    EXPECT_THAT(report.at("values"), EndsWith(R"( "2" "1" "kernel"))"));
    EXPECT_THAT(values("MOTHERBOARD", "product-name"), ElementsAre("B 1"));
    EXPECT_THAT(values("BRIMMET", "epb-settings"), ElementsAre("(15)"));
}

TEST_F(HardwareProvidersTest, AVirtualMachineHasNoFirmwareOfItsOwn) {
    add_node("node2");
    add_to_sys("class/dmi/id", {{"bios_version", "2.4"}});
    add_tool("lshw", "<node id=\"all\" class=\"system\">\n"
                     " <node id=\"firmware\" class=\"memory\">\n  <version>F1</version>\n </node>\n"
                     " <node id=\"cpu\" class=\"processor\">\n  <product>P</product>\n"
                     "  <configuration>\n   <setting id=\"microcode\" value=\"208\" />\n"
                     "  </configuration>\n </node>\n</node>\n");
    add_to_sys("class/infiniband/fabric0", {{"fw_ver", "20.1"}});
    run_provider("orrin", "node1");
    EXPECT_EQ(run_provider("fw_ver", "node1").stdout, "fabric0: 20.1\n");
    write("cpuinfo", "processor : 0\nmicrocode : 0xd0\nflags : fpu hypervisor\n");
    run_provider("orrin", "node2");
    EXPECT_EQ(run_provider("fw_ver", "node2").stdout, "");
    EXPECT_TRUE(run("orrin"));
    const auto hardware = values("ORRIN", "values");
    EXPECT_EQ(hardware.at(0), R"(("2.4" "0xd0" "208" "P" "0" "2" "F1" "0"))");
    EXPECT_EQ(hardware.at(1), R"(("" "" "" "P" "0" "1" "" "0"))");
}

TEST_F(HardwareProvidersTest, BoardAndRegistersAreRead) {
    add_tool("dmidecode", "Base Board Information\n\tManufacturer: M\n\tProduct Name: P\n"
                          "\tVersion: V\n\tSerial Number: S\n");
    add_tool("rdmsr", "70");
    run_providers({"dmidecode", "brimmet"});
    EXPECT_TRUE(run("motherboard"));
    EXPECT_TRUE(run("brimmet"));
    EXPECT_THAT(values("MOTHERBOARD", "product-name"), ElementsAre("P"));
    for (const char* slot : {"turbo-compliant", "epb-compliant", "hwp_native-compliant"})
        EXPECT_THAT(values("BRIMMET", slot), ElementsAre("1")) << slot;
}

TEST_F(HardwareProvidersTest, PortsAreReadWhateverTheirRateAndPhysicalState) {
    const auto port = [](const std::string& number, const std::string& rate) {
        return "\n\tPort " + number +
               ":\n\t\tState: Active\n\t\tPhysical state: No state change\n" + "\t\tRate: " + rate +
               "\n\t\tBase lid: 7\n\t\tLMC: 0\n\t\tSM lid: 1\n" +
               "\t\tCapability mask: 0x2651\n\t\tPort GUID: 0x11" +
               (number == "1" ? "" : "\n\t\tLink layer: Sorrel"); // older tools don't tell it
    };
    add_to_sys("class/infiniband/fabric0", {{"fw_ver", "20.1"}});
    add_tool("lspci", "Slot:\t3b:00.0\nClass:\tSorrel [0207]\n");
    add_tool("ibstat",
             "CA 'fabric0'\n\tNumber of ports: 2" + port("1", "40 (FDR10)") + port("2", "2.5"));
    add_tool("ofed_info", "OFED-5.8:");
    run_providers({"lspci", "ibstat", "ofedinfo"});
    EXPECT_TRUE(run("sorrel"));
    EXPECT_THAT(values("SORREL_HCA", "rate"), ElementsAre("40", "2"));
    EXPECT_THAT(values("SORREL_HCA", "link-layer"), ElementsAre("unknown", "Sorrel"));
    EXPECT_THAT(values("SORREL_CONFIG", "ofed-version"), ElementsAre("\"OFED-5.8\""));
}

TEST_F(HardwareProvidersTest, WithoutTheToolTheKernelTellsThePorts) {
    add_to_sys("class/infiniband/fabric0", {{"fw_ver", "20.1"},
                                            {"ports/1/state", "4: ACTIVE"},
                                            {"ports/1/phys_state", "5: LinkUp"},
                                            {"ports/1/rate", "100 Gb/sec (4X EDR)"},
                                            {"ports/1/lid", "0x1f"},
                                            {"ports/1/gids/0", "fe80:0:0:0:0011:2233:4455:6677"},
                                            {"ports/2/state", "1: DOWN"}});
    add_tool("lspci", "Slot:\t3b:00.0\nClass:\tSorrel [0207]\n");
    write("ibstat", "#!/bin/sh\nexit 1\n");
    run_providers({"lspci", "ibstat", "ofedinfo"});
    EXPECT_TRUE(run("sorrel"));
    EXPECT_THAT(values("SORREL_HCA", "state"), ElementsAre("Active", "Down"));
    EXPECT_THAT(values("SORREL_HCA", "rate"), ElementsAre("100", "0"));
    const Fact port = facts("SORREL_HCA").at(0);
    EXPECT_EQ(port.at("firmware-version"), "20.1");
    EXPECT_EQ(port.at("base-lid"), "31");
    EXPECT_EQ(port.at("port-guid"), "0x0011223344556677");
}

TEST_F(HardwareProvidersTest, TheStateOfEachPortIsAskedFor) {
    add_to_sys("class/infiniband/fabric0", {{"fw_ver", "1.27"}, {"ports/1/state", ""}});
    add_tool("lspci", "Slot:\t18:00.0\nClass:\tFabric controller [0208]\n");
    add_tool("tarnsmaquery", "PortGUID.... : 0x21\nPortStates.s.PortState.... : 4");
    run_providers({"lspci", "tarnsmaquery", "tarnhfirev", "tarntools", "fw_ver"});
    EXPECT_TRUE(run("tarn"));
    EXPECT_THAT(values("TARN_HFI_INFO", "port"), ElementsAre("1"));
    EXPECT_THAT(values("TARN_HFI_INFO", "state"), ElementsAre("Active"));
    EXPECT_THAT(values("TARN_CONFIG", "toolnames"), ElementsAre("(tarnsmaquery)"));
    EXPECT_THAT(values("TARN_FW_VER", "fw_ver"), ElementsAre("(fabric0: 1.27)"));
}

// Virtual functions do with the containers and virtual machines that borrow them.
TEST_F(HardwareProvidersTest, WhatComesAndGoesIsNotListed) {
    add_network_adapter("eth0", "bus/pci/devices/0000:3b:00.0", "up", "25000");
    add_network_adapter("eth1", "bus/pci/devices/0000:3b:00.1", "up", "25000");
    add_to_sys("bus/pci/devices/0000:3b:00.1", {{"physfn", ""}});
    for (const std::string number : {"0", "1"}) {
        add_to_sys("class/infiniband/fabric" + number,
                   {{"fw_ver", "20." + number}, {"ports/1/state", "4: ACTIVE"}});
        fs::create_symlink(folder_ / ("sys/bus/pci/devices/0000:3b:00." + number),
                           folder_ / ("sys/class/infiniband/fabric" + number + "/device"));
    }
    add_tool("lspci",
             "Slot:\t3b:00.0\nClass:\tSorrel [0207]\n\nSlot:\t3b:00.1\nClass:\tSorrel [0207]\n");
    write("ibstat", "#!/bin/sh\nexit 1\n");
    utsname system{};
    uname(&system);
    add_tool(
        "lshw",
        "<?xml version=\"1.0\"?>\n<!-- generated by lshw-B.02.19 -->\n"
        "<node id=\"computer\">\n<node id=\"network:0\" handle=\"PCI:0000:3b:00.0\">\n"
        "<product>A</product>\n<configuration>\n<setting id=\"driver\" value=\"d\" />\n"
        "<setting id=\"driverversion\" value=\"" +
            std::string(system.release) +
            "\" />\n</configuration>\n</node>\n"
            "<node id=\"network:1\" handle=\"PCI:0000:3b:00.1\">\n"
            "<product>B</product>\n<node id=\"x\">\n</node>\n</node>\n<node id=\"usb\">\n"
            "<node id=\"disk\" class=\"disk\">\n</node>\n</node>\n<node id=\"scsi:0\">\n"
            "<businfo>usb@1:14.1</businfo>\n<node id=\"disk\" class=\"disk\">\n</node>\n</node>\n"
            "<node id=\"scsi:1\">\n<businfo>pci@0000:18:00.0</businfo>\n"
            "<node id=\"disk\" class=\"disk\">\n</node>\n</node>\n<version>1</version>\n</node>");
    run_providers({"lspci", "ibstat", "ofedinfo", "ethernet_info", "nvme_info", "orrin", "fw_ver"});
    for (const char* plugin : {"sorrel", "tallen", "orrin", "drumlet"})
        run(plugin);
    EXPECT_THAT(values("SORREL_PCI_DEVICE", "slot"), ElementsAre("3b:00.0"));
    EXPECT_THAT(values("SORREL_HCA", "ca"), ElementsAre("fabric0"));
    EXPECT_THAT(values("TALLEN", "device_ids"), ElementsAre("(0000:3b:00.0)"));
    EXPECT_THAT(values("DISK_COUNT", "disk-count"), ElementsAre("1"));
    EXPECT_THAT(facts("ORRIN").at(0).at("keys"), HasSubstr(" lister-version"));
    EXPECT_THAT(facts("ORRIN").at(0).at("keys"), HasSubstr(" network:0-product"));
    EXPECT_THAT(facts("ORRIN").at(0).at("keys"), HasSubstr(" pci:1:2-count"));
    EXPECT_THAT(facts("ORRIN").at(0).at("keys"), testing::Not(HasSubstr("driverversion")));
    EXPECT_THAT(facts("ORRIN").at(0).at("values"), testing::Not(HasSubstr("\"B\"")));
}

// Only root's lister may open disks that speak SCSI.
TEST_F(HardwareProvidersTest, DisksThatTheListerMayNotOpenAreToldByTheKernel) {
    for (const std::string disk : {"sda", "sdb"})
        add_to_sys("block/" + disk, {{"removable", "0"}, {"size", "9"}, {"device/model", "A"}});
    add_tool("lshw", "<node id=\"computer\">\n<node id=\"disk\" class=\"disk\">\n"
                     "<logicalname>/dev/sda</logicalname>\n</node>\n</node>");
    run_provider("orrin", "node1");
    EXPECT_TRUE(run("drumlet"));
    EXPECT_THAT(values("DISK_COUNT", "disk-count"), ElementsAre("2"));
}

// One image often serves nodes with and without adapters, and any user may run the checks.
TEST_F(HardwareProvidersTest, ToolsWithoutTheirDeviceOrRightAreNoFailure) {
    for (const char* tool : {"lshw", "dmidecode", "rdmsr", "dallow", "ibstat", "tarnsmaquery",
                             "tarnhfirev", "vessick"})
        write(tool, "#!/bin/sh\necho 'no device' >&2\nexit 255\n");
    run_providers({"orrin", "dmidecode", "brimmet", "dallow_event", "ibstat", "tarnsmaquery",
                   "tarnhfirev", "vessick", "fw_ver", "ethernet_info", "nvme_info"});
}
