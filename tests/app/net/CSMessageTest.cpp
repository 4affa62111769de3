/*
 * Checks how messages, arrays, lists and maps are turned into bytes and back. Writing goes to the
 * shared stream CSRuvoStreamWarp::Out(), whose bytes ExpectWritten() compares and then makes the
 * input; the static read methods of CSMessage take them from the stream given to Reading. Two-byte
 * class codes are looked up in the one CSMessagePool, so the order of registration and removal
 * matters.
 */
#include "app/net/CSMessage.h"

#include "app/net/CSMessagePool.h"
#include "app/net/CSRuvoStreamWarp.h"
#include "app/net/Messages.h"
#include "script/debug/BridgeDebuger.h"
#include "tests/support/GameServerFixture.h"

namespace {

using namespace ZUroz;
using testing::ElementsAre;
using testing::Pair;
using wire::Hex;

class CSMessageTest : public testing::Test {
protected:
    using Bean = CM_ForceTerminal;  // FB 8B, then one int

    // The pool and Out() outlive the case, so the destructor removes the class and empties the
    // stream.
    CSMessageTest() { pool.F_RegisterBean(Bean::ID, CSMessagePool::ClassOf<Bean>); }
    ~CSMessageTest() override {
        pool.F_Unregister(Bean::ID);
        CSRuvoStreamWarp::Out().Reset();
    }

    void Give(std::string_view hex) { in.ResetBuffer(Hex(hex)); }
    /// Checks what was written, and makes it the input.
    void ExpectWritten(std::string_view hex) {
        EXPECT_EQ(CSRuvoStreamWarp::Out().ToByteArray(), Hex(hex));
        CSRuvoStreamWarp::Out().Reset();
        Give(hex);
    }
    static std::shared_ptr<Bean> MakeBean(int32_t id) {
        auto bean = std::make_shared<Bean>();
        bean->id = id;
        return bean;
    }

