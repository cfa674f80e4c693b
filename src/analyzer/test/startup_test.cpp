#include "mpi/startup.h"

#include <gtest/gtest.h>

using namespace gorv::analyzer;

TEST(StartupTest, TheFabricIsOneOrTwoWords) {
    EXPECT_EQ(mpi::get_fabric("[0] MPI startup(): ofi data transfer mode"), "ofi");
    EXPECT_EQ(mpi::get_fabric("[0] MPI startup(): shm and  tmi data transfer modes"), "shm:tmi");
    EXPECT_EQ(mpi::get_fabric("[0] MPI startup(): shm and"), "shm:");
    EXPECT_EQ(mpi::get_fabric("data transfer mode"), "");
}

TEST(StartupTest, EachFabricNamesItsProviderInItsWay) {
    const struct {
        const char *fabric, *line, *provider;
    } cases[] = {
        {"dapl", "[0] MPI startup(): DAPL provider ofa-v2-ib0", "ofa-v2-ib0"},
        {"shm:tmi", "[0] init_tmi_provider(): TMI provider initialized: psm 1.1", "psm"},
        {"ofi", "[0] used OFI provider: verbs", "verbs"},
        {"ofa", "[0] Open 0: IB device: mlx4_0", "mlx4_0"},
        {"shm:ofa", "[0] found IB device: mlx4_1", ""},
        {"tmi", "[0] used OFI provider: verbs", ""},
        {"tcp", "[0] MPI startup(): DAPL provider x", ""},
    };
    for (const auto& [name, line, provider] : cases) {
        std::string fabric = name;
        EXPECT_EQ(mpi::get_provider(line, fabric), provider) << line;
        EXPECT_EQ(fabric, name);
    }
    std::string fabric = "dapl";
    EXPECT_EQ(mpi::get_provider("[0] MPI startup(): libfabric provider: psm2", fabric), "psm2");
    EXPECT_EQ(fabric, "shm:ofi");
}
