#include "KESTA_2/memory/pointers.h"

#include <gtest/gtest.h>

using namespace KESTA_2_18;
using generic::abilities::create_dynamic;
using memory::pointers::rc_pointer;
using memory::pointers::shared_pointer;

namespace {

int alive = 0;

struct life {
    life() { ++alive; }
    life(const life&) : life() {}
    life& operator=(const life&) = default;
    ~life() { --alive; }
};

struct node : generic::abilities::clone_ability,
              generic::abilities::reference_count_pointer_ability<node> {
    auto count() const { return get_ref_count(); }

    life counted;
    rc_pointer<node> child;
};

} // namespace

TEST(Pointers, TheLastOneDeletesASharedObject) {
    rc_pointer<node> first = create_dynamic<node>();
    {
        rc_pointer<node> second = first;
        rc_pointer<node> third = second.get();
        EXPECT_EQ(first->count(), 3u);
        third = third;
        third = first.get();
        EXPECT_EQ(first->count(), 3u);
    }
    EXPECT_EQ(first->count(), 1u);
    EXPECT_EQ(alive, 1);
    first = types::nil;
    EXPECT_EQ(alive, 0);
    EXPECT_EQ(first, nullptr);
}

TEST(Pointers, AnObjectMayBeReplacedByItsOwnChild) {
    rc_pointer<node> head = create_dynamic<node>();
    head->child = create_dynamic<node>();
    head = head->child;
    EXPECT_EQ(alive, 1);
    EXPECT_EQ(head->count(), 1u);
    EXPECT_EQ(head->child, nullptr);
}

TEST(Pointers, OnlyObjectsMadeForSharingAreDeleted) {
    node local;
    { rc_pointer<node> pointer = &local; }
    EXPECT_EQ(alive, 1);
    EXPECT_EQ(local.count(), 0u);
}

TEST(Pointers, CopiesStartWithACountOfTheirOwn) {
    rc_pointer<node> shared = create_dynamic<node>();
    node copy(*shared);
    EXPECT_FALSE(copy.is_created_dynamic());
    EXPECT_EQ(copy.count(), 0u);
    copy = *shared;
    EXPECT_FALSE(copy.is_created_dynamic());
    EXPECT_EQ(copy.count(), 0u);
}

TEST(Pointers, AnEmptySharedPointerThrowsWhenItIsUsed) {
    shared_pointer<node> empty;
    try {
        empty->count();
        FAIL();
    } catch (const char* message) {
        EXPECT_STREQ(message, "unreferanced object");
    }
    EXPECT_THROW(*empty, const char*);
}
