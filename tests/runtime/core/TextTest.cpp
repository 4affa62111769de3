/*
 * Checks the text functions, which take UTF-8 strings but count, index and cut in UTF-16 units.
 * Positions outside the text raise IndexError, and malformed bytes read as U+FFFD instead of
 * failing. Splitting, replacing, trimming and changing case are checked on text beyond ASCII as
 * well.
 */
#include "runtime/core/Text.h"

#include <gtest/gtest.h>

#include "runtime/core/Errors.h"

namespace runtime::text {
namespace {

using Parts = std::vector<std::string>;

TEST(TextTest, CountsIn16BitUnits) {
    const std::string text = "a我😀b";
    EXPECT_EQ(Length(text), 5);
    EXPECT_EQ(At(text, 1), u'我');
    // U+1F600 takes two units: 0x1F600 less 0x10000 is 0xF600, whose upper ten bits give 0xD83D
    // and lower ten 0xDE00.
    EXPECT_EQ(At(text, 2), 0xD83D);
    EXPECT_EQ(At(text, 3), 0xDE00);
    EXPECT_EQ(Cut(text, 1, 3), "我😀");
    EXPECT_EQ(Cut(text, 3, 2), "\uFFFDb");  // half a pair
    EXPECT_EQ(Cut(text, 5, 0), "");
    EXPECT_EQ(IndexOf(text, "b"), 4);
    EXPECT_EQ(IndexOf("abab", "ab", 1), 2);
    // A start equal to the length is allowed and finds nothing. Only a start beyond it throws, as
    // 6 does below.
    EXPECT_EQ(IndexOf("ab", "a", 2), -1);
    EXPECT_EQ(LastIndexOf("我b我", "我"), 2);
    EXPECT_EQ(ToUtf8(ToUtf16(text)), text);
    EXPECT_THROW(At(text, 5), IndexError);
    EXPECT_THROW(At(text, -1), IndexError);
    EXPECT_THROW(Cut(text, 4, 2), IndexError);
    EXPECT_THROW(Cut(text, 1, -1), IndexError);
    // Start plus count would overflow 32 bits here, so the range check must not depend on that
    // sum.
    EXPECT_THROW(Cut(text, 1, INT32_MAX), IndexError);
    EXPECT_THROW(IndexOf(text, "a", 6), IndexError);
    EXPECT_THROW(IndexOf(text, "a", -1), IndexError);
}

TEST(TextTest, BrokenBytesReadAsReplacements) {
    // Every malformed byte counts as one unit of its own. The last case is one replacement
    // followed by the intact z.
    const std::pair<std::string, int32_t> broken[] = {{"\x80", 1},         {"\xC0\x80", 2},         {"\xE6\x88", 2},
                                                      {"\xED\xA0\x80", 3}, {"\xF4\x90\x80\x80", 4}, {"\xFFz", 2}};
    for (const auto& [text, length] : broken) {
        EXPECT_EQ(Length(text), length);
        EXPECT_EQ(At(text, 0), 0xFFFD);
    }
}

TEST(TextTest, SplitsReplacesAndTrims) {
    // Each character of the second argument separates on its own, and two in a row leave an empty
    // part between them.
    EXPECT_EQ(Split("a,b;;c", ",;"), (Parts{"a", "b", "", "c"}));
    EXPECT_EQ(Split("", ","), (Parts{""}));
    EXPECT_EQ(Split("一，二", "，"), (Parts{"一", "二"}));
    EXPECT_EQ(Replace("aaa", "aa", "b"), "ba");
    // Inserted text is not searched again, or this would never end.
    EXPECT_EQ(Replace("a.b.", ".", ".."), "a..b..");
    EXPECT_THROW(Replace("a", "", "b"), ArgumentError);
    EXPECT_EQ(Trim(" \t a b\r\n"), "a b");
    EXPECT_EQ(Trim("  "), "");
}

TEST(TextTest, CaseIsTheSameEverywhere) {
    EXPECT_EQ(ToUpper("aÿé我i"), "AŸÉ我I");
    EXPECT_EQ(ToLower("ÄБI"), "äбi");
    EXPECT_TRUE(EqualNoCase("Éa", "éA"));
    EXPECT_FALSE(EqualNoCase("ab", "abc"));
}

}  // namespace
}  // namespace runtime::text
