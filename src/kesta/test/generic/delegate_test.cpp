#include "KESTA_2/functor/delegate.h"

#include <gtest/gtest.h>

#include <string>

#include "KESTA_2/debug/assert_hook.h"

using namespace KESTA_2_18;

namespace {

using hears_text = void(const std::string&);

struct listener {
    void hear(const std::string& text) { heard += text; }
    void ignore(const std::string&) {}
    void on_assert(const char* assertion, const char* file, unsigned int& line) {
        heard = std::string(assertion) + "|" + file + "|" + std::to_string(line);
        line = 0;
    }

    std::string heard;
};

using hearing = functor::member_function_t<listener, hears_text>;
using asserting =
    functor::member_function_t<listener, void(const char*, const char*, unsigned int&)>;

class AssertHook : public testing::Test {
protected:
    ~AssertHook() override { debug::set_assert_hook(types::nil); }

    // Fails the assertion "a < b" with a context.
    template <class... Values>
    std::string report(const std::string& assertion, const char* format, Values... values) {
        debug::_private::_______________CONTEXT__ASSERT________________(assertion.c_str(), "f.cpp",
                                                                        7, "f", format, values...);
        return receiver.heard;
    }

    listener receiver;
};

} // namespace

TEST(Delegate, CallsWhatItHolds) {
    listener first, second;
    functor::delegate_t<hears_text> delegate;
    delegate.invoke("nobody");

    delegate = hearing(&first, &listener::hear);
    delegate.invoke("a");
    functor::delegate_t<hears_text> copy = delegate;
    delegate = hearing(&second, &listener::hear);
    delegate = *&delegate;
    delegate.invoke("b");
    copy.invoke("c");
    EXPECT_EQ(first.heard, "ac");
    EXPECT_EQ(second.heard, "b");
}

TEST(Delegate, CallsAreEqualWhenTheirTargetsAre) {
    listener first, second;
    const hearing call(&first, &listener::hear);
    EXPECT_TRUE(call.do_equal(hearing(&first, &listener::hear)));
    EXPECT_FALSE(call.do_equal(hearing(&second, &listener::hear)));
    EXPECT_FALSE(call.do_equal(hearing(&first, &listener::ignore)));
}

TEST_F(AssertHook, ReceivesFailedAssertions) {
    using debug::_private::____________________ASSERT____________________;
    ____________________ASSERT____________________("a < b", "f.cpp", 7, "f");
    EXPECT_FALSE(debug::is_assert_hook_set());

    debug::set_assert_hook(asserting(&receiver, &listener::on_assert));
    ____________________ASSERT____________________("a < b", "f.cpp", 7, "f");
    EXPECT_EQ(receiver.heard, "a < b|f.cpp|7");
    EXPECT_TRUE(debug::is_assert_hook_set());

    debug::set_assert_hook(debug::assert_hook());
    EXPECT_FALSE(debug::is_assert_hook_set());
}

TEST_F(AssertHook, ReceivesTheContextAsFarAsItFits) {
    debug::set_assert_hook(asserting(&receiver, &listener::on_assert));
    const char* none = nullptr;
    EXPECT_EQ(report("a < b", "%d", 42), "a < b : 42|f.cpp|7");
    EXPECT_EQ(report("a < b", none), "a < b : |f.cpp|7");
    EXPECT_EQ(report(std::string(300, 'x'), "%d", 42), std::string(255, 'x') + "|f.cpp|7");
    EXPECT_EQ(report(std::string(250, 'x'), "%d", 123456), std::string(250, 'x') + " : 12|f.cpp|7");
}
