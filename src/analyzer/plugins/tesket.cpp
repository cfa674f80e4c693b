// The generation of PCI Express of each node: provider "lspci_version" to class TESKET.
#include "common/plugin.h"

namespace gorv::analyzer {

class Tesket : public Plugin {
public:
    explicit Tesket(void* context) : Plugin(context, "tesket", {"TESKET"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row& row : rows("lspci_version"))
            if (const auto version = number<int>(row.stdout))
                send("TESKET", row, {{"timestamp", row.unique_timestamp}, {"version", *version}});
            else
                log::ErrorLog(log::WARNING)
                    << "There is no PCI Express version from " << row.hostname;
        return !rows("lspci_version").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Tesket)
