/*
 * Tests a text form in which items are separated by semicolons and read back in the order of
 * writing. Items carry no type, so the reader must ask for the same kinds in the same order.
 */
#include "data/stream/ElementRuvoText.h"

#include <gtest/gtest.h>

#include <limits>

#include "kernel/core/EngineErrors.h"
#include "runtime/core/Errors.h"

using LightQz::ElementRuvoText;

namespace {

ElementRuvoText From(std::string_view text) {
    ElementRuvoText items;
    items.SetText(text);
    return items;
}

}  // namespace

TEST(ElementRuvoText, WritesItemsAndReadsThemBack) {
    ElementRuvoText text;
    text.WriteInt(5);
    text.WriteFloat(0.5f);
    text.WriteBool(true);
    text.WriteString("ab");
    // A list is written as its count followed by the single numbers, so one vector takes four
    // items: 1;1;2;3.
    text.WriteVectorVec3({{1, 2, 3}});
    EXPECT_EQ(text.Text(), "5;0.5;True;ab;1;1;2;3");

    ElementRuvoText back = From(text.Text());
    EXPECT_EQ(back.GetRest(), 8);
    EXPECT_EQ(back.ReadInt(), 5);
    EXPECT_EQ(back.ReadFloat(), 0.5f);
    EXPECT_TRUE(back.ReadBool());
    EXPECT_EQ(back.ReadString(), "ab");
    EXPECT_EQ(back.ReadVectorVec3(), (std::vector<runtime::Vec3>{{1, 2, 3}}));
    EXPECT_FALSE(back.ReadAvailable());
    EXPECT_THROW(back.ReadString(), runtime::IndexError);
}

TEST(ElementRuvoText, ReadsEveryFloatThatItWrites) {
    using Limits = std::numeric_limits<float>;
    for (const float value : {0.1f, -1e20f, 1e-20f, Limits::infinity(), -Limits::infinity()}) {
        ElementRuvoText text;
        text.WriteFloat(value);
        EXPECT_EQ(text.ReadFloat(), value);
    }
    // For these values it is enough that reading doesn't throw. NaN could not be compared anyway,
    // as it is unequal to itself.
    for (const float value : {Limits::max(), Limits::lowest(), Limits::quiet_NaN()}) {
        ElementRuvoText text;
        text.WriteFloat(value);
        EXPECT_NO_THROW(text.ReadFloat()) << text.Text();
    }
}

TEST(ElementRuvoText, EmptyItemsCount) {
    // The separator at the end starts a fourth, empty item.
    ElementRuvoText text = From("a;;b;");
    EXPECT_EQ(text.GetRest(), 4);
    EXPECT_EQ(text.Text(), "a;;b;");
    // SetText appends to what is there, but an empty text clears everything, including the items
    // not yet read.
    text.SetText("c");
    EXPECT_EQ(text.Text(), "a;;b;;c");
    text.ReadString();
    text.SetText("");
    EXPECT_EQ(text.Text(), "");
    EXPECT_FALSE(text.ReadAvailable());
}

TEST(ElementRuvoText, ItemsOfAnotherKindFail) {
    ElementRuvoText text = From("abc;-1;yes;70000;-1;3;1");
    EXPECT_THROW(text.ReadInt(), runtime::ParseError);
    EXPECT_THROW(text.ReadUInt(), runtime::ParseError);  // the previous item has been consumed
    EXPECT_THROW(text.ReadBool(), runtime::ParseError);
    // 70000 doesn't fit into 16 bits and is cut down: 70000 - 65536 = 4464.
    EXPECT_EQ(text.ReadShort(), 4464);
    // A count of -1 gives an empty list. The next list claims 3 entries but has one, so it runs
    // out of items.
    EXPECT_TRUE(text.ReadVectorInt().empty());
    EXPECT_THROW(text.ReadVectorInt(), runtime::IndexError);
    EXPECT_TRUE(From("tRUE").ReadBool());
    EXPECT_THROW(text.WriteVectorInt(std::vector<int32_t>(40000)), LightQz::OutOfRanceError);
}
