/*
 * Tests text helpers that split, cut, mark and convert. Positions count 16-bit characters,
 * although the texts are stored as bytes. The converters differ in how they fail: `String2Int`
 * answers 0, while `String2UInt` and `String2Float` throw.
 */
#include "kernel/data/StringProxy.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "kernel/core/EngineErrors.h"

namespace LightQz {
namespace {

using testing::ElementsAre;

TEST(StringProxy, CountsIn16BitCharacters) {
    // The second number is an end, not a length: a length of 2 would give two characters.
    EXPECT_EQ(StringProxy::Substring("我也行", 1, 2), "也");
    EXPECT_EQ(StringProxy::GetAt("我也", 1), u'也');
    EXPECT_THROW(StringProxy::GetAt("我也", 2), OutOfRanceError);
    EXPECT_THROW(StringProxy::GetAt("我也", -1), runtime::IndexError);
    EXPECT_THROW(StringProxy::Substring("abc", 2, 1), runtime::IndexError);
    // The distance between these ends does not fit `int32_t`, so a check that subtracts them would
    // overflow.
    EXPECT_THROW(StringProxy::Substring("abc", -2147483647, 2147483647), runtime::IndexError);
    EXPECT_THROW(StringProxy::Substring("abc", 1, 4), runtime::IndexError);
}

TEST(StringProxy, MarksPaths) {
    for (const std::string path : {"res/hero.model", "res/hero", "a.b/c", ""}) {
        EXPECT_EQ(StringProxy::RemoveCloneSign(StringProxy::AppendCloneSign(path)), path);
    }
    EXPECT_EQ(StringProxy::AppendCloneSign("res/hero.model"), "res/hero_cloned_asset_.model");
    EXPECT_EQ(StringProxy::RemoveExt("hero.model", "_x"), "hero.model");
    // Everything from the mark up to the extension goes, so `_more` is lost too. In the next line
    // the dot stands before the mark, which leaves no such range to cut.
    EXPECT_EQ(StringProxy::RemoveExt("hero_x_more.model", "_x"), "hero.model");
    EXPECT_THROW(StringProxy::RemoveExt("a.b_x", "_x"), runtime::IndexError);
    EXPECT_EQ(StringProxy::ReplaceOne("a.b.c", ".", "_"), "a_b.c");
    EXPECT_EQ(StringProxy::ReplaceOne("abc", ".", "_"), "abc");
    EXPECT_TRUE(StringProxy::StartsWith("", ""));
    EXPECT_FALSE(StringProxy::StartsWith({}, ""));
}

TEST(StringProxy, Splits) {
    EXPECT_THAT(StringProxy::Split("a,,b", ','), ElementsAre("a", "", "b"));
    EXPECT_THAT(StringProxy::Split("a,b;c", ",;"), ElementsAre("a", "b", "c"));
    const struct {
        bool removeEmpty;
        // At most this many pieces; the last one takes the rest unsplit, separators included.
        int32_t count;
        std::vector<std::string> pieces;
    } cases[] = {
        {true, 99, {"a", "b", "c"}},          {true, 2, {"a", "b c"}},      {true, 0, {}},
        {false, 99, {"", "a", "", "b", "c"}}, {false, 2, {"", "a，，b c"}}, {false, 1, {" a，，b c"}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(StringProxy::SplitExt(" a，，b c", " ，", c.removeEmpty, c.count), c.pieces)
            << c.removeEmpty << " " << c.count;
    }
    EXPECT_THAT(StringProxy::SplitExt("", " ", true, 9), ElementsAre());
    EXPECT_THAT(StringProxy::SplitExt("a b ", " ", true, 9), ElementsAre("a", "b"));
}

TEST(StringProxy, ReadsAndWritesNumbers) {
    // Only the upper-case word counts as 1; spaces are trimmed, and text that is no number or
    // overflows gives 0.
    const std::pair<const char*, int32_t> integers[] = {{"TRUE", 1}, {"true", 0}, {" 42 ", 42},      {"42a", 0},
                                                        {"-7", -7},  {"", 0},     {"99999999999", 0}};
    for (const auto& [text, number] : integers) {
        EXPECT_EQ(StringProxy::String2Int(text), number) << text;
    }
    EXPECT_EQ(StringProxy::String2UInt("4294967295"), 4294967295u);
    EXPECT_EQ(StringProxy::String2UInt("TRUE"), 1u);
    EXPECT_EQ(StringProxy::String2Float("1.5"), 1.5f);
    for (const char* text : {"", "x", "-1", "4294967296"}) {
        EXPECT_THROW(StringProxy::String2UInt(text), runtime::ParseError) << text;
    }
    EXPECT_THROW(StringProxy::String2Float("1,5"), runtime::ParseError);

    EXPECT_EQ(StringProxy::ToFixed(1.5f, 2), "1.50");
    // 0.125 is exact in binary, so this is a true tie and goes up. 0 and 10 digits fall back to
    // the plain text.
    EXPECT_EQ(StringProxy::ToFixed(0.125f, 2), "0.13");
    EXPECT_EQ(StringProxy::ToFixed(1.5f, 0), "1.5");
    EXPECT_EQ(StringProxy::ToFixed(1.5f, 10), "1.5");
    EXPECT_EQ(StringProxy::ToXString(255, 4), "00FF");
    // -1 is written as its 32-bit pattern.
    EXPECT_EQ(StringProxy::ToXString(-1, 0), "FFFFFFFF");
}

}  // namespace
}  // namespace LightQz
