#pragma once

#include <string>

#include "runtime/scene/Component.h"

namespace ZUroz {

/// Receives the publisher SDK's answers, which arrive as named messages with a JSON document, and passes each to the
/// Lua table `LuaSefraReceive` together with the values that the scripts need. A malformed document throws ParseError
/// and does not reach Lua. The first scene has it on the node "Game". The SDK sends further messages that the client
/// has no use for; they have no receiver.
class SefraMsgReceiver : public runtime::Behaviour {
public:
    static void Describe(runtime::TypeInfo<SefraMsgReceiver>& type);

private:
    void ReceivedCallBackInitialize(const std::string& json);
    void ReceivedCallBackLogin(const std::string& json);
    void ReceivedCallBackPersistLogin(const std::string& json);
    void ReceivedCallBackLogout(const std::string& json);
    void ReceivedCallBackGetAccountInfo(const std::string& json);
    void ReceivedCallBackDisconnect(const std::string& json);
    void ReceivedCallBackChangePartner(const std::string& json);
    void ReceivedCallBackGameCenterUserStatusChange(const std::string& json);
    void ReceivedCallBackGetBillingProduct(const std::string& json);
    void ReceivedCallBackPurchaseProduct(const std::string& json);
    void ReceivedCallBackConsumeProduct(const std::string& json);
    void ReceivedCallBackUnconsumedProducts(const std::string& json);
    void ReceivedCallBackForceConsumeAllProducts(const std::string& json);
    void ReceivedCallBackSetBillingStore(const std::string& json);
    void ReceivedCallBackInitializeBillingStore(const std::string& json);
    void ReceivedCallBackGetPushNotification(const std::string& json);
    void ReceivedCallBackDeepLink(const std::string& json);
    void ReceivedCallBackConnectPlayGameService(const std::string& json);
    void ReceivedCallBackShowBanner(const std::string& json);
    void ReceivedCallBackShowCommunity(const std::string& json);
    void ReceivedCallBackShowWebView(const std::string& json);
    void ReceivedCallBackOnBackPressed();
};

}  // namespace ZUroz
