#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/math/Vectors.h"

namespace ZUroz {

/// The values of the server messages that were decoded since the last delivery, one column for each type.
struct MessageColumns {
    std::span<const int32_t> ints;
    std::span<const std::string> strings;
    std::span<const float> floats;
    std::span<const uint32_t> uints;
    /// Four counts for each message: its ints, floats, strings and unsigned values.
    std::span<const int32_t> poolTypeDataLength;
};

/// Calls named functions of the scripts' global tables directly, outside the per-frame callback queue. A missing table
/// or function throws, except in the operations marked "Optional", which then do nothing. An error in Lua is thrown as
/// LuaError. Scripts reach the operations as the module `ZUroz.CsCallLuaMgr`. Main thread only.
class CsCallLuaMgr {
public:
    /// Looks up the global tables in the current Lua state. The first operation that is called in each state does this,
    /// too. While there is no state, all tables count as missing.
    static void RegLuaTable();

    // Start-up and global state.
    static void LuaGlobalinit();
    static void LuaGlobalSetCSVInited(bool val);
    static void LuaGlobalSetEngineInit(bool val);
    static void LuaGlobalinitComponnent();
    static void UIShowMgrInstOpenLogin();
    static void LuaGlobalSetShouldLockMsg(bool val);
    static bool LuaGlobalGetShouldLockMsg();
    static void LuaGlobalAlertMessage(std::string_view msg);
    static bool LuaGlobalOnApplicationQuitCheck();
    static void LuaGlobalResetData();
    static std::string JudgeIsInOtherPackage(std::string_view spriteName);

    // Sockets, HTTP and login.
    static void ReceiveSocketMessage(const MessageColumns& columns);
    static void ReceiveByteMessage(const MessageColumns& columns, int callbackId);
    static void Setv_ReveiveMsgByte(double val);
    static void InstF_CloseSocketCon();  // Optional.
    static void OnHttpResponse(int sessionID, std::string_view data);
    static void OnHttpError(int sessionID);
    static void AddPrivateByJson(std::string_view json);
    static void SendLogin();
    static void OffLineOpenLoginState();
    static void ReOpenLoginPanel();
    static std::vector<std::string> SendData_Get();
    static std::string GetIp();
    static int GetPort();

    // Events, focus and timers.
    static void EventMgrRaiseEvent(std::string_view evt);
    static void EventMgrRaiseEventBool(std::string_view evt, bool e);  // Optional.
    static void EventMgrRaiseEventInt(std::string_view evt, int e);
    static void LuaOffLineReconnectSetFocus(bool isFocus);  // Optional.
    static void SetPreFocusTimeVal();                       // Optional.
    static void JudgeTimePaddingVal();                      // Optional.
    static void LuaCallCallTimer(double fTime, float fDTime);

    // The UI.
    static void LuaCallBackMgrRemoveCallBackLoadComplete(int id);
    static void LuaCallBackMgrCallPagehandler(int callbackId);
    static void LuaCallBackMgrCallOnScreenResizeDic(const std::vector<int>& callbackIds);
    static void LuaCallBackMgrCallBoolDelegate(int id, int goComponentId, bool value);
    static void LuaCallBackMgrCallOnDragStartNotification(int callbackId);
    static void LuaCallBackMgrCallOnDragFinishedNotification(int callbackId);
    static void UIShowMgrCallControlDestroyById(int findId);
    static bool GetIsStoryOut();
    static std::vector<int> GetShieldUIDs();
    static void UpdateAnchors();
    static void StoryUIDestory(int findId);
    static void OnButtonClickSound(std::string_view normalSprite);
    static void OpenUpLoadLogView(const std::vector<std::string>& paths);
    static void DoLoadTextureCompleteFunc(std::string_view url);

    // Display objects, roles and the map.
    static void RoleRotateMgrInstRotate(int idx, int rotate);
    static float GetDirection(int id);
    static void LuaDisplayBridgeManagerInstSaveNullResultData();
    static void LuaDisplayBridgeManagerInstSavePickResultData(int type, int handleId, runtime::Vec3 pos,
                                                              int animationID, int index);
    static bool SetLogicCheckCallback(float value0, float value1);
    static void RoleReShow();
    static int GetFightResultKeyByType(std::string_view type);

    // Resources and runtime fixes.
    static void ExtraPackageResUpdateSuccessHandler();
    static void ExtraPackageResUpdateProgressHandler(int type, float totalProgress, int totalPacketSize,
                                                     float downloadSpeed);
    static void CsCallCustomResLoaded(std::string_view name, std::optional<std::string_view> bytes);
    static void CallLuaRuntimeFix(const std::vector<std::string>& modnames);

    // Results of the phone plugin.
    static void OnReceiveChangeAccount(std::string_view parm);
    static void OnReceiveNetState(int state);                                              // Optional.
    static void OnReciveWinSDKEntrustEvent(std::string_view type, std::string_view data);  // Optional.
    static void OnReceiveAudioState(std::string_view state);
    static void OnBackToGameLogin();
    static void OnReceiveAutherSultcheck(std::string_view state);
    static void OnReceiveAgeAppropriateIconUrl(std::string_view state);

    // Results of the publisher SDK. Each calls the function of the same name in LuaSefraReceive.
    static void CallBackSefraInitialize(std::string_view jsonStr, bool state, std::string_view errorStr);
    static void CallBackSefraPersistLogin(std::string_view jsonStr, bool state, int gameAccount,
                                          std::string_view token);
    static void CallBackSefraLogin(std::string_view jsonStr, bool state, int gameAccount, std::string_view token);
    static void CallBackSefraLogout(std::string_view jsonStr);
    static void CallBackSefraConnectPlayGameService(std::string_view jsonStr);
    static void CallBackSefraDeepLink(std::string_view jsonStr);
    static void CallBackSefraGameCenterUserStatusChange(std::string_view jsonStr, bool isLogout);
    static void CallBackSefraGetAccountInfo(std::string_view jsonStr, bool isBlock);
    static void CallBackSefraDisconnect(std::string_view jsonStr);
    static void CallBackSefraChangePartner(std::string_view jsonStr, bool isSuccess, int returnCode);
    static void CallBackGetPushNotification(std::string_view jsonStr);
    static void CallBackSefraSetBillingStore(std::string_view jsonStr);
    static void CallBackInitializeBillingStore(std::string_view jsonStr);
    static void CallBackSefraGetBillingProduct(std::string_view jsonStr, std::string_view resultStr);
    static void CallBackSefraPurchaseProduct(std::string_view jsonStr, std::string_view productId);
    static void CallBackConsumeProduct(std::string_view jsonStr, std::string_view transactionId);
    static void CallBackUnconsumedProducts(std::string_view jsonStr, const std::vector<std::string>& products);
    static void CallBackForceConsumeAllProducts(std::string_view jsonStr);
    static void CallBackOnBackPressed();
};

}  // namespace ZUroz
