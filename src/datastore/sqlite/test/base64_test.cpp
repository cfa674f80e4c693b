#include "base64.h"

#include <gtest/gtest.h>

#include <type_traits>

// Other programs call it in the extension.
static_assert(std::is_same_v<decltype(base64_encode),
                             std::string(const unsigned char* bytes, unsigned int length)>);

static std::string encode(const std::string& bytes) {
    return base64_encode(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
}

static std::string decode(const std::string& text) {
    const auto bytes = base64_decode(text);
    return {bytes.begin(), bytes.end()};
}

TEST(Base64, EncodesAndDecodes) {
    const std::pair<std::string, std::string> cases[] = {{"", ""},
                                                         {"a", "YQ=="},
                                                         {"ab", "YWI="},
                                                         {"abc", "YWJj"},
                                                         {{"\0\xff\xfe\0", 4}, "AP/+AA=="}};
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(encode(bytes), text);
        EXPECT_EQ(decode(text), bytes);
    }
}

TEST(Base64, ReadsWhatItCan) {
    const std::pair<std::string, std::string> cases[] = {
        {"YWI", "ab"},  {"YQ", "a"},           {"Y", ""},
        {"YW Jj", "a"}, {"YWJj\nZGVm", "abc"}, {"YWJj\xe9", "abc"}};
    for (const auto& [text, bytes] : cases)
        EXPECT_EQ(decode(text), bytes) << text;
}
