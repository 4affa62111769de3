/*
 * Turns the SDK's answers into calls on `CsCallLuaMgr`. A typical handler logs the document,
 * parses it, reduces it to a success flag and a few values, and passes these on together with the
 * untouched JSON, from which the scripts can read the rest. Success has two levels: `isSuccess`
 * alone, and the stricter `IsAccepted`, which the server can still refuse after the first has
 * held. The billing answers are judged by their result code instead. Handlers keep no state
 * between messages, so each answer stands by itself.
 */
#include "app/platform/SefraMsgReceiver.h"

#include "host/config/ClickStreamMgr.h"
#include "host/config/ClickStreamType.h"
#include "host/platform/SefarError.h"
#include "host/platform/SefarResults.h"
#include "host/util/CLog.h"
#include "host/util/Secrets.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {
namespace {

// Nothing here reads this object; it exists to be constructed with the program's other statics.
const runtime::Described<SefraMsgReceiver> describedSefraMsgReceiver;

/// Logs the document of a message when it is constructed, and later the outcome.
class SdkMessageLog {
public:
    // Handlers construct this before they parse, so a document that then throws is already in the
    // log. The body has to use `name_`, because `name` has been moved from. The view is used only
    // here and is not kept.
    SdkMessageLog(std::string name, std::string_view json) : name_(std::move(name)) {
        runtime::Log::Information(name_ + " args = " + HideSecrets(json));
    }
    /// Returns `success`.
    bool Result(bool success) const {
        // Handing the flag back lets a caller log the outcome and test it in one expression.
        runtime::Log::Information(name_ + " result = " + runtime::ToText(success));
        return success;
    }

private:
    std::string name_;
};

// The defaults are what Lua is told after a failed login: false, account 0 and an empty token.
struct SdkLogin {
    bool success = false;
    int32_t account = 0;
    std::string token;
};

SdkLogin ReadSdkLogin(const std::string& message, std::string_view json) {
    const SdkMessageLog log(message, json);
    const SefarJSONResult result(json);
    // The account fields are read only from an accepted answer. A refused one that lacks them
    // therefore still reaches Lua, as a failure, and does not end in a ParseError.
    if (!log.Result(result.IsAccepted())) {
        return {};
    }
    return {true, result.Response()["game_account_no"].AsInt(), result.Response()["login_token"].AsString()};
}

/// Returns whether the store is ready. A failure goes to the client log only.
bool ReadSdkStoreResult(const std::string& message, std::string_view json) {
    const SdkMessageLog log(message, json);
    const bool success = log.Result(SefarJSONResult(json).isSuccess());
    if (!success) {
        CLog::Info(message + " Defeat args : " + HideSecrets(json));
    }
    return success;
}

}  // namespace

void SefraMsgReceiver::Describe(runtime::TypeInfo<SefraMsgReceiver>& type) {
    using Self = SefraMsgReceiver;
    // The strings are the names under which the messages arrive, so they must stay as the SDK
    // sends them. The C++ methods can be renamed freely.
    type.Name("ZUroz.PhoneHelper.Sefra.SefraMsgReceiver")
        .Base<runtime::Behaviour>()
        .Message("ReceivedCallBackInitialize", &Self::ReceivedCallBackInitialize)
        .Message("ReceivedCallBackLogin", &Self::ReceivedCallBackLogin)
        .Message("ReceivedCallBackPersistLogin", &Self::ReceivedCallBackPersistLogin)
        .Message("ReceivedCallBackLogout", &Self::ReceivedCallBackLogout)
        .Message("ReceivedCallBackGetAccountInfo", &Self::ReceivedCallBackGetAccountInfo)
        .Message("ReceivedCallBackDisconnect", &Self::ReceivedCallBackDisconnect)
        .Message("ReceivedCallBackChangePartner", &Self::ReceivedCallBackChangePartner)
        .Message("ReceivedCallBackGameCenterUserStatusChange", &Self::ReceivedCallBackGameCenterUserStatusChange)
        .Message("ReceivedCallBackGetBillingProduct", &Self::ReceivedCallBackGetBillingProduct)
        .Message("ReceivedCallBackPurchaseProduct", &Self::ReceivedCallBackPurchaseProduct)
        .Message("ReceivedCallBackConsumeProduct", &Self::ReceivedCallBackConsumeProduct)
        .Message("ReceivedCallBackUnconsumedProducts", &Self::ReceivedCallBackUnconsumedProducts)
        .Message("ReceivedCallBackForceConsumeAllProducts", &Self::ReceivedCallBackForceConsumeAllProducts)
        .Message("ReceivedCallBackSetBillingStore", &Self::ReceivedCallBackSetBillingStore)
        .Message("ReceivedCallBackInitializeBillingStore", &Self::ReceivedCallBackInitializeBillingStore)
        .Message("ReceivedCallBackGetPushNotification", &Self::ReceivedCallBackGetPushNotification)
        .Message("ReceivedCallBackDeepLink", &Self::ReceivedCallBackDeepLink)
        .Message("ReceivedCallBackConnectPlayGameService", &Self::ReceivedCallBackConnectPlayGameService)
        .Message("ReceivedCallBackDisconnectPlayGameService", &Self::ReceivedCallBackConnectPlayGameService)
        .Message("ReceivedCallBackShowBanner", &Self::ReceivedCallBackShowBanner)
        .Message("ReceivedCallBackShowCommunity", &Self::ReceivedCallBackShowCommunity)
        .Message("ReceivedCallBackShowWebView", &Self::ReceivedCallBackShowWebView)
        .Message("ReceivedCallBackOnBackPressed", &Self::ReceivedCallBackOnBackPressed);
}

