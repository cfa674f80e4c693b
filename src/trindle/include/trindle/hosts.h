// Host names, and lists of them as people write them: node1, node2 and node3 are node[1-3].
#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace gorv {

// This machine's, as the command hostname prints it. Empty when it can't be told.
std::string host_name();

// Whether the name is "localhost" or this machine's, with or without its domain, in any letter
// case.
bool is_this_host(const std::string& name);

// Where a text names a host, from a position on: its name stands there as a word, without a letter
// or digit beside it. Letter case doesn't count. npos where it doesn't, and for an empty name.
std::size_t find_host(const std::string& text, const std::string& host, std::size_t from = 0);

// One host name, cut into runs of digits and runs of other characters.
class TokenizedHost {
public:
    struct Token {
        enum Type : int { NUMBER, TEXT };

        Token() = default;
        explicit Token(int value) : number(value) {}
        explicit Token(const std::string& run) : type(TEXT), text(run) {}

        Type type = NUMBER;
        int number = 0;
        std::string text;
        int leading_zeroes = 0;

        auto operator<=>(const Token&) const = default;
    };
    using Hosts = std::vector<TokenizedHost>;

    // A run of digits that no int holds is a text token.
    explicit TokenizedHost(const std::string& name);

    std::vector<Token> tokens;

    // Merges names that differ in one number. Every name is in the result with its
    // leading zeroes; the pieces are sorted.
    static std::string get_merged_hosts(const std::vector<std::string>& names);

    // Its steps follow. A position counts tokens; one behind the last stands for none.

    // Whether the two have the same shape: they differ at most in their numbers.
    static bool host_merge_match_str(const TokenizedHost& a, const TokenizedHost& b);
    // Whether all their numbers agree but the one at the position, and all leading zeroes.
    // What their texts say isn't compared.
    static bool host_merge_match_int(const TokenizedHost& a, const TokenizedHost& b,
                                     std::size_t position);
    // The groups of hosts that match so. Groups and their members keep the given order.
    static std::vector<Hosts> get_host_sets_str(const Hosts& hosts);
    static std::vector<Hosts> get_host_sets_int(const Hosts& hosts, std::size_t position);

    // Of hosts of one shape: the first position with the most different numbers; 0 without any.
    static std::size_t get_token_idx(const Hosts& hosts);
    // Writes hosts that differ at most in the number at the position. Warns when there are none.
    static std::string get_merged_hosts_str(const Hosts& hosts, std::size_t position);
    // As str::get_merged_ints.
    static std::string get_merged_hosts_ints(const std::vector<int>& values, bool& merged,
                                             int zeroes);

    // The last digit is the number itself: 2 for "007", 1 for "00".
    static int count_leading_zeroes(const std::string& digits);
    static std::string get_zeroes_str(int count);
};

} // namespace gorv
