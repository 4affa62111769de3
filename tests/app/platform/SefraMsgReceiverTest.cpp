#include "app/platform/SefraMsgReceiver.h"

#include <gmock/gmock.h>

#include "runtime/scene/Platform.h"
#include "tests/support/HostFixture.h"
#include "tests/support/TestLua.h"

namespace ZUroz {
namespace {

class SefraMsgReceiverTest : public HostFixture {
protected:
    SefraMsgReceiverTest() { game->Add<SefraMsgReceiver>(); }

    /// Delivers the message and returns the call that reached Lua, with "@" in place of the document.
    std::string Receive(const std::string& name, const std::string& json) {
        runtime::Platform::Post("Game", "ReceivedCallBack" + name, json);
        Frames();
        std::string text;
        for (const std::string& call : lua.TakeCalls()) {
            text += runtime::text::Replace(call, "(" + json, "(@").substr(sizeof("LuaSefraReceive"));
        }
        return text;
    }

    TestLua lua;
};

TEST_F(SefraMsgReceiverTest, ReducesEachResultToWhatTheScriptsNeed) {
    const std::string login = R"({"ResultCode":1,"Response":{"return_code":1,"game_account_no":5,"login_token":"t"}})";
    const std::string refused = R"({"ResultCode":1,"Response":{"return_code":90111}})";
    const std::string cancelled = R"({"ResultCode":100202,"ErrorDescription":"no","Response":{"return_code":7}})";
    const std::array<std::string, 3> cases[] = {
        {"Initialize", R"({"ResultCode":1,"ErrorDescription":null})", "CallBackSefraInitialize(@, true, )"},
        {"Initialize", cancelled, "CallBackSefraInitialize(@, false, no)"},
        {"Login", login, "CallBackSefraLogin(@, true, 5, t)"},
        {"Login", refused, "CallBackSefraLogin(@, false, 0, )"},
        {"Login", R"({"ResultCode":1})", "CallBackSefraLogin(@, false, 0, )"},
        {"PersistLogin", login, "CallBackSefraPersistLogin(@, true, 5, t)"},
        {"Logout", "not parsed", "CallBackSefraLogout(@)"},
        {"GetAccountInfo", R"({"ResultCode":0,"Response":{"auth_block":true}})",
         "CallBackSefraGetAccountInfo(@, true)"},
        {"GetAccountInfo", cancelled, "CallBackSefraGetAccountInfo(@, false)"},
        {"ChangePartner", login, "CallBackSefraChangePartner(@, true, 0)"},
        {"ChangePartner", refused, "CallBackSefraChangePartner(@, false, 90111)"},
        {"ChangePartner", cancelled, "CallBackSefraChangePartner(@, false, 0)"},
        {"GameCenterUserStatusChange", R"({"is_logout":true})", "CallBackSefraGameCenterUserStatusChange(@, true)"},
        {"GetBillingProduct",
         R"({"ResultCode":1,"Response":{"return_code":1,"total_count":2,)"
         R"("items":[{"product_id":"p1"},{"product_id":"p\"2"}]}})",
         R"(CallBackSefraGetBillingProduct(@, {"product_id_list":["p1","p\"2"]}))"},
        {"GetBillingProduct", R"({"ResultCode":1,"Response":{"return_code":1,"total_count":0}})",
         "CallBackSefraGetBillingProduct(@, )"},
        {"PurchaseProduct", R"({"result_code":1,"product_id":"p"})", "CallBackSefraPurchaseProduct(@, p)"},
        {"PurchaseProduct", R"({"result_code":100302,"product_id":"p"})", "CallBackSefraPurchaseProduct(@, )"},
        {"ConsumeProduct", R"({"result_code":1,"transaction_id":"x"})", "CallBackConsumeProduct(@, x)"},
        // Each purchase keeps the order of its members and its 64-bit numbers.
        {"UnconsumedProducts",
         R"({"result_code":1,"error_description":null,"unconsumed_list":[{"z": 9007199254740993, "a":1},{}]})",
         R"(CallBackUnconsumedProducts(@, [{"z":9007199254740993,"a":1},{}]))"},
        {"UnconsumedProducts", R"({"result_code":2,"error_description":"","unconsumed_list":[{}]})",
         "CallBackUnconsumedProducts(@, [])"},
        {"UnconsumedProducts", R"({"result_code":2,"error_description":"no"})", "CallBackUnconsumedProducts(@, [])"},
        {"SetBillingStore", login, "CallBackSefraSetBillingStore(@)"},
        {"SetBillingStore", cancelled, ""},
        {"DisconnectPlayGameService", "{}", "CallBackSefraConnectPlayGameService(@)"},
        {"OnBackPressed", "{}", "CallBackOnBackPressed()"},
        {"ShowNotice", "{}", ""},
    };
    for (const auto& [name, json, call] : cases) {
        EXPECT_EQ(Receive(name, json), call) << name << " " << json;
    }
    EXPECT_TRUE(log.Contains("ReceivedCallBackLogin result = True"));
    EXPECT_THAT(Global::ClientLog, testing::HasSubstr("ReceivedCallBackSetBillingStore Defeat args : " + cancelled));
}

TEST_F(SefraMsgReceiverTest, AMalformedDocumentIsLoggedAndDoesNotReachLua) {
    const std::pair<std::string, std::string> cases[] = {
        {"Login", "{"},
        {"Login", "[]"},
        {"Login", R"({"ResultCode":"1"})"},
        {"Login", R"({"ResultCode":4294967297})"},
        {"Login", R"({"ResultCode":1,"Response":{"return_code":1,"game_account_no":5}})"},
        {"Login", std::string(100000, '[')},
        {"PurchaseProduct", ""},
        {"PurchaseProduct", R"({"ResultCode":1})"},
        {"UnconsumedProducts", R"({"result_code":1,"error_description":"","unconsumed_list":3})"},
    };
    for (const auto& [name, json] : cases) {
        EXPECT_EQ(Receive(name, json), "") << json;
        EXPECT_EQ(log.Lines().back().level, runtime::LogLevel::Exception) << json;
    }
}

TEST_F(SefraMsgReceiverTest, NoTokenOrReceiptIsLogged) {
    Receive("Login", R"({"ResultCode":1,"Response":{"return_code":1,"game_account_no":5,"login_token":"secret"}})");
    Receive("Login", R"({"ResultCode":1,"Response":{"login_token":"secret, cut short)");
    Receive("SetBillingStore", R"({"ResultCode":2,"store_data":"secret"})");
    Receive("UnconsumedProducts", R"({"unconsumed_list":[{"product_id":"gems","purchase_data":{"a":"secret"}}]})");
    EXPECT_TRUE(log.Contains("gems"));
    EXPECT_FALSE(log.Contains("secret"));
    EXPECT_THAT(Global::ClientLog, testing::Not(testing::HasSubstr("secret")));
}

}  // namespace
}  // namespace ZUroz
