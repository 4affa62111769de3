#include "app/net/MessageDecoder.h"

#include "app/net/ValuePools.h"
#include "tests/support/Allocations.h"
#include "tests/support/GameServerFixture.h"

namespace {

using namespace ZUroz;
using namespace ZUroz::PoolType;
using testing::ElementsAre;
using wire::Hex;

/// Message 500 has the fields, message 9 is one int, and message 8 holds another message.
PoolFirstTypeCC SchemaWith(std::vector<PoolFirstTypeCCAttrEx> fields) {
    return PoolFirstTypeCC({{500, {{"replaced", FLOAT}}}, {9, {{"", INT}}}, {8, {{"", BEAN}}}, {500, fields}});
}

bool DecodeInto(ValuePools& pools, const PoolFirstTypeCC& schema, wire::Bytes body, int32_t limit = 20000) {
    RuvoStreamQuick stream(std::move(body), false, true);
    return MessageDecoder(&schema, stream, pools, limit).Decode(500);
}

TEST(MessageDecoderTest, EachKindOfValueGoesToItsPool) {
    const auto schema = SchemaWith({{"", INT}, {"", STRING}, {"", LONG}, {"", CHAR}, {"", FLOAT}, {"", DOUBLE}});
    CCSocketPoolData pools;
    DecodeInto(pools, schema, Hex("14 04 68 69 0A 3F C0 00 00 01"));
    RuvoStreamQuick ignored(Hex("14"), false, true);
    MessageDecoder(nullptr, ignored, pools, 1).Decode(-7);
    const MessageColumns columns = pools.Columns();
    EXPECT_THAT(columns.ints, ElementsAre(500, 10, -7));
    EXPECT_THAT(columns.strings, ElementsAre("hi"));
    EXPECT_THAT(columns.floats, ElementsAre(1.5f));
    EXPECT_THAT(columns.uints, ElementsAre(0, 5, UINT32_MAX, UINT32_MAX));
    EXPECT_THAT(columns.poolTypeDataLength, ElementsAre(2, 1, 1, 4, 1, 0, 0, 0));
}

TEST(MessageDecoderTest, StructureIsPooledInWireOrder) {
    const std::tuple<PoolFirstTypeCCAttrEx, const char*, std::vector<int32_t>> cases[] = {
        {{"", BOOL}, "FF", {255}},
        {{"", SHORT}, "FF FE", {-2}},
        {{"", 77}, "00 09 02", {9, 1}},
        {{"", BEAN}, "FF FF", {-1}},
        {{"", BEAN}, "00 07", {7}},
        {{"", ARRAY, 0, SHORT}, "04 00 01 00 02", {2, 1, 2}},
        {{"", ARRAY, 0, INT}, "01", {-1}},
        {{"", ARRAY, 0, LIST}, "04", {2}},
        {{"", ARRAY, 0, BEAN}, "04 FF FF 00 09 02", {2, -1, 9, 1}},
        {{"", LIST, 0, INT}, "FF FF", {-1}},
        {{"", LIST, 0, INT}, "FF E8 00", {-24, 0}},
        {{"", LIST, 0, INT}, "00 00 04 00 FF FA 02 04", {0, 2, 0, -6, 1, 2}},
        {{"", LIST, 0, INT}, "00 00 01 01 FF FA", {0, -1, 1, -6}},
        {{"", LIST, 0, BEAN}, "FF E8 04 01 00 09 02 04", {-24, 2, 1, 9, 1, 2}},
        {{"", LIST, 0, BEAN}, "FF E8 04 00 00 07 00 09 04", {-24, 2, 0, 7, 9, 2}},
        {{"", MAP, INT, INT}, "FF FF", {-1}},
        {{"", MAP, INT, BYTE}, "FF DF 02 00 FF FA 06 FF FD 04", {-33, 1, 0, -6, 3, -3, 4}},
        {{"", MAP, INT, BEAN}, "FF DF 02 03 00 07 00 09 06 08", {-33, 1, 3, 7, 9, 3, 4}},
        {{"", MAP, INT, BEAN}, "FF DF 04 03 FF FA F9 B5 06 08", {-33, 2, 3, -6, -1611, 3, 4}},
        {{"", MAP, BEAN, BEAN}, "FF DF 04 01 00 07 FF FF 00 09 08", {-33, 2, 1, 7, -1, 9, 4}},
    };
    for (auto [field, body, ints] : cases) {
        // The byte after the field shows that exactly the field was consumed.
        CCSocketPoolData pools;
        DecodeInto(pools, SchemaWith({field, {"", BYTE}}), wire::Join({Hex(body), {42}}));
        ints.insert(ints.begin(), 500);
        ints.push_back(42);
        EXPECT_THAT(pools.Columns().ints, testing::ElementsAreArray(ints)) << body;
    }
}

TEST(MessageDecoderTest, MissingScalarsAreZeroButACutCollectionFailsAndPoolsNothing) {
    CCSocketPoolData pools;
    DecodeInto(pools, SchemaWith({{"", SHORT}, {"", FLOAT}}), {});

    wire::Bytes nested;
    for (int i = 0; i < 600; ++i) {
        nested.insert(nested.end(), {0, 8});
    }
    const std::pair<PoolFirstTypeCCAttrEx, wire::Bytes> cases[] = {
        {{"", INT}, Hex("80")},
        {{"", ARRAY, 0, FLOAT}, Hex("FE 83 AF 5F 00 00 00 00 00")},  // 99999999 elements
        {{"", ARRAY, 0, STRING}, Hex("02 08 61")},
        {{"", LIST, 0, BEAN}, Hex("00 00 04 00 00 07")},
        {{"", MAP, SHORT, SHORT}, Hex("00 00 02 03 00 00 00 00 00 01")},
        {{"", BEAN}, nested},
    };
    for (const auto& [field, body] : cases) {
        const auto schema = SchemaWith({{"", STRING}, {"", LONG}, field});
        const Allocations allocations;
        EXPECT_THROW(DecodeInto(pools, schema, wire::Join({Hex("02 61 02"), body}), 99999999), runtime::Error);
        EXPECT_LT(allocations.Largest(), 10000u);
    }
    const MessageColumns columns = pools.Columns();
    EXPECT_THAT(columns.ints, ElementsAre(500, 0));
    EXPECT_THAT(columns.floats, ElementsAre(0));
    EXPECT_TRUE(columns.strings.empty() && columns.uints.empty());
    EXPECT_THAT(columns.poolTypeDataLength, ElementsAre(2, 1, 0, 0));
}

TEST(MessageDecoderTest, ACountAboveTheLimitEndsTheMessage) {
    const runtime::Log::Capture log;
    const auto schema = SchemaWith({{"", ARRAY, 0, BYTE}, {"", BYTE}});
    CCSocketPoolData pools;
    EXPECT_FALSE(DecodeInto(pools, schema, Hex("04 07 08 09"), 1));
    EXPECT_TRUE(DecodeInto(pools, schema, Hex("04 07 08 09"), 2));
    EXPECT_THAT(pools.Columns().ints, ElementsAre(500, 2, 500, 2, 7, 8, 9));
    EXPECT_THAT(pools.Columns().poolTypeDataLength, ElementsAre(2, 0, 0, 0, 5, 0, 0, 0));
}

TEST(MessageDecoderTest, TheSchemaTextMayHaveDoubledQuotationMarks) {
    const auto schema = PoolFirstTypeCC::Parse(R"([{""mid"":-5,""attr"":[{""type"":-6}]},{"mid":65531,"attr":[]}])");
    EXPECT_EQ(schema->FieldsOf(-5).size(), 1u);
    EXPECT_THROW(PoolFirstTypeCC::Parse(R"([{"mid":1,"attr":7}])"), runtime::ParseError);
    EXPECT_EQ(JsonHelper::parseJsonObjectWithFix2("1", "a"), R"({"a":[1]})");
}

}  // namespace
