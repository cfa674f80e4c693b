#include "trindle/hosts.h"

#include "trindle/numbers.h"
#include "trindle/strings.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <set>

namespace gorv {

namespace {

using Tokens = std::vector<TokenizedHost::Token>;

bool is_digit(char c) {
    return c >= '0' && c <= '9';
}

// The position at which most values occur, or the first of several.
std::size_t get_token_idx(const std::vector<Tokens>& hosts) {
    std::size_t position = 0, most = 0;
    for (std::size_t i = 0; i < hosts.front().size(); ++i) {
        std::set<int> values;
        for (const Tokens& host : hosts)
            values.insert(host[i].number);
        if (values.size() > most) {
            most = values.size();
            position = i;
        }
    }
    return position;
}

// Writes hosts that differ at most in the number at the position.
std::string get_merged_hosts_str(const std::vector<Tokens>& hosts, std::size_t position) {
    std::string text;
    for (std::size_t i = 0; i < hosts.front().size(); ++i) {
        const TokenizedHost::Token& token = hosts.front()[i];
        if (token.type == TokenizedHost::Token::TEXT) {
            text += token.text;
            continue;
        }
        std::vector<int> numbers = {token.number};
        if (i == position)
            for (const Tokens& host : hosts)
                numbers.push_back(host[i].number);
        bool several = false;
        const std::string range = str::get_merged_ints(numbers, several, token.leading_zeroes);
        text += several ? "[" + range + "]" : range;
    }
    return text;
}

} // namespace

TokenizedHost::TokenizedHost(const std::string& name) {
    for (auto begin = name.begin(); begin != name.end();) {
        const bool digits = is_digit(*begin);
        const auto end =
            std::find_if(begin, name.end(), [&](char c) { return is_digit(c) != digits; });
        const std::string run(begin, end);
        begin = end;

        Token token;
        if (digits &&
            std::from_chars(run.data(), run.data() + run.size(), token.number).ec == std::errc()) {
            // The last digit is the number itself, even if it is a zero.
            token.leading_zeroes = std::min(run.find_first_not_of('0'), run.size() - 1);
        } else {
            token.type = Token::TEXT;
            token.text = run;
        }
        tokens.push_back(token);
    }
}

std::string TokenizedHost::get_merged_hosts(const std::vector<std::string>& names) {
    std::map<Tokens, std::vector<Tokens>> shapes; // names that differ only in numbers
    for (const std::string& name : names) {
        const Tokens host = TokenizedHost(name).tokens;
        Tokens shape = host;
        for (Token& token : shape)
            token.number = token.leading_zeroes = 0;
        shapes[shape].push_back(host);
    }

    std::vector<std::string> pieces;
    for (const auto& [shape, hosts] : shapes) {
        const std::size_t position = get_token_idx(hosts);
        std::map<Tokens, std::vector<Tokens>> groups; // names that differ in that number
        for (const Tokens& host : hosts) {
            Tokens rest = host;
            if (!rest.empty())
                rest[position].number = 0;
            groups[rest].push_back(host);
        }
        for (const auto& [rest, group] : groups)
            pieces.push_back(get_merged_hosts_str(group, position));
    }
    std::ranges::sort(pieces);
    return str::vect_to_str(pieces, ", ");
}

} // namespace gorv