void SefraMsgReceiver::ReceivedCallBackInitialize(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackInitialize", json);
    const SefarJSONResult result(json);
    const bool success = log.Result(result.isSuccess());
    // Both outcomes are reported, and before Lua is called, so the report does not depend on what
    // the scripts do with the answer.
    ClickStreamMgr::SendClickData(success ? ClickStreamType::Step_200 : ClickStreamType::Step_403);
    CsCallLuaMgr::CallBackSefraInitialize(json, success, result.getErrorDescription());
}

void SefraMsgReceiver::ReceivedCallBackLogin(const std::string& json) {
    // The helper is shared with the persistent login and logs under the name given here, which is
    // how the two can be told apart in the log.
    const SdkLogin login = ReadSdkLogin("ReceivedCallBackLogin", json);
    CsCallLuaMgr::CallBackSefraLogin(json, login.success, login.account, login.token);
}

void SefraMsgReceiver::ReceivedCallBackPersistLogin(const std::string& json) {
    const SdkLogin login = ReadSdkLogin("ReceivedCallBackPersistLogin", json);
    CsCallLuaMgr::CallBackSefraPersistLogin(json, login.success, login.account, login.token);
}

void SefraMsgReceiver::ReceivedCallBackLogout(const std::string& json) {
    // Passed on without being logged or parsed here, so no success flag goes with it.
    CsCallLuaMgr::CallBackSefraLogout(json);
}

void SefraMsgReceiver::ReceivedCallBackGetAccountInfo(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackGetAccountInfo", json);
    const SefarJSONResult result(json);
    const bool success = log.Result(result.IsAccepted());
    bool isBlocked = false;
    // The field is tried even on a failed answer, so a block that such an answer does report is
    // kept. If a failed answer lacks it, `isBlocked` stays false.
    try {
        isBlocked = result.Response()["auth_block"].AsBool();
    } catch (const runtime::ParseError&) {
        if (success) {
            throw;  // Only a failed answer may lack it.
        }
    }
    // The success flag is not passed. False means either "not blocked" or "failed without saying",
    // and only the JSON tells them apart.
    CsCallLuaMgr::CallBackSefraGetAccountInfo(json, isBlocked);
}

void SefraMsgReceiver::ReceivedCallBackDisconnect(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackDisconnect", json);
    // The outcome is only logged, but parsing for it also keeps a malformed document from reaching
    // Lua.
    log.Result(SefarJSONResult(json).IsAccepted());
    CsCallLuaMgr::CallBackSefraDisconnect(json);
}

void SefraMsgReceiver::ReceivedCallBackChangePartner(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackChangePartner", json);
    const SefarJSONResult result(json);
    const bool success = log.Result(result.IsAccepted());
    // There are three cases. Accepted gives (true, 0), a refusal by the server gives (false, its
    // return code), and a failure of the SDK itself gives (false, 0). The code is thus passed only
    // for a refusal.
    const bool refusedByServer = result.isSuccess() && !success;
    CsCallLuaMgr::CallBackSefraChangePartner(json, success, refusedByServer ? result.getReturnCode() : 0);
}

void SefraMsgReceiver::ReceivedCallBackGameCenterUserStatusChange(const std::string& json) {
    // The flag is read through `Item` on the result itself, not from `Response()` as in the
    // account handlers.
    CsCallLuaMgr::CallBackSefraGameCenterUserStatusChange(json, SefarJSONResult(json).Item("is_logout").AsBool());
}

