#include "app/net/PoolTxtData.h"

#include "app/net/PoolFirstTypeCC.h"
#include "app/net/PoolMessageManage.h"
#include "app/startup/screen/FirstAlert.h"
#include "runtime/screen/ScreenText.h"
#include "tests/support/GameServerFixture.h"
#include "tests/support/KilledProcess.h"

namespace {

using namespace ZUroz;
using runtime::Files;

class SchemaCacheTest : public HostFixture {
protected:
    ~SchemaCacheTest() override { ByteSocketManager::Inst()->UnInitSingleton(); }

    /// A schema in which message 1 has so many fields.
    static std::string Text(int fields) {
        std::string text = R"([{"mid":1,"attr":[{"type":-6})";
        while (--fields > 0) {
            text += R"(,{"type":-6})";
        }
        return text + "]}]";
    }
    /// Starts anew, receives the schema message, and returns the number of fields in the installed schema, or -1 if the
    /// text cannot be parsed.
    int StartAndReceive(const std::string& version, const std::string& text) {
        ByteSocketManager::Inst()->UnInitSingleton();
        BuildConfig::messageVersion.clear();
        PoolMessageManage::InitData();
        try {
            PoolTxtData::Inst().UpdateMessage(version, text);
        } catch (const runtime::ParseError&) {
            return -1;
        }
        const auto schema = PoolMessageManage::jsonData();
        return static_cast<int>(schema->FieldsOf(1).size());
    }

    const std::string versionFile = writable + "/messagever.txt", schemaFile = writable + "/messageLua.json";
};

TEST_F(SchemaCacheTest, TheServersTextIsUsedAndStoredEvenWithoutANewVersion) {
    EXPECT_EQ(StartAndReceive("a", Text(1)), 1);
    EXPECT_EQ(Files::ReadText(versionFile), "a");
    EXPECT_EQ(StartAndReceive("a", Text(2)), 2);
    EXPECT_EQ(Files::ReadText(schemaFile), Text(2));
    PoolTxtData::Inst().UpdateMessage("a", Text(3));
    EXPECT_EQ(PoolMessageManage::jsonData()->FieldsOf(1).size(), 3u);
    EXPECT_EQ(StartAndReceive("a", ""), 3);
}

TEST_F(SchemaCacheTest, AKnownTextIsNeitherStoredNorParsedAgain) {
    StartAndReceive("a", Text(1));
    Files::Delete(versionFile);
    const auto schema = PoolMessageManage::jsonData();
    PoolTxtData::Inst().UpdateMessage("a", Text(1));
    EXPECT_EQ(PoolMessageManage::jsonData(), schema);
    EXPECT_FALSE(Files::Exists(versionFile));
}

TEST_F(SchemaCacheTest, ADamagedTextIsAskedForAgainAndOnlyItsBeginningIsLogged) {
    EXPECT_EQ(StartAndReceive("a", "[\"" + std::string(1 << 20, 'x')), -1);
    EXPECT_EQ(BuildConfig::messageVersion, "");
    EXPECT_FALSE(Files::Exists(versionFile));
    EXPECT_TRUE(log.Contains("服务器协议json数据：[\"xxx"));
    for (const runtime::LogLine& line : log.Lines()) {
        EXPECT_LT(line.text.size(), 2000u);
    }
}

TEST_F(SchemaCacheTest, AMissingOrDamagedTextIsReplacedByTheServers) {
    StartAndReceive("a", Text(1));
    Files::Delete(schemaFile);
    EXPECT_EQ(StartAndReceive("a", ""), -1);
    EXPECT_EQ(StartAndReceive("a", Text(2)), 2);
    Files::WriteText(schemaFile, "[{");
    EXPECT_EQ(StartAndReceive("a", Text(3)), 3);
    EXPECT_EQ(Files::ReadText(schemaFile), Text(3));
}

TEST_F(SchemaCacheTest, AFailedWriteIsShownButTheSchemaIsUsed) {
    Files::WriteText(versionFile, "a");
    Files::MakeFolder(schemaFile + "/in-the-way");
    EXPECT_EQ(StartAndReceive("b", Text(2)), 2);
    EXPECT_FALSE(Files::Exists(versionFile));
    ASSERT_NE(FirstAlert::Instance, nullptr);
    EXPECT_THAT(FirstAlert::Instance->lab_content->text, testing::EndsWith("error code：MessageError"));
}

TEST_F(SchemaCacheTest, AKillNeverPairsAVersionWithAnotherText) {
    for (int round = 0; round < 8; ++round) {
        RunUntilKilled(std::chrono::microseconds(round * 700),
                       [&](int i) { PoolTxtData::Inst().UpdateMessage(std::to_string(1 + i % 3), Text(1 + i % 3)); });
        const int version = Files::Exists(versionFile) ? std::stoi(Files::ReadText(versionFile)) : 1;
        ASSERT_EQ(StartAndReceive(std::to_string(version), Text(version)), version);
    }
}

}  // namespace
