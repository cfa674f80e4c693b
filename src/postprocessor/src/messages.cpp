#include "messages.h"

#include "KESTA_2/i18n/message_catalogs.h"
#include "model/installation.h"
#include "postprocessor/print.h"
#include "trindle/strings.h"

#include <unistd.h>

#include <cerrno>
#include <set>
#include <stdexcept>

namespace gorv::postprocessor {

namespace {

KESTA_2_18::i18n::catalog_t& catalog() {
    static KESTA_2_18::i18n::catalog_t loaded;
    return loaded;
}

// Messages call their arguments 0, 1 and so on.
KESTA_2_18::generic::varg_list named(const MessageTranslator::Arguments& arguments) {
    KESTA_2_18::generic::varg_list list;
    for (std::size_t i = 0; i < arguments.size(); ++i)
        list.push_back(std::to_string(i), arguments[i]);
    return list;
}

} // namespace

void MessageTranslator::LoadCatalogs(const FWDAttributes& definitions,
                                     const std::string& install_path) {
    std::set<std::string> paths = {install_path + installed::MESSAGES + "/execution.xmc"};
    for (const auto& [path, fwd] : definitions.fwds)
        for (const MessageCatalog& group : fwd->message_catalogs)
            for (const std::string& name : group.catalogs)
                paths.insert(group.msg_path + name);
    for (const std::string& path : paths)
        if (eaccess(path.c_str(), R_OK) != 0 && errno == EACCES)
            throw std::runtime_error(str::errno_text(path)); // else it would count as no XML

    KESTA_2_18::i18n::message_catalogs loaded;
    const auto result = loaded.load(std::vector<std::string>(paths.begin(), paths.end()), "en");
    if (result.code != KESTA_2_18::i18n::message_catalogs::no_error)
        throw std::runtime_error(result.text);
    for (const auto& [name, messages] : loaded)
        if (!name.empty())
            throw std::runtime_error(
                "xmc_file_loader::load_error - Catalog name attribute not supported");
    catalog() = loaded.catalog("");
}

std::string MessageTranslator::Translate(const std::string& id, const Arguments& arguments) {
    const auto& message = catalog().message(str::remove_sub_id(id));
    if (message.size() == 0)
        return id;
    return str::squeeze(str::stripws(message.as_string(named(arguments))), ' ');
}

std::string MessageTranslator::TranslateRemedy(const std::string& id, const Arguments& arguments) {
    const auto& message = catalog().message(str::remove_sub_id(id));
    if (message.size() == 0)
        return id;
    std::string outline; // with one letter for each argument
    for (const auto& item : message)
        outline += item.type() == item.literal ? std::string(item.data()) : "x";
    const std::vector<bool> in_command = find_commands(outline);

    const auto list = named(arguments);
    std::string text;
    std::size_t place = 0; // in the outline
    for (const auto& item : message) {
        const std::string part = item.as_string(list);
        const bool is_argument = item.type() != item.literal;
        text += is_argument && in_command[place] ? str::shell_word(part) : part;
        place += is_argument ? 1 : part.size();
    }
    return str::squeeze(str::stripws(text), ' ');
}

const std::vector<templates::Slot_expected_pair>&
MessageTable::columns(const std::string& id) const {
    static const std::vector<templates::Slot_expected_pair> none;
    const auto found = tables_.find(str::remove_sub_id(id));
    return found == tables_.end() ? none : found->second;
}

std::vector<std::string> MessageTable::GetHeaders(const std::string& id) const {
    std::vector<std::string> headers;
    for (const auto& [header, message] : columns(id))
        headers.push_back(header);
    return headers;
}

std::vector<std::string> MessageTable::GetRow(const std::string& id,
                                              const MessageTranslator::Arguments& arguments) const {
    std::vector<std::string> cells;
    for (const auto& [header, message] : columns(id))
        cells.push_back(MessageTranslator::Translate(message, arguments));
    return cells;
}

} // namespace gorv::postprocessor
