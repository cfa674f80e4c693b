// What the libraries offer to other programs although no stage needs it, used as they would:
// through the public headers, from outside. Where only a name stands here, the library's own
// tests say what it does.
#include "collect/collection_registry.h"
#include "gorvapi.h"
#include "pimmet/xml.h"
#include "postprocessor/category_printing.h"
#include "postprocessor/issue_processor.h"
#include "postprocessor/subcluster_printing.h"
#include "postprocessor/utility_functions.h"
#include "preprocessor/collector_settings.h"
#include "preprocessor/common_helpers.h"
#include "preprocessor/config_parser.h"
#include "preprocessor/preprocessor.h"
#include "preprocessor/provider_options.h"
#include "trindle/hosts.h"
#include "trindle/log.h"

#include <gmock/gmock.h>
#include <libxml/xpath.h>

#include <type_traits>

using namespace gorv;
using namespace gorv::postprocessor;

namespace {

static_assert(preproc::CommonHelpers::C_ON_A == 4);
static_assert(std::is_same_v<decltype(Fwd::pgroups), std::vector<Fwd::provider_group>>);
static_assert(std::is_same_v<decltype(AnalyzeOptions::message_category_map), MessageCategoryMap>);
static_assert(std::is_same_v<decltype(preproc::read_config), int(Config&, const std::string&)>);
template <class Api>
constexpr bool takes_references =
    std::is_same_v<decltype(&Api::SetIgnoreSubclusters), bool (Api::*)(const bool&)>&&
        std::is_same_v<decltype(&Api::SetPermutations), bool (Api::*)(const int&)>;
static_assert(takes_references<gorvapi::Gorv> && takes_references<gorvapi::GorvApi>);

// A report extension that keeps its printers.
class Report : public postprocessor::PostprocessorExtension {
public:
    explicit Report(PostprocessorExtensionData& given) : PostprocessorExtension(given) {
        data = given;
        printing_ = CategoryPrinting(given, true);
    }

    int run() override {
        printing_.PrintCategories();
        subclusters_.PrintNodeGroups(data);
        return PostprocessorExtension::run() + utility_.Summarize(data);
    }

private:
    CategoryPrinting printing_;
    SubclusterPrinting subclusters_;
    UtilityFunctions utility_;
};

// Never called: it only has to compile and link.
[[gnu::used]] void use_each_name(const std::shared_ptr<Config>& config,
                                 PostprocessorExtensionData& data) {
    using Host = TokenizedHost;
    const Host host("node1");
    bool merged =
        Host::host_merge_match_str(host, host) && Host::host_merge_match_int(host, host, 1);
    Host::get_merged_hosts_str(Host::get_host_sets_str({host})[0],
                               Host::get_token_idx(Host::get_host_sets_int({host}, 1)[0]));
    Host::get_merged_hosts_ints(
        {Host::Token(1).number}, merged,
        Host::count_leading_zeroes(Host::Token(Host::get_zeroes_str(2)).text));

    preproc::FWDParser parser;
    parser.set_default_paths("", "", "", "", "", "");
    parser.load_fwds(*config, preproc::FWDParser::node_types.empty());
    provider_config provider;
    preproc::Preprocessor::parse_provider_config_xml(provider, "", *config, "");

    CollectCollection& registry = *CollectCollection::ptr;
    registry.insert(1, nullptr);
    registry.deleteEntry(registry.begin(), registry.end());

    IssueProcessor::ProcessIssues(config);
    IssueProcessor::ProcessIssues(config, data);
    const CategoryMap map(data, true);
    const auto issue =
        map.GetSuppressedIssues().at(UtilityFunctions::GetDigits(map.GetNumIssuesFound()));
    CategoryPrinting(data, true)
        .PrintHeader(UtilityFunctions::get_usable_id(issue->get_id()),
                     CategoryMap::GetSubCategory(issue), "");
    issue->table.InsertRow(issue->table.GetRows().at(0).GetNodes(), issue->get_nodes());
    issue->table.Sort();
    Report(data).run();
}

} // namespace

TEST(Interfaces, ARecordKeepsItsPlaceInTheSourceToItself) {
    testing::internal::CaptureStderr();
    log::ErrorLog(__FILE__, __func__, __LINE__, log::ERROR).stream() << "shown";
    log::ErrorLog(__FILE__, __func__, 1, log::DEBUG).stream() << "not shown";
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "shown\n");
}

TEST(Interfaces, OptionSetsAreReadThroughAnXPathContext) {
    const auto file =
        xml::File::from_text("<site><a><collector><provider><cpu><mode>fast</mode></cpu>"
                             "</provider></collector></a></site>");
    xmlXPathContextPtr context = xmlXPathNewContext(file.document());
    Config config;
    preproc::update_provider_options(config, context);
    xmlXPathFreeContext(context);
    EXPECT_EQ(preproc::populate_option_vars_map(config, "CPU").at(0).env_string,
              "GORV_PROVIDER_CPU_MODE=\"fast\" ");
}

TEST(Interfaces, ConstraintsNeedSomethingToReport) {
    const std::pair<const char*, int> cases[] = {{"<constraints p='1'><slot/></constraints>", 0},
                                                 {"<constraints p='1'/>", 1},
                                                 {"no element", 1}};
    for (const auto& [text, result] : cases) {
        templates::Reports_kb_t report;
        EXPECT_EQ(parse_constraints(xml::File::from_text(text).root(), report), result) << text;
    }
}
