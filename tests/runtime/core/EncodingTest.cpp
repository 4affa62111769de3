/*
 * Converts between UTF-8 and named encodings, with a substitute for whatever cannot be converted.
 */
#include "runtime/core/Encoding.h"

#include <gtest/gtest.h>

#include "runtime/core/Errors.h"

namespace runtime::text {

TEST(Encoding, ConvertsAndReplacesWhatHasNoCounterpart) {
    EXPECT_EQ(Encode("a中", "gbk"), "a\xD6\xD0");
    EXPECT_EQ(Encode("é中!", "iso-8859-1"), "\xE9?!");
    // The last byte begins a pair that never ends, so it becomes the replacement character.
    EXPECT_EQ(Decode("a\xD6\xD0\xD6", "GBK"), "a中\uFFFD");
    // Each byte turns into two, so the output outgrows its input.
    EXPECT_EQ(Decode(std::string(10000, '\xE9'), "iso-8859-1").size(), 20000u);
    EXPECT_THROW(Encode("a", "no such encoding"), ArgumentError);
}

}  // namespace runtime::text
