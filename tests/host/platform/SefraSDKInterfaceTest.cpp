/*
 * Checks the SDK wrapper: how it edits the JSON it hands to the plugin, how it behaves on failures
 * and other platforms, and how it asks a billing server for a transaction id. Plugin calls go to a
 * recorder and web requests to a local server, so both the sent text and the handling of answers
 * are covered. The last test covers the conversions between the SDK's names, numbers and codes.
 */
#include "host/platform/SefraSDKInterface.h"

#include <gmock/gmock.h>

#include "host/platform/SefarConstants.h"
#include "tests/support/HostFixture.h"
#include "tests/support/PluginRecorder.h"
#include "tests/support/TestServer.h"

namespace ZUroz {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SefraSDKInterfaceTest : public HostFixture {
protected:
    PluginRecorder plugin;
};

TEST_F(SefraSDKInterfaceTest, AddsTheLanguageToEveryObjectOfTheWebViewProperties) {
    // The language goes before each closing brace, with a comma only if the object has members; an
    // object holding just a space counts as empty. In the last case the braces and the escaped
    // quote are inside a string, and the escaped backslash does not escape the quote after it.
    const std::pair<std::string, std::string> cases[] = {
        {"{}", R"({"language":"en"})"},
        {R"({"tab":1})", R"({"tab":1,"language":"en"})"},
        {R"({"a":{"b":1}})", R"({"a":{"b":1,"language":"en"},"language":"en"})"},
        {R"({"a":{ }})", R"({"a":{ "language":"en"},"language":"en"})"},
        {R"({"a":"x}\"}{","b":"\\"})", R"({"a":"x}\"}{","b":"\\","language":"en"})"},
    };
    plugin.Stub("ShowWebViewSefar");
    for (const auto& [given, sent] : cases) {
        SefraSDKInterface::ShowCoupon(given);
        EXPECT_THAT(plugin.Take(), ElementsAre("ShowWebViewSefar(coupon, " + sent + ")"));
    }
}

TEST_F(SefraSDKInterfaceTest, ReachesThePluginOnlyOnAndroidAndAbsorbsItsFailures) {
    plugin.Stub("GetPolicyUrlSefar", "https://policy");
    plugin.Fail("LoginSefar");
    plugin.Fail("GetUUIDSefar");
    EXPECT_EQ(SefraSDKInterface::GetPolicyUrl("ko"), "https://policy");
    EXPECT_THAT(plugin.Take(), ElementsAre("GetPolicyUrlSefar(ko)"));
    // A failed call shows as false and a log entry, not as an exception.
    EXPECT_FALSE(SefraSDKInterface::CallStatic("LoginSefar"));
    EXPECT_TRUE(log.Contains("android phonehelper LoginSefar:broken"));
    EXPECT_EQ(SefraSDKInterface::GetUUID(), "");

    runtime::Device::Current().platform = runtime::RunningPlatform::IPhone;
    EXPECT_EQ(SefraSDKInterface::GetPolicyUrl("ko"), "");
    // Off Android nothing is called, and that counts as success.
    EXPECT_TRUE(SefraSDKInterface::CallStatic("LoginSefar"));
    EXPECT_THAT(plugin.Take(), IsEmpty());
}

TEST_F(SefraSDKInterfaceTest, RecognisesTheKoreanEditions) {
    // The package name decides between 1 and 2, but only for an edition with an SDK: type 0 gives
    // 0 even for hanguo.
    const std::tuple<int, const char*, int> cases[] = {{1, "hanguo", 1},  {1, "hanguo_cbt", 2}, {2, "rvm", 2},
                                                       {1, "rvm_3rd", 2}, {1, "", 0},           {0, "hanguo", 0}};
    for (const auto& [sdkType, name, koreaType] : cases) {
        BuildConfig::sdkType = sdkType;
        BuildConfig::hw_packageName = name;
        EXPECT_EQ(SefraSDKInterface::KoreaType(), koreaType) << name;
    }
}

TEST_F(SefraSDKInterfaceTest, AsksTheBillingHostOfTheStoredRegionForATransactionId) {
    EXPECT_THROW(SefraSDKInterface::RequestTransactionID("{}"), runtime::IoError) << "No host is configured.";

    TestServer server;
    BuildConfig::koreaBillingHost = server.Url("/kr");
    BuildConfig::globalBillingHost = server.Url("/global");
    const auto ask = [&server](int status, const std::string& body) {
        TestServer::Answer answer;
        answer.status = status;
        answer.body = body;
        // Replaces the previous answer, so each call below sees just its own status and body.
        server.Set("/kr/v2/billing/tid", answer);
        return SefraSDKInterface::RequestTransactionID(R"({"user":1})");
    };
    // Line breaks are removed from the whole answer before it is parsed. A raw one inside a string
    // is not valid JSON, and here "t, newline, 7" becomes t7.
    EXPECT_EQ(ask(200, "{\"return_code\":1,\r\n\"transaction_id\":\"t\n7\"}"), "t7");
    EXPECT_EQ(server.Requests()[0].body, R"({"user":1})");
    EXPECT_EQ(server.Requests()[0].headers["content-type"], "application/json; charset=UTF-8");
    EXPECT_EQ(ask(200, R"({"return_code":1,"transaction_id":null})"), "");
    // With another return code the id may be absent, and the result is empty. With code 1 a
    // missing id is a parse error, as checked below.
    EXPECT_EQ(ask(200, R"({"return_code":90205})"), "");
    EXPECT_EQ(ask(500, "down"), "");
    EXPECT_THROW(ask(200, R"({"return_code":1})"), runtime::ParseError);
    EXPECT_THROW(ask(200, "<html>"), runtime::ParseError);

    // Until now no region was stored and the Korean host was asked. No answer is set for the
    // global path, so just the path of the request is checked.
    runtime::Settings::SetText("SEFAR_REGION", "GLOBAL");
    SefraSDKInterface::RequestTransactionID("{}");
    EXPECT_EQ(server.Requests().back().path, "/global/v2/billing/tid");
}

TEST(NativeConstExtensionTest, ConvertsOnlyWhatTheSdkKnows) {
    using Convert = NativeConstExtension;
    // The SDK's spelling differs from the enumerator's name, which is itself not accepted, and
    // case matters.
    EXPECT_EQ(Convert::ParseLoginProviderType("KAKAO"), LoginProviderType::KAKAOTALK);
    EXPECT_EQ(Convert::ParseLoginProviderType("KAKAOTALK"), LoginProviderType::NONE);
    EXPECT_EQ(Convert::ParseLoginProviderType("google"), LoginProviderType::NONE);
    // Partner codes do not follow the provider numbers in step: 9 gives PTN000 and 10 gives
    // PTN009.
    EXPECT_EQ(Convert::ToPartnerId(LoginProviderType{9}), "PTN000");
    EXPECT_EQ(Convert::ToPartnerId(LoginProviderType{10}), "PTN009");
    EXPECT_THROW(Convert::ToPartnerId(LoginProviderType::NONE), runtime::ArgumentError);
    EXPECT_THROW(Convert::ToStoreTypeName(StoreType::NAVER_NSTORE), runtime::ArgumentError);
    EXPECT_EQ(Convert::ParseGetPlayGameServiceType(3), GetPlayGameServiceType::Null);
}

}  // namespace
}  // namespace ZUroz
