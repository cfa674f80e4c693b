#include "value_texts.h"

#include "trindle/hosts.h"
#include "trindle/strings.h"

#include <arpa/inet.h>

#include <algorithm>

namespace gorv::analysis {

namespace {

// No value has it. The words "$HOSTNAME" may stand in a file where nothing expands them.
const std::string stand_in = "\1";

} // namespace

std::string without_own_names(std::string text, const OwnNames& own_names) {
    for (const std::string& name : own_names)
        for (std::size_t at = 0; (at = find_host(text, name, at)) != text.npos;
             at += stand_in.size())
            text.replace(at, name.size(), stand_in);
    return text;
}

bool can_be(std::string_view text, std::string_view other, const OwnNames& own_names) {
    const std::size_t at = other.find(stand_in);
    if (at == other.npos || text.substr(0, at) != other.substr(0, at))
        return text == other;
    text.remove_prefix(at);
    other.remove_prefix(at + stand_in.size());
    return std::ranges::any_of(own_names, [&](const std::string& name) {
        return str::lower(std::string(text.substr(0, name.size()))) == name &&
               can_be(text.substr(name.size()), other, own_names);
    });
}

bool is_identity(const std::string& text) {
    in6_addr address{};
    return inet_pton(AF_INET, text.c_str(), &address) == 1 ||
           inet_pton(AF_INET6, text.c_str(), &address) == 1 ||
           (text.size() >= 32 && text.find_first_not_of("0123456789ABCDEFabcdef-") == text.npos);
}

std::string shown(std::string text, std::string other) {
    constexpr std::size_t longest = 100, context = 30;
    for (std::string* one : {&text, &other})
        *one = str::replace(*one, stand_in, "<its name>");
    if (text.size() <= longest)
        return text.empty() ? "missing" : text;
    const std::size_t common = std::ranges::mismatch(text, other).in1 - text.begin();
    const std::string rest =
        common + context < longest ? text : "..." + text.substr(common - context);
    return rest.size() <= longest ? rest : rest.substr(0, longest - 3) + "...";
}

} // namespace gorv::analysis
