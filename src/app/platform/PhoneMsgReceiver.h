#pragma once

#include <cstdint>
#include <string>

#include "runtime/scene/Component.h"
#include "script/callbacks/CallbackId.h"

namespace ZUroz {

/// Receives the phone plugin's asynchronous answers, which arrive as named messages to the node "Game". The
/// game-initialisation step adds it there and then waits for the service area, which the first login result sets. Later
/// results go to Lua. The plugin sends further messages that the client has no use for; they have no receiver.
class PhoneMsgReceiver : public runtime::Behaviour {
public:
    // The Lua callbacks for login data after the first load, the push client id, the plugin's input box, and the store
    // details that `PhoneInterface::GetSkusDetail` has requested.
    static inline luaBridge::CallbackId cbidReceiveLoginData, cbidReceiveGeTuiCid, cbidInputString, cbidSkusDetail;

    /// Queues the text for the Lua callback. The id 0 means that there is none.
    static void DoCallBack(luaBridge::CallbackId callbackId, std::string param);

    static void Describe(runtime::TypeInfo<PhoneMsgReceiver>& type);

private:
    // The maker SDK's initialisation and login.
    void OnReceiveSdkInitStatus(const std::string& result);
    void OnReceiveLoginData(const std::string& data);
    void OnFakeReceiveLoginData();
    void OnReceiveChangeAccount(const std::string& text);
    void OnReceiveCancelLogin();

    void OnReceiveGeTuiCid(const std::string& id) { DoCallBack(cbidReceiveGeTuiCid, id); }
    void OnInputString(const std::string& text) { DoCallBack(cbidInputString, text); }
    void OnReceiveSkusDetail(const std::string& details);
    void OnReceiveNetState(const std::string& state);
    void OnReceiveAudioPermission(const std::string& text);
    void OnReceiveBrightnessPermission(const std::string& text);
    void OnReceiveResumeDownload();
    void OnReceiveTracerouteInfo(const std::string& result);
    void InitCrashrep();
};

}  // namespace ZUroz
