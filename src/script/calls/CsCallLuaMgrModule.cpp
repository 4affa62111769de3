// The Lua module through which scripts call the operations of CsCallLuaMgr themselves.

#include <algorithm>
#include <map>

#include "runtime/lua/Module.h"
#include "runtime/lua/Reference.h"
#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {
namespace {

// Gives a view of the first `count` entries of a column without copying them. With a list of five
// entries, a count of 3 views the first three, 5 views the whole list, 0 or -1 gives an empty
// view, and 6 throws. The view points into `list`, so the vector must outlive it and must not be
// resized while the view is in use. Passing a temporary vector would leave the view dangling.
template <class T>
std::span<const T> FirstOf(const std::vector<T>& list, int count) {
    // `std::ssize` is signed, which keeps this comparison correct for a negative count. Against
    // the unsigned `size()`, -1 would turn into a huge number and throw here, instead of reaching
    // the clamp below and giving an empty view.
    if (count > std::ssize(list)) {
        // `std::span::first` does not report a count beyond the end, it is undefined behaviour, so
        // the range has to be checked before the view is made.
        throw runtime::IndexError();
    }
    // The clamp comes before the cast because a negative int would become an enormous
    // `std::size_t`. After the check above, the value lies between 0 and the list's size.
    return std::span(list).first(static_cast<std::size_t>(std::max(count, 0)));
}

/// A script passes each column as a list and the number of its valid entries.
template <auto Receive, class... More>
void ReceiveFromScript(const std::vector<int32_t>& ints, const std::vector<std::string>& strings,
                       const std::vector<float>& floats, int intCount, int stringCount, int floatCount,
                       const std::vector<int32_t>& poolTypeDataLength, const std::vector<uint32_t>& uints,
                       int uintCount, More... more) {
    // The braces fill `MessageColumns` by position: ints, strings, floats, uints, then the counts.
    // This differs from the parameter list, where `poolTypeDataLength` comes before `uints`, and
    // from the counts for each message, which put floats before strings. Swapping the two int32_t
    // columns would still compile. `poolTypeDataLength` has no count of its own and is passed
    // whole. All views are built before `Receive` runs, so one count that is too large throws and
    // nothing is delivered. The views refer to this call's vectors, so `Receive` must not keep
    // them after it returns.
    Receive({FirstOf(ints, intCount), FirstOf(strings, stringCount), FirstOf(floats, floatCount),
             FirstOf(uints, uintCount), poolTypeDataLength},
            more...);
}

// Stores the strings in a table that the script already owns, so there is nothing to return.
// `count` and `firstKey` go on unchanged, without the range check of `FirstOf`; how a count beyond
// the list is treated is up to `Fill`.
void SetStringByteListTableByLen(const runtime::lua::Reference& table, const std::vector<std::string>& strings,
                                 int count, int firstKey) {
    table.Fill(strings, count, firstKey);
}

// Writes each entry into the script's table under its own key. The table is not cleared first, so
// keys that are absent from `entries` are left alone, and an empty map changes nothing. The map
// holds each key once, so no entry overwrites another from the same call.
void SetDicTable(const runtime::lua::Reference& table, const std::map<std::string, std::string>& entries) {
    // Checked before the loop so that a value that is not a table is rejected before anything is
    // written, and also when `entries` is empty.
    if (!table.IsTable()) {
        throw runtime::NullReferenceError("SetDicTable needs a table!");
    }
    for (const auto& [key, value] : entries) {
        table.Set(key, value);
    }
}

// The string literals are the names that scripts call, so they must keep their exact spelling, odd
// ones included; renaming a C++ method needs only the pointer beside it changed. Each method is
// bound by its plain address, which would become ambiguous if it were overloaded. The two receive
// operations go through `ReceiveFromScript` because they take a `MessageColumns`, which is put
// together from the script's separate arguments. For `ReceiveByteMessage`, the extra `int` adds
// the callback id as the last argument, after `uintCount`; `ReceiveSocketMessage` has no such
// argument.
const runtime::lua::Module kCsCallLuaMgrModule =
    runtime::lua::Module("ZUroz.CsCallLuaMgr")
        .Function("SetStringByteListTableByLen", &SetStringByteListTableByLen)
        .Function("SetDicTable", &SetDicTable)
        .Function("ReceiveSocketMessage", &ReceiveFromScript<&CsCallLuaMgr::ReceiveSocketMessage>)
        .Function("ReceiveByteMessage", &ReceiveFromScript<&CsCallLuaMgr::ReceiveByteMessage, int>)
        .Function("RegLuaTable", &CsCallLuaMgr::RegLuaTable)
        .Function("LuaGlobalinit", &CsCallLuaMgr::LuaGlobalinit)
        .Function("LuaGlobalSetCSVInited", &CsCallLuaMgr::LuaGlobalSetCSVInited)
        .Function("LuaGlobalSetEngineInit", &CsCallLuaMgr::LuaGlobalSetEngineInit)
        .Function("LuaGlobalinitComponnent", &CsCallLuaMgr::LuaGlobalinitComponnent)
        .Function("UIShowMgrInstOpenLogin", &CsCallLuaMgr::UIShowMgrInstOpenLogin)
        .Function("LuaGlobalSetShouldLockMsg", &CsCallLuaMgr::LuaGlobalSetShouldLockMsg)
        .Function("LuaGlobalGetShouldLockMsg", &CsCallLuaMgr::LuaGlobalGetShouldLockMsg)
        .Function("LuaGlobalAlertMessage", &CsCallLuaMgr::LuaGlobalAlertMessage)
        .Function("LuaGlobalOnApplicationQuitCheck", &CsCallLuaMgr::LuaGlobalOnApplicationQuitCheck)
        .Function("LuaGlobalResetData", &CsCallLuaMgr::LuaGlobalResetData)
        .Function("JudgeIsInOtherPackage", &CsCallLuaMgr::JudgeIsInOtherPackage)
        .Function("Setv_ReveiveMsgByte", &CsCallLuaMgr::Setv_ReveiveMsgByte)
        .Function("InstF_CloseSocketCon", &CsCallLuaMgr::InstF_CloseSocketCon)
        .Function("OnHttpResponse", &CsCallLuaMgr::OnHttpResponse)
        .Function("OnHttpError", &CsCallLuaMgr::OnHttpError)
        .Function("AddPrivateByJson", &CsCallLuaMgr::AddPrivateByJson)
        .Function("SendLogin", &CsCallLuaMgr::SendLogin)
        .Function("OffLineOpenLoginState", &CsCallLuaMgr::OffLineOpenLoginState)
        .Function("ReOpenLoginPanel", &CsCallLuaMgr::ReOpenLoginPanel)
        .Function("SendData_Get", &CsCallLuaMgr::SendData_Get)
        .Function("GetIp", &CsCallLuaMgr::GetIp)
        .Function("GetPort", &CsCallLuaMgr::GetPort)
        .Function("EventMgrRaiseEvent", &CsCallLuaMgr::EventMgrRaiseEvent)
        .Function("EventMgrRaiseEventBool", &CsCallLuaMgr::EventMgrRaiseEventBool)
        .Function("EventMgrRaiseEventInt", &CsCallLuaMgr::EventMgrRaiseEventInt)
        .Function("LuaOffLineReconnectSetFocus", &CsCallLuaMgr::LuaOffLineReconnectSetFocus)
        .Function("SetPreFocusTimeVal", &CsCallLuaMgr::SetPreFocusTimeVal)
        .Function("JudgeTimePaddingVal", &CsCallLuaMgr::JudgeTimePaddingVal)
        .Function("LuaCallCallTimer", &CsCallLuaMgr::LuaCallCallTimer)
        .Function("LuaCallBackMgrRemoveCallBackLoadComplete", &CsCallLuaMgr::LuaCallBackMgrRemoveCallBackLoadComplete)
        .Function("LuaCallBackMgrCallPagehandler", &CsCallLuaMgr::LuaCallBackMgrCallPagehandler)
        .Function("LuaCallBackMgrCallOnScreenResizeDic", &CsCallLuaMgr::LuaCallBackMgrCallOnScreenResizeDic)
        .Function("LuaCallBackMgrCallBoolDelegate", &CsCallLuaMgr::LuaCallBackMgrCallBoolDelegate)
        .Function("LuaCallBackMgrCallOnDragStartNotification", &CsCallLuaMgr::LuaCallBackMgrCallOnDragStartNotification)
        .Function("LuaCallBackMgrCallOnDragFinishedNotification",
                  &CsCallLuaMgr::LuaCallBackMgrCallOnDragFinishedNotification)
        .Function("UIShowMgrCallControlDestroyById", &CsCallLuaMgr::UIShowMgrCallControlDestroyById)
        .Function("GetIsStoryOut", &CsCallLuaMgr::GetIsStoryOut)
        .Function("GetShieldUIDs", &CsCallLuaMgr::GetShieldUIDs)
        .Function("UpdateAnchors", &CsCallLuaMgr::UpdateAnchors)
        .Function("StoryUIDestory", &CsCallLuaMgr::StoryUIDestory)
        .Function("OnButtonClickSound", &CsCallLuaMgr::OnButtonClickSound)
        .Function("OpenUpLoadLogView", &CsCallLuaMgr::OpenUpLoadLogView)
        .Function("DoLoadTextureCompleteFunc", &CsCallLuaMgr::DoLoadTextureCompleteFunc)
        .Function("RoleRotateMgrInstRotate", &CsCallLuaMgr::RoleRotateMgrInstRotate)
        .Function("GetDirection", &CsCallLuaMgr::GetDirection)
        .Function("LuaDisplayBridgeManagerInstSaveNullResultData",
                  &CsCallLuaMgr::LuaDisplayBridgeManagerInstSaveNullResultData)
        .Function("LuaDisplayBridgeManagerInstSavePickResultData",
                  &CsCallLuaMgr::LuaDisplayBridgeManagerInstSavePickResultData)
        .Function("SetLogicCheckCallback", &CsCallLuaMgr::SetLogicCheckCallback)
        .Function("RoleReShow", &CsCallLuaMgr::RoleReShow)
        .Function("GetFightResultKeyByType", &CsCallLuaMgr::GetFightResultKeyByType)
        .Function("ExtraPackageResUpdateProgressHandler", &CsCallLuaMgr::ExtraPackageResUpdateProgressHandler)
        .Function("CsCallCustomResLoaded", &CsCallLuaMgr::CsCallCustomResLoaded)
        .Function("CallLuaRuntimeFix", &CsCallLuaMgr::CallLuaRuntimeFix)
        .Function("OnReceiveChangeAccount", &CsCallLuaMgr::OnReceiveChangeAccount)
        .Function("OnReceiveNetState", &CsCallLuaMgr::OnReceiveNetState)
        .Function("OnReciveWinSDKEntrustEvent", &CsCallLuaMgr::OnReciveWinSDKEntrustEvent)
        .Function("OnReceiveAudioState", &CsCallLuaMgr::OnReceiveAudioState)
        .Function("OnBackToGameLogin", &CsCallLuaMgr::OnBackToGameLogin)
        .Function("OnReceiveAutherSultcheck", &CsCallLuaMgr::OnReceiveAutherSultcheck)
        .Function("OnReceiveAgeAppropriateIconUrl", &CsCallLuaMgr::OnReceiveAgeAppropriateIconUrl)
        .Function("CallBackSefraInitialize", &CsCallLuaMgr::CallBackSefraInitialize)
        .Function("CallBackSefraPersistLogin", &CsCallLuaMgr::CallBackSefraPersistLogin)
        .Function("CallBackSefraLogin", &CsCallLuaMgr::CallBackSefraLogin)
        .Function("CallBackSefraLogout", &CsCallLuaMgr::CallBackSefraLogout)
        .Function("CallBackSefraConnectPlayGameService", &CsCallLuaMgr::CallBackSefraConnectPlayGameService)
        .Function("CallBackSefraDeepLink", &CsCallLuaMgr::CallBackSefraDeepLink)
        .Function("CallBackSefraGameCenterUserStatusChange", &CsCallLuaMgr::CallBackSefraGameCenterUserStatusChange)
        .Function("CallBackSefraGetAccountInfo", &CsCallLuaMgr::CallBackSefraGetAccountInfo)
        .Function("CallBackSefraDisconnect", &CsCallLuaMgr::CallBackSefraDisconnect)
        .Function("CallBackSefraChangePartner", &CsCallLuaMgr::CallBackSefraChangePartner)
        .Function("CallBackGetPushNotification", &CsCallLuaMgr::CallBackGetPushNotification)
        .Function("CallBackSefraSetBillingStore", &CsCallLuaMgr::CallBackSefraSetBillingStore)
        .Function("CallBackInitializeBillingStore", &CsCallLuaMgr::CallBackInitializeBillingStore)
        .Function("CallBackSefraGetBillingProduct", &CsCallLuaMgr::CallBackSefraGetBillingProduct)
        .Function("CallBackSefraPurchaseProduct", &CsCallLuaMgr::CallBackSefraPurchaseProduct)
        .Function("CallBackConsumeProduct", &CsCallLuaMgr::CallBackConsumeProduct)
        .Function("CallBackUnconsumedProducts", &CsCallLuaMgr::CallBackUnconsumedProducts)
        .Function("CallBackForceConsumeAllProducts", &CsCallLuaMgr::CallBackForceConsumeAllProducts)
        .Function("CallBackOnBackPressed", &CsCallLuaMgr::CallBackOnBackPressed);

}  // namespace
}  // namespace ZUroz
