/*
 * Tests the JSON reader and writer, largely by decoding a text, encoding the result and comparing
 * it with the writer's form. The reader is more lenient than the standard about commas, escapes
 * and text after the value, and the cases fix what it makes of them. A failed decode returns an
 * empty value and leaves its position and a snippet in static state, which has to be read before
 * the next decode. Malformed numbers throw instead.
 */
#include "data/files/LQzJson.h"

#include <gtest/gtest.h>

#include <limits>

#include "kernel/containers/Array.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Types.h"
#include "runtime/math/Vectors.h"

using LightQz::LQzJson;
using runtime::Value;

/// Decodes the string and encodes the result.
static std::string Again(std::string_view text) {
    // A failed decode gives an empty value, which is encoded as null, so the first test also asks
    // LastDecodeSuccessful.
    return LQzJson::JsonEncode(LQzJson::JsonDecode(text)).value_or("cannot be encoded");
}

TEST(LQzJson, ReadsJsonAndMore) {
    struct Case {
        const char* text;
        const char* again;
    };
    const Case cases[] = {
        {"[1, 2]", "[1, 2]"},
        {"[1 2]", "[1, 2]"},
        {"[,1,,2,]", "[1, 2]"},
        {" { \"b\" : [ ] ,\t\"a\"\r\n:{}}", R"({"b":[], "a":{}})"},
        {R"({"a":1,"b":0,"a":2})", R"({"a":2, "b":0})"},
        {R"({"a":1"b":2})", R"({"a":1, "b":2})"},
        {"true!", "true"},
        {"falsey", "false"},
        {"nullx", "null"},
        {"[truefalse null]", "[true, false, null]"},
        {"-12.50e1", "-125"},
        {"123456789012345678", "1.23456789012346E+17"},
        {"[-0.000012, -0.0000012]", "[-0.000012, -1.2E-06]"},
        {R"("\" \\ \/ \b\f\n\r\t")", R"("\" \\ / \b\f\n\r\t")"},
        {R"("\u00e9 \uZZ[] \q")", R"("&#x00e9; &#xZZ[]; ")"},
        {"\"\xC3\xA9\x7F\xF0\x9F\x98\x80\"", R"("\u00e9\u007f\ud83d\ude00")"},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(Again(test.text), test.again) << test.text;
        EXPECT_TRUE(LQzJson::LastDecodeSuccessful());
        EXPECT_EQ(LQzJson::GetLastErrorSnippet(), "");
    }
    const Value one = LQzJson::JsonDecode("{\"list\": [1]}");
    // Numbers are decoded as doubles, hence 1.0 and not the integer 1.
    EXPECT_EQ(one.As<LQzJson::Object>().At("list").As<LQzJson::List>().at(0), Value(1.0));
}

TEST(LQzJson, TellsWhereItFailed) {
    struct Case {
        const char* text;
        int32_t index;
        const char* snippet;
    };
    // The snippet runs from five units before the failure to fifteen after it, cut at the ends of
    // the text. With index 6 it starts at unit 1, so the first brace or bracket is missing.
    const Case cases[] = {
        {"", 0, ""},
        {"TRUE", 0, "TRUE"},
        {"[1,", 3, "[1,"},
        {"{\"a\":", 5, "{\"a\":"},
        {"{\"a\": }", 5, "{\"a\": }"},
        {"{\"a\" 1}", 6, "\"a\" 1}"},
        {"{a:1}", 1, "{a:1}"},
        {"\"abc", 4, "\"abc"},
        {"\"abc\\", 5, "\"abc\\"},
        {"\"\\u12", 3, "\"\\u12"},
        {"[[1}", 3, "[[1}"},
        // Positions count UTF-16 units; the last character has two.
        {"[\"\xC3\xA9\xF0\x9F\x98\x80\" x and much more text", 6, "\"\xC3\xA9\xF0\x9F\x98\x80\" x and much more"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.text);
        EXPECT_TRUE(LQzJson::JsonDecode(test.text).IsNone());
        EXPECT_FALSE(LQzJson::LastDecodeSuccessful());
        EXPECT_EQ(LQzJson::GetLastErrorIndex(), test.index);
        EXPECT_EQ(LQzJson::GetLastErrorSnippet(), test.snippet);
    }
    EXPECT_TRUE(LQzJson::JsonDecode(std::nullopt).IsNone());
    EXPECT_EQ(LQzJson::GetLastErrorIndex(), 6) << "no text leaves it as it was";
    EXPECT_EQ(LQzJson::GetLastErrorSnippet(), "");
    // These consist of characters that belong to numbers, so the reader takes them as one number
    // and the conversion throws, without reporting an index.
    for (const char* text : {"1-2", "[1e]", "-", "1.2.3"}) {
        EXPECT_THROW(LQzJson::JsonDecode(text), runtime::ParseError) << text;
    }
}

TEST(LQzJson, DeepTextsFailInsteadOfExhaustingTheStack) {
    const auto nested = [](std::size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    EXPECT_EQ(Again(nested(1000)), nested(1000));
    // One level more than allowed: the failure is at the bracket with index 1000, the 1001st.
    LQzJson::JsonDecode(nested(1001));
    EXPECT_EQ(LQzJson::GetLastErrorIndex(), 1000);
    // A reader that recursed without a limit would run out of stack here.
    LQzJson::JsonDecode(std::string(10'000'000, '['));
    EXPECT_FALSE(LQzJson::LastDecodeSuccessful());
}

TEST(LQzJson, EncodesWhatCallersHold) {
    const auto encode = [](const Value& value) { return LQzJson::JsonEncode(value).value_or("cannot be encoded"); };
    EXPECT_EQ(encode({}), "null");
    // The float is widened to a double first, so its rounding error shows within the 15 digits.
    EXPECT_EQ(encode(0.1f), "0.100000001490116");
    EXPECT_EQ(encode(std::numeric_limits<uint32_t>::max()), "4294967295");
    EXPECT_EQ(encode(1e20), "1E+20");
    EXPECT_EQ(encode(Value::Pack(u'\u00e9')), "\"\\u00e9\"");
    EXPECT_EQ(encode(Value::Pack(LightQz::Array<Value>{1, "x", nullptr})), "[1, \"x\", null]");
    EXPECT_EQ(encode(Value::Pack(std::vector<int16_t>{-1, 2})), "[-1, 2]");

    LQzJson::Texts texts;
    texts.Set("a\"", "1");
    texts.Set("b", std::nullopt);
    EXPECT_EQ(encode(Value::Pack(texts)), R"({"a\"":"1", "b":null})");
    LQzJson::Object object;
    object.Set("a", Value::Pack(LQzJson::List{1, "x", true}));
    EXPECT_EQ(encode(Value::Pack(object)), R"({"a":[1, "x", true]})");
    object.Set("b", Value::Pack(runtime::Vec3{}));
    // One value without a JSON form makes the whole result empty, even deep inside an object or a
    // list, so callers get no partial text.
    EXPECT_EQ(LQzJson::JsonEncode(Value::Pack(object)), std::nullopt);
    EXPECT_EQ(LQzJson::JsonEncode(Value::Pack(std::vector<runtime::Vec3>(1))), std::nullopt);
}
