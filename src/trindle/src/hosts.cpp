#include "trindle/hosts.h"

#include "trindle/log.h"
#include "trindle/numbers.h"
#include "trindle/strings.h"

#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <climits>
#include <cstring>
#include <map>
#include <set>

namespace gorv {

namespace {

using Hosts = TokenizedHost::Hosts;
using Token = TokenizedHost::Token;
using Tokens = std::vector<Token>;

bool is_digit(char c) {
    return c >= '0' && c <= '9';
}

Tokens shape_of(const TokenizedHost& host) {
    Tokens shape = host.tokens;
    for (Token& token : shape)
        token.number = token.leading_zeroes = 0;
    return shape;
}

Tokens numbers_beside(const TokenizedHost& host, std::size_t position) {
    Tokens numbers = host.tokens;
    for (Token& token : numbers)
        token.text.clear();
    if (position < numbers.size())
        numbers[position].number = 0;
    return numbers;
}

// By a key rather than pair by pair: thousands of hosts may make as many groups.
std::vector<Hosts> group_by(const Hosts& hosts, const auto& key_of) {
    std::vector<Hosts> groups;
    std::map<Tokens, std::size_t> places;
    for (const TokenizedHost& host : hosts) {
        const auto [place, is_new] = places.try_emplace(key_of(host), groups.size());
        if (is_new)
            groups.emplace_back();
        groups[place->second].push_back(host);
    }
    return groups;
}

std::vector<int> numbers_at(const Hosts& hosts, std::size_t position) {
    std::vector<int> numbers;
    for (const TokenizedHost& host : hosts)
        numbers.push_back(host.tokens.at(position).number);
    return numbers;
}

} // namespace

std::string host_name() {
    char name[HOST_NAME_MAX + 1] = {};
    return gethostname(name, sizeof name) == 0 ? name : "";
}

bool is_this_host(const std::string& name) {
    const std::string host = str::lower(name), full = str::lower(host_name());
    return host == "localhost" || host == full || host == full.substr(0, full.find('.'));
}

std::size_t find_host(const std::string& text, const std::string& host, std::size_t from) {
    const auto is_in_word = [&](std::size_t i) {
        return i < text.size() && std::isalnum(static_cast<unsigned char>(text[i]));
    };
    while (!host.empty() && from < text.size()) {
        const char* found = strcasestr(text.c_str() + from, host.c_str());
        if (!found)
            break;
        const std::size_t at = found - text.c_str();
        if (!is_in_word(at - 1) && !is_in_word(at + host.size()))
            return at;
        from = at + 1;
    }
    return text.npos;
}

TokenizedHost::TokenizedHost(const std::string& name) {
    for (auto begin = name.begin(); begin != name.end();) {
        const bool digits = is_digit(*begin);
        const auto end =
            std::find_if(begin, name.end(), [&](char c) { return is_digit(c) != digits; });
        const std::string run(begin, end);
        begin = end;

        int number = 0;
        if (digits &&
            std::from_chars(run.data(), run.data() + run.size(), number).ec == std::errc())
            tokens.emplace_back(number).leading_zeroes = count_leading_zeroes(run);
        else
            tokens.emplace_back(run);
    }
}

std::string TokenizedHost::get_merged_hosts(const std::vector<std::string>& names) {
    std::vector<std::string> pieces;
    for (const Hosts& alike : get_host_sets_str(Hosts(names.begin(), names.end()))) {
        const std::size_t position = get_token_idx(alike);
        for (const Hosts& group : get_host_sets_int(alike, position))
            pieces.push_back(get_merged_hosts_str(group, position));
    }
    std::ranges::sort(pieces);
    return str::vect_to_str(pieces, ", ");
}

bool TokenizedHost::host_merge_match_str(const TokenizedHost& a, const TokenizedHost& b) {
    return shape_of(a) == shape_of(b);
}

bool TokenizedHost::host_merge_match_int(const TokenizedHost& a, const TokenizedHost& b,
                                         std::size_t position) {
    return numbers_beside(a, position) == numbers_beside(b, position);
}

std::vector<Hosts> TokenizedHost::get_host_sets_str(const Hosts& hosts) {
    return group_by(hosts, shape_of);
}

std::vector<Hosts> TokenizedHost::get_host_sets_int(const Hosts& hosts, std::size_t position) {
    return group_by(hosts,
                    [&](const TokenizedHost& host) { return numbers_beside(host, position); });
}

std::size_t TokenizedHost::get_token_idx(const Hosts& hosts) {
    std::size_t position = 0, most = 0;
    for (std::size_t i = 0; !hosts.empty() && i < hosts.front().tokens.size(); ++i) {
        if (hosts.front().tokens[i].type == Token::TEXT)
            continue;
        const std::vector<int> numbers = numbers_at(hosts, i);
        if (const std::size_t count = std::set(numbers.begin(), numbers.end()).size();
            count > most) {
            most = count;
            position = i;
        }
    }
    return position;
}

std::string TokenizedHost::get_merged_hosts_str(const Hosts& hosts, std::size_t position) {
    if (hosts.empty()) {
        log::ErrorLog(log::WARNING) << "attempted to merge empty host list";
        return {};
    }
    std::string text;
    for (std::size_t i = 0; i < hosts.front().tokens.size(); ++i) {
        const Token& token = hosts.front().tokens[i];
        if (token.type == Token::TEXT) {
            text += token.text;
        } else if (i != position) {
            text += get_zeroes_str(token.leading_zeroes) + std::to_string(token.number);
        } else {
            bool several = false;
            const std::string range =
                get_merged_hosts_ints(numbers_at(hosts, i), several, token.leading_zeroes);
            text += several ? "[" + range + "]" : range;
        }
    }
    return text;
}

std::string TokenizedHost::get_merged_hosts_ints(const std::vector<int>& values, bool& merged,
                                                 int zeroes) {
    return str::get_merged_ints(values, merged, zeroes);
}

int TokenizedHost::count_leading_zeroes(const std::string& digits) {
    return digits.empty() ? 0 : int(std::min(digits.find_first_not_of('0'), digits.size() - 1));
}

std::string TokenizedHost::get_zeroes_str(int count) {
    return std::string(std::max(count, 0), '0');
}

} // namespace gorv
