// Message ids and their arguments become text. An id may carry a sub-id, which
// doesn't count when its message is looked up.
#pragma once

#include "KESTA_2/types/variant.h"
#include "model/fwd.h"
#include "model/solution.h"

#include <string>
#include <vector>

namespace gorv::postprocessor {

struct MessageTranslator {
    using Arguments = std::vector<KESTA_2_18::types::variant>;

    // Reads the catalogues of all definitions and the system's own, which tells of checks that
    // couldn't run; they stay for the whole process. Throws std::runtime_error when one can't be
    // read, and then keeps those it had.
    static void LoadCatalogs(const FWDAttributes& definitions, const std::string& install_path);

    // An id without a message is its own text.
    static std::string Translate(const std::string& id, const Arguments& arguments);

    // People copy the commands of remedies, which stand in quotation marks. There an argument,
    // which is what a node has printed, becomes one word for the shell.
    static std::string TranslateRemedy(const std::string& id, const Arguments& arguments);
};

// The messages that reports write as tables: one row for the arguments of a finding.
class MessageTable {
public:
    MessageTable() = default;
    explicit MessageTable(const templates::Table_map_t& tables) : tables_(tables) {}

    bool IsTable(const std::string& id) const { return !columns(id).empty(); }
    std::vector<std::string> GetHeaders(const std::string& id) const;
    std::vector<std::string> GetRow(const std::string& id,
                                    const MessageTranslator::Arguments& arguments) const;

private:
    // Each column's header and the id of its message.
    const std::vector<templates::Slot_expected_pair>& columns(const std::string& id) const;

    templates::Table_map_t tables_;
};

} // namespace gorv::postprocessor
