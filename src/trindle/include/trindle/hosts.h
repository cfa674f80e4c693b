// Host lists as people write them: node1, node2 and node3 are node[1-3].
#pragma once

#include <string>
#include <vector>

namespace gorv {

// One host name, cut into runs of digits and runs of other characters.
class TokenizedHost {
public:
    struct Token {
        enum Type { NUMBER, TEXT };
        Type type = NUMBER;
        int number = 0;
        std::string text;
        int leading_zeroes = 0; // zeroes before the number: 2 for 007, 1 for 00

        auto operator<=>(const Token&) const = default;
    };

    // A run of digits that no int holds is a text token.
    explicit TokenizedHost(const std::string& name);

    std::vector<Token> tokens;

    // Merges names that differ in one number. Every name is in the result with its
    // leading zeroes; the pieces are sorted.
    static std::string get_merged_hosts(const std::vector<std::string>& names);
};

} // namespace gorv
