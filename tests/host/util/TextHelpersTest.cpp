/*
 * Pins down the exact results of small text and number helpers, mostly at the edges of rounding,
 * character width and encoding. The tests share no fixture; the longer ones walk through tables of
 * inputs and expected texts.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "host/util/CommonUtil.h"
#include "host/util/GameStringProxy.h"
#include "host/util/GameStringUtils.h"
#include "host/util/Secrets.h"
#include "host/util/StartConfig.h"

namespace ZUroz {
namespace {

// Values from 10000 are divided by 10000, so 123456 becomes 12.3456 and is shown with one decimal.
// Halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4. Rounding does not change the unit,
// hence 10000万 for 99999999. Clearing `isDigitW` drops the decimals of 万 but not those of 亿.
TEST(CommonUtil, ShowsLargeCountsInUnits) {
    const struct {
        double value;
        int32_t digits;
        bool isDigitW;
        const char* text;
    } cases[] = {{9999, 1, true, "9999"},     {-12.9, 1, true, "-12"},        {10000, 2, true, "1万"},
                 {123456, 1, true, "12.3万"}, {123456, 1, false, "12万"},     {25000, 0, true, "2万"},
                 {35000, 0, true, "4万"},     {99999999, 1, true, "10000万"}, {250000000, 2, false, "2.5亿"},
                 {std::nan(""), 1, true, ""}};
    for (const auto& [value, digits, isDigitW, text] : cases) {
        EXPECT_EQ(CommonUtil::GetRuleDecimalVal(value, digits, isDigitW), text) << value;
    }
    EXPECT_EQ(CommonUtil::MathRound(-2.5, 0), -2);
    // Scaled by 100 this is -37.5, which goes to the even -38; rounding halves upwards would give
    // -0.37.
    EXPECT_EQ(CommonUtil::MathRound(-0.375, 2), -0.38);
}

TEST(CommonUtil, DescribesTheGraphicsDevice) {
    EXPECT_EQ(CommonUtil::GetOpenGLVer(), "30000");
    EXPECT_EQ(CommonUtil::GetSupportFormat().size(), 4u);
}

TEST(GameStringProxy, FormatsTruncatesAndSplits) {
    EXPECT_EQ(GameStringProxy::NumToString(1.25, 0), "1");
    // Only zeros after the decimal point may be trimmed, so 100 keeps both of its zeros.
    EXPECT_EQ(GameStringProxy::NumToString(100, 0), "100");
    EXPECT_EQ(GameStringProxy::NumToString(100.001, 2), "100");
    EXPECT_EQ(GameStringProxy::NumToString(1.498, 7), "1.5");
    EXPECT_EQ(GameStringProxy::NumToString2(1.5, -1), "1.50");

    EXPECT_EQ(GameStringProxy::NumDigit(-1.239, 2), -1.23);
    // In binary, 0.29 * 100 is slightly below 29, so plain multiplying and truncating would give
    // 0.28.
    EXPECT_EQ(GameStringProxy::NumDigit(0.29, 2), 0.29);
    // This value does not fit a 64-bit integer, so it must not be truncated by way of one.
    EXPECT_EQ(GameStringProxy::NumDigit(1.5e20, 0), 1.5e20);
    EXPECT_EQ(GameStringProxy::NumDigit(1.5e-9, 2), 0);

    // Each character of the second argument separates, including the full-width comma with its
    // three UTF-8 bytes, and empty parts are dropped.
    EXPECT_THAT(GameStringProxy::Split(",a,，b", ",，"), testing::ElementsAre("a", "b"));
}

TEST(GameStringUtils, CountsNameLengthsIn16BitUnits) {
    // An ASCII character counts 1 and any other unit here counts 3, so "aé" is 1 + 3. The emoji
    // needs two 16-bit units and counts 6.
    EXPECT_EQ(GameStringUtils::GetNameLength("aé"), 4);
    EXPECT_EQ(GameStringUtils::GetNameLength("中文"), 6);
    EXPECT_EQ(GameStringUtils::GetNameLength("\U0001F600"), 6);
}

TEST(StartConfig, ComparesServerVersionsWithoutBlanks) {
    EXPECT_TRUE(StartConfig::CompareServerVersion("1.2", " 1.\t2\n"));
    EXPECT_FALSE(StartConfig::CompareServerVersion("1.2", "1.3"));
    // Space, tab and newline are ignored, but a carriage return is not.
    EXPECT_FALSE(StartConfig::CompareServerVersion("1.2", "1.2\r"));
}

TEST(Secrets, OnlyTheValuesAreHidden) {
    // Quoted values keep their quotes, whereas numbers, objects and arrays are replaced whole, and
    // a bracket inside a string does not end an array. Text that is cut off is hidden to its end.
    // Names match by their words, so "userPass" is hidden while "passage" and "compass" are not,
    // and a name without a value after it changes nothing.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"id":1,"login_token" : "a\"b\\","n":2})", R"({"id":1,"login_token" : "***","n":2})"},
        {R"({"purchase_data":{"a":["}",1],"store_data":2},"n":2})", R"({"purchase_data":***,"n":2})"},
        {R"({"store_data":12345})", R"({"store_data":***})"},
        {R"({"d":"{\"login_token\":\"a\\\"b\",\"n\":2}"})", R"({"d":"{\"login_token\":\"***\",\"n\":2}"})"},
        {R"({"login_token":"cut sho)", R"({"login_token":"***)"},
        {"a=1&login_token=x%3D&store_data=y", "a=1&login_token=***&store_data=***"},
        {"d=%7B%22login_token%22%3A%22x%22%7D&n=2", "d=%7B%22login_token%22%3A***&n=2"},
        {R"({"accessToken":"x","PWD":1,"n":2,"session":{"id":3}})",
         R"({"accessToken":"***","PWD":***,"n":2,"session":***})"},
        {"http://host/login?user=me&password=x&session_id=y", "http://host/login?user=me&password=***&session_id=***"},
        {"d=%7B%22ticketNo%22%3A1%7D&user%5Bpasswd%5D=x", "d=%7B%22ticketNo%22%3A***&user%5Bpasswd%5D=***"},
        {"http://host/login?pass=x&userPass=x&pw=x&auth_code=x&user%5Bpass%5D=x",
         "http://host/login?pass=***&userPass=***&pw=***&auth_code=***&user%5Bpass%5D=***"},
        {R"({"auth":{"id":3},"passage":1,"author":"me","compass":2})",
         R"({"auth":***,"passage":1,"author":"me","compass":2})"},
        {"The session has ended, secrets=x", "The session has ended, secrets=***"},
        {R"(no login_token in ["store_data",1])", R"(no login_token in ["store_data",1])"},
    };
    for (const auto& [text, expected] : cases) {
        EXPECT_EQ(HideSecrets(text), expected);
    }
}

}  // namespace
}  // namespace ZUroz
