#include "app/net/RuvoStreamQuick.h"

#include "tests/support/GameServerFixture.h"

namespace {

using LightQz::RuvoLong;
using wire::Hex;
using ZUroz::RuvoStreamQuick;

TEST(RuvoStreamQuickTest, IntsAndIdsHaveTheirWireForms) {
    const std::tuple<int32_t, const char*, const char*> ints[] = {{0, "00", "00 00 00 00"},
                                                                  {-1, "01", "FF FF FF FF"},
                                                                  {300, "D8 04", "00 00 01 2C"},
                                                                  {-300, "D7 04", "FF FF FE D4"},
                                                                  {INT32_MAX, "FE FF FF FF 0F", "7F FF FF FF"},
                                                                  {INT32_MIN, "FF FF FF FF 0F", "80 00 00 00"}};
    const std::tuple<RuvoLong, const char*, const char*> ids[] = {
        {{0, 1}, "80 80 80 80 20", "00 00 00 01 00 00 00 00"},
        {RuvoLong::SIGN, "01", "FF FF FF FF FF FF FF FF"},
        {{0xFFFFFFFF, 0x00200000}, "FE FF FF FF 9F 80 80 20", "00 20 00 00 FF FF FF FF"},
        {{0, 0x40000000}, "80 80 80 80 80 80 80 80 80 01", "40 00 00 00 00 00 00 00"}};
    for (const bool compressed : {true, false}) {
        for (const auto& [value, varint, fixed] : ints) {
            RuvoStreamQuick stream(false, compressed);
            stream.WriteInt(value);
            EXPECT_EQ(stream.ToByteArray(), Hex(compressed ? varint : fixed));
            EXPECT_EQ(stream.ReadInt(), value);
        }
        for (const auto& [value, varint, fixed] : ids) {
            RuvoStreamQuick stream(false, compressed);
            stream.WriteRuvoLong(value);
            EXPECT_EQ(stream.ToByteArray(), Hex(compressed ? varint : fixed));
            EXPECT_EQ(stream.ReadRuvoLong().ToLong(), value.ToLong());
            EXPECT_EQ(stream.Remaining(), 0u);
        }
    }
}

TEST(RuvoStreamQuickTest, FixedWidthValuesFollowTheByteOrder) {
    for (const bool little : {false, true}) {
        RuvoStreamQuick stream(little, true);
        stream.WriteShort(-1135);
        stream.WriteFloat(1.5f);
        stream.WriteDouble(-2);
        EXPECT_EQ(stream.ToByteArray(), Hex(little ? "91 FB 00 00 C0 3F 00 00 00 00 00 00 00 C0"
                                                   : "FB 91 3F C0 00 00 C0 00 00 00 00 00 00 00"));
        EXPECT_EQ(stream.ReadUShort(), 64401);
        EXPECT_EQ(stream.ReadFloat(), 1.5f);
        EXPECT_EQ(stream.ReadDouble(), -2);
    }
}

TEST(RuvoStreamQuickTest, ReadsPastTheEndGiveZeroOrThrow) {
    RuvoStreamQuick stream(Hex("08 01 80"), false, true);
    EXPECT_EQ(stream.ReadUInt(), 0u);
    EXPECT_EQ(stream.Position(), 0u);
    EXPECT_EQ(stream.ReadBigString(), "");
    EXPECT_EQ(stream.Position(), 1u);
    EXPECT_THROW(stream.ReadBigString(), runtime::ParseError);
    EXPECT_THROW(stream.ReadInt(), runtime::IndexError);
    stream.SetPosition(99);
    EXPECT_EQ(stream.ReadShort(), 0);
    EXPECT_THROW(stream.ReadByte(), runtime::IndexError);
}

TEST(RuvoStreamQuickTest, ListsHaveA16BitCountThatMustFit) {
    RuvoStreamQuick stream(10, false, true);
    EXPECT_THROW(stream.WriteLoopByte(wire::Bytes(65536)), runtime::ArgumentError);
    EXPECT_THROW(stream.WriteLoopString({"a", std::string(65536, 'b')}), runtime::ArgumentError);
    stream.WriteLoopInt({1, -1});
    stream.WriteLoopString({"a"});
    stream.WriteBytes(Hex("00 01 02 03 04 05"), 2, 5);
    EXPECT_EQ(stream.ToByteArray(), Hex("00 02 02 01 00 01 00 01 61 02 03 04"));
    EXPECT_EQ(stream.GetCapaticy(), 32u);

    std::vector<int32_t> ints = {9};
    std::vector<std::string> strings;
    stream.ReadLoopInt(ints);
    stream.ReadLoopString(strings);
    EXPECT_THAT(ints, testing::ElementsAre(9, 1, -1));
    EXPECT_THAT(strings, testing::ElementsAre("a"));
    EXPECT_EQ(stream.ReadBytes(3), Hex("04 03 02"));
}

}  // namespace