void SefraMsgReceiver::ReceivedCallBackGetBillingProduct(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackGetBillingProduct", json);
    const SefarJSONResult result(json);
    // Stays empty both when the answer is refused and when it lists no products.
    std::string listText;
    // `log.Result` stands first so that the outcome is logged in each case. The count is read only
    // once the answer is known to be accepted.
    if (log.Result(result.IsAccepted()) && result.Response()["total_count"].AsInt() > 0) {
        std::vector<std::string> ids;
        for (const SefarValue& item : result.Response()["items"].Elements()) {
            ids.push_back(item["product_id"].AsString());
        }
        // The ids "a" and "b" give {"product_id_list":["a","b"]}. `ToJson` writes only the array,
        // so the object around it is added by hand.
        listText = R"({"product_id_list":)" + runtime::ToJson(ids) + "}";
    }
    CsCallLuaMgr::CallBackSefraGetBillingProduct(json, listText);
}

void SefraMsgReceiver::ReceivedCallBackPurchaseProduct(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackPurchaseProduct", json);
    const SefarBillingResult result(json);
    const bool success = log.Result(result.getResultCode() == SefarError::NO_ERROR);
    // Lua recognises a failed purchase by the empty product id; the reason is in the JSON.
    CsCallLuaMgr::CallBackSefraPurchaseProduct(json, success ? result.ProductId() : "");
}

void SefraMsgReceiver::ReceivedCallBackConsumeProduct(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackConsumeProduct", json);
    const SefarBillingResult result(json);
    const bool success = log.Result(result.getResultCode() == SefarError::NO_ERROR);
    // As with a purchase, an empty id stands for failure, but here it is the transaction that is
    // named.
    CsCallLuaMgr::CallBackConsumeProduct(json, success ? result.TransactionId() : "");
}

void SefraMsgReceiver::ReceivedCallBackUnconsumedProducts(const std::string& json) {
    // This answer goes to both logs: to the client log here, and to the runtime log through
    // `SdkMessageLog`.
    CLog::Info("ReceivedCallBackUnconsumedProducts args = " + HideSecrets(json));
    const SdkMessageLog log("ReceivedCallBackUnconsumedProducts", json);
    const UnconsumedProductsResult result(json);
    std::vector<std::string> products;
    // After a failure the list stays empty, just as when nothing is left to consume.
    if (log.Result(result.ResultCode == SefarError::NO_ERROR)) {
        for (const SefarBillingResult& product : result.UnconsumedProducts) {
            // Each product is turned back into JSON text, so Lua receives one string per product.
            products.push_back(product.ToJsonText());
        }
    }
    CsCallLuaMgr::CallBackUnconsumedProducts(json, products);
}

void SefraMsgReceiver::ReceivedCallBackForceConsumeAllProducts(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackForceConsumeAllProducts", json);
    // The document is not parsed here, so the log has its arguments but no result line.
    CsCallLuaMgr::CallBackForceConsumeAllProducts(json);
}

void SefraMsgReceiver::ReceivedCallBackSetBillingStore(const std::string& json) {
    // Lua hears of success only. A script that waits for this call gets none after a failure.
    if (ReadSdkStoreResult("ReceivedCallBackSetBillingStore", json)) {
        CsCallLuaMgr::CallBackSefraSetBillingStore(json);
    }
}

void SefraMsgReceiver::ReceivedCallBackInitializeBillingStore(const std::string& json) {
    if (ReadSdkStoreResult("ReceivedCallBackInitializeBillingStore", json)) {
        CsCallLuaMgr::CallBackInitializeBillingStore(json);
    }
}

void SefraMsgReceiver::ReceivedCallBackGetPushNotification(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackGetPushNotification", json);
    // The outcome serves the log alone; Lua is called whether or not the answer was accepted.
    log.Result(SefarJSONResult(json).IsAccepted());
    CsCallLuaMgr::CallBackGetPushNotification(json);
}

void SefraMsgReceiver::ReceivedCallBackDeepLink(const std::string& json) {
    CsCallLuaMgr::CallBackSefraDeepLink(json);
}

void SefraMsgReceiver::ReceivedCallBackConnectPlayGameService(const std::string& json) {
    CsCallLuaMgr::CallBackSefraConnectPlayGameService(json);
}

void SefraMsgReceiver::ReceivedCallBackShowBanner(const std::string& json) {
    // The constructor of `log` does all the work here; nothing is passed to Lua.
    const SdkMessageLog log("ReceivedCallBackShowBanner", json);
}

void SefraMsgReceiver::ReceivedCallBackShowCommunity(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackShowCommunity", json);
}

void SefraMsgReceiver::ReceivedCallBackShowWebView(const std::string& json) {
    const SdkMessageLog log("ReceivedCallBackShowWebView", json);
}

void SefraMsgReceiver::ReceivedCallBackOnBackPressed() {
    CsCallLuaMgr::CallBackOnBackPressed();
}

}  // namespace ZUroz