    runtime::Log::Capture log;
    CSMessagePool& pool = CSMessagePool::Inst();
    RuvoStreamQuick in{false, true};
    const CSRuvoStreamWarp::Reading reading{in};
};

TEST_F(CSMessageTest, TheFirstRegistrationOfAnIdWins) {
    int calls = 0;
    // The class from the constructor stays, as -1141 below shows, but the handler is taken. It
    // removes its own id while it runs, so the second F_SendHandler() finds nothing to call.
    pool.F_Register(Bean::ID, CSMessagePool::ClassOf<CM_ChatVoice>, [&](CSMessage&) {
        pool.F_Unregister(Bean::ID);
        ++calls;
    });
    pool.F_Register(Bean::ID, CSMessagePool::ClassOf<CM_ChatVoice>, [&](CSMessage&) { calls = -9; });
    EXPECT_FALSE(pool.IsCSMessage(64395));
    const auto message = pool.F_GetMessage(-1141);
    EXPECT_EQ(message->getId(), -1141);
    pool.F_SendHandler(Bean::ID, *message);
    pool.F_SendHandler(Bean::ID, *message);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(pool.F_GetMessage(Bean::ID), nullptr);
}

TEST_F(CSMessageTest, VoiceMessagesHaveTheirFieldsInOrder) {
    CM_ChatVoice voice;
    // Numbers are zigzag-coded, 02 is 1 and 0A is 5. The bytes AA BB, after their length 2 as 04,
    // lie between recordTime and translateId.
    Give("02 04 04 AA BB 06 08 0A");
    voice.read(in);
    EXPECT_EQ(std::tuple(voice.channelId, voice.recordTime, voice.translateId, voice.recevierId._low, voice.trumptNum),
              std::tuple(1, 2, 3, 4u, 5));
    voice.write();
    ExpectWritten("02 04 04 AA BB 06 08 0A");

    SM_ChatVoicePlay play;
    Give("02 04 02 CC");
    play.read(in);
    EXPECT_EQ(std::tuple(play.channelId, play.voiceId._low, play.voiceMsg), std::tuple(1, 2u, Hex("CC")));
}

TEST_F(CSMessageTest, ArraysAndListsTellNullFromEmptyAndCheckTheirCounts) {
    CSMessage::writeLongList({});
    CSMessage::writeLongList({CSMessage::Id::ONE});
    CSMessage::writeIntArray({1, -1});
    // FF FF is the null list. FF E8 starts a list, followed by its count 1, a 01, the element code
    // FF F1 and the value. The array is only its count 2 and the values 1 and -1.
    ExpectWritten("FF FF FF E8 02 01 FF F1 02 04 02 01");
    EXPECT_FALSE(CSMessage::readLongList());
    EXPECT_EQ(CSMessage::readLongList()->at(0).ToLong(), 1);
    EXPECT_THAT(CSMessage::readIntArray(), ElementsAre(1, -1));

    Give("00 00 00 00 00 01 01 FF FA 01");
    EXPECT_EQ(CSMessage::readIntList(), std::vector<int32_t>());
    EXPECT_THAT(CSMessage::readIntListFromList(), ElementsAre());
    EXPECT_THAT(CSMessage::readIntListFromArray(), ElementsAre());
    EXPECT_EQ(in.Remaining(), 0u);

    // The counts are -1, 2147483647, and 3 with bytes for only one and a half elements.
    for (const char* bad : {"01", "FE FF FF FF 0F 00 00", "06 00 01 00"}) {
        Give(bad);
        EXPECT_THROW(CSMessage::readShortArray(), runtime::Error) << bad;
    }
    Give("04 00 01 00");  // only the last element is cut short
    EXPECT_THAT(CSMessage::readShortArray(), ElementsAre(1, 0));
}

TEST_F(CSMessageTest, MapsCarryTheirTypeCodesOnceOrWithEveryEntry) {
    CSMessage::Map<int32_t, uint8_t> bytes;
    CSMessage::writeIntByteDic(nullptr);
    CSMessage::writeIntByteDic(&bytes);
    bytes.Set(2, 7);
    bytes.Set(1, 8);
    CSMessage::writeIntByteDic(&bytes);
    // Null is FF FF and an empty map has the count 0. In the last map 03 says that the codes of
    // key and value come once in front; 2 stays before 1, as it was set.
    ExpectWritten("FF FF FF DF 00 FF DF 04 03 FF FA FF FD 04 07 02 08");
    bytes.Clear();
    for (int i = 0; i < 3; ++i) {
        CSMessage::readIntToByteDic(bytes);
    }
    EXPECT_THAT(std::vector(bytes.begin(), bytes.end()), ElementsAre(Pair(2, 7), Pair(1, 8)));

    CSMessage::Map<int64_t, std::string> strings;
    // With 00 the codes stand before each key and value. Key 1 comes twice and the later value
    // wins.
    Give("FF DF 04 00 FF F1 02 FF EE 02 61 FF F1 02 FF EE 02 62");
    CSMessage::readLongToStringDic(strings);
    EXPECT_THAT(std::vector(strings.begin(), strings.end()), ElementsAre(Pair(1, "b")));

    CSMessage::Map<int32_t, int32_t> ints;
    Give("FF DF C2 9A 0C 03 FF FA FF FA 02 02");  // 100001 entries
    luaBridge::BridgeDebuger::EnableLog = true;
    CSMessage::readIntToIntDic(ints);
    luaBridge::BridgeDebuger::EnableLog = false;
    // The head is consumed, the two bytes of the entry are left unread.
    EXPECT_TRUE(ints.Empty() && in.Remaining() == 2);
    EXPECT_TRUE(log.Contains("长度超过限制，两端协议有可能不匹配，消息-6被忽略"));
}

TEST_F(CSMessageTest, CollectionsOfMessagesAreReadWithTheRegisteredClasses) {
    CSMessage::writeList<Bean>({MakeBean(1), MakeBean(2)});
    CSMessage::writeArray<Bean>({nullptr, MakeBean(3)});
    // The list writes the class FB 8B once, the array writes it before each element, with FF FF
    // for the null.
    ExpectWritten("FF E8 04 01 FB 8B 02 04 04 FF FF FB 8B 06");
    CSMessage::Messages<Bean> beans;
    CSMessage::readMessageList2List(beans);
    CSMessage::readMsgTemplateList(beans);
    ASSERT_EQ(beans.size(), 4u);
    EXPECT_EQ(std::tuple(beans[0]->id, beans[1]->id, beans[2], beans[3]->id), std::tuple(1, 2, nullptr, 3));

    // The values are a null, an unregistered class and a bean.
    const char* dic = "FF DF 06 01 FF FA 02 F9 B5 04 00 07 06 FB 8B 08";
    CSMessage::Map<int32_t, std::shared_ptr<Bean>> byInt;
    Give(dic);
    CSMessage::readIntToMessageDic(byInt);
    // Three entries give a size of 2: the null is kept under its key, the unregistered class is
    // left out.
    EXPECT_EQ(std::tuple(byInt.Size(), byInt.At(1), byInt.At(3)->id), std::tuple(2u, nullptr, 4));
    EXPECT_TRUE(log.Contains("消息7没注册"));
    CSMessage::Map<uint8_t, std::shared_ptr<Bean>> byByte;
    Give(dic);
    // The keys carry the code FF FA for int, so reading them as bytes is refused.
    EXPECT_THROW(CSMessage::readByteToMessageDic(byByte), runtime::ParseError);

    // A single message of an unregistered class gives null, but inside an array it throws.
    Give("00 07 02 00 07");
    EXPECT_EQ(CSMessage::readBean(), nullptr);
    EXPECT_TRUE(log.Contains("Message7没有注册，导致无法读取"));
    EXPECT_THROW(CSMessage::readMessageArray(), runtime::ParseError);
}

}  // namespace
