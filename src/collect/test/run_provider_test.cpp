#include "collect/run_provider.h"

#include "temporary_directory.h"
#include "trindle/log.h"

#include <gmock/gmock.h>

#include <fstream>

using namespace gorv;
using namespace gorv::collect;
using testing::HasSubstr;

TEST(ScaledTimeout, GrowsWithTheNodes) {
    struct {
        std::time_t base;
        int nodes;
        std::time_t constant, linear, squared, logarithmic;
    } const cases[] = {{100, 4, 100, 400, 1600, 174},
                       {100, 1, 100, 100, 100, 100},
                       {30, 8, 60, 240, 1920, 68},
                       {-5, 3, 60, 60, 60, 60}};
    for (const auto& c : cases) {
        EXPECT_EQ(calc_scaled_timeout(c.base, c.nodes, SCALE_CONSTANT), c.constant);
        EXPECT_EQ(calc_scaled_timeout(c.base, c.nodes, SCALE_LINEAR), c.linear);
        EXPECT_EQ(calc_scaled_timeout(c.base, c.nodes, SCALE_SQUARED), c.squared);
        EXPECT_EQ(calc_scaled_timeout(c.base, c.nodes, SCALE_LOGARITHMIC), c.logarithmic);
    }
}

TEST(ProviderCommand, PutsEverythingInFront) {
    provider_config provider;
    provider.command = "\"%PROVIDER_AUXILIARY_PATH%/x.sh\" %PROVIDER_AUXILIARY_PATH%";
    provider.baseinfo.provider_aux_path = "/opt/aux";
    provider.nodefile_path = "/it's/nodes";
    EXPECT_EQ(provider_command(provider, "", 60, ""), "GORV_TIMEOUT=60 \"/opt/aux/x.sh\" /opt/aux");
    provider.min_nodes = 2;
    EXPECT_EQ(provider_command(provider, "GORV_PROVIDER_X_A=\"%PROVIDER_AUXILIARY_PATH%\" ", 90,
                               "/my env"),
              " . '/my env'; GORV_TIMEOUT=90 GORV_PROVIDER_X_A=\"%PROVIDER_AUXILIARY_PATH%\" "
              "GORV_DP_NODEFILE='/it'\\''s/nodes' \"/opt/aux/x.sh\" /opt/aux");
}

class WrapProvider : public testing::Test {
protected:
    int run(const std::string& description, const std::string& nodefile = "",
            const BaseProviderAttributes& attributes = {}) {
        std::ofstream(folder / "check.xml")
            << "<configuration>" << description << "</configuration>";
        result = {};
        return wrap_provider(folder / "check.xml", {}, nodefile, result, "A=\"a b\" ", {},
                             attributes);
    }
    std::string nodes(const std::string& content) {
        std::ofstream(folder / "nodes") << content;
        return folder / "nodes";
    }

    TemporaryDirectory folder;
    provider_output result;
};

TEST_F(WrapProvider, FillsTheResult) {
    const std::string command =
        R"(<command>sh -c 'echo "$A $GORV_TIMEOUT"; echo no >&amp;2; exit 3'</command>
                                   <encoding>base64</encoding><version>7</version>)";
    BaseProviderAttributes attributes;
    EXPECT_EQ(run(command, nodes("alpha\nbeta\ngamma\n"), attributes), 0);
    EXPECT_EQ(result.stdout, "a b 60\n");
    EXPECT_EQ(result.stderr, "no\n");
    EXPECT_EQ(result.nodes_csv, "alpha, beta, gamma");
    const provider::header& header = result.header;
    EXPECT_EQ(header.ret, 3);
    EXPECT_STREQ(header.name, "check");
    EXPECT_EQ(header.encoding, provider::ENCODING_BASE64);
    EXPECT_EQ(header.version, 7);
    EXPECT_EQ(header.num_nodes, 3);
    EXPECT_EQ(header.stdout_size, 7);
    EXPECT_EQ(header.stderr_size, 3);
    EXPECT_EQ(header.nodes_csv_size, 18);
    EXPECT_GT(header.timestamp.tv_sec, 0);
    EXPECT_GT(header.duration, 0);

    // An option set's own time-out counts, with its scale; without one neither does.
    attributes.scale = SCALE_LINEAR;
    run(command, nodes("alpha\nbeta\n"), attributes);
    EXPECT_EQ(result.stdout, "a b 60\n");
    attributes.base_timeout = 100;
    run(command, nodes("alpha\nbeta\n"), attributes);
    EXPECT_EQ(result.stdout, "a b 200\n");
}

TEST_F(WrapProvider, NeedsItsNodes) {
    const std::string single = "<command>true</command>", none = "<min_nodes>0</min_nodes>",
                      pair = "<min_nodes>2</min_nodes><max_nodes>2</max_nodes>";
    struct {
        std::string description;
        std::string nodes;
        int code;
        const char* message;
    } const cases[] = {
        {single, "", 0, ""},
        {single + none, "", 0, ""},
        {single + pair, "", -2, "No nodelist provided for a data provider that requires a cluster"},
        {single + pair, folder / "missing", -2,
         "Unable to read nodefile for data provider 'check'"},
        {single + pair, nodes("a\n"), -2, "Minimum number of nodes required"},
        {"", "", -1, ""},
    };
    for (const auto& c : cases) {
        testing::internal::CaptureStderr();
        EXPECT_EQ(run(c.description, c.nodes), c.code) << c.description;
        EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(c.message));
        EXPECT_EQ(result.header.num_nodes, 1);
    }
    log::LOG_LEVEL = log::WARNING;
    testing::internal::CaptureStderr();
    EXPECT_EQ(run(single + pair, nodes("a\nb\nc\n")), 0);
    log::LOG_LEVEL = log::ERROR;
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("more nodes than required"));
    EXPECT_EQ(result.nodes_csv, "a, b, c");
}
