/*
 * Calls named functions in the scripts' global tables on behalf of the engine. A call names its
 * table at compile time, `FilledCache` fills the shared static cache from the current Lua state if
 * needed, and the function is then found by name in the cached table. Calls through `Table` throw
 * if the table is missing, while those through `CallIfPresent` do nothing. Socket messages take a
 * longer way, as their values are first copied into Lua tables that the script reads. Calls run at
 * once, without a queue or a run check, and the cache has no lock.
 */
#include "script/calls/CsCallLuaMgr.h"

#include <algorithm>
#include <array>

#include "script/state/LuaSingleton.h"

namespace ZUroz {
namespace {

using runtime::lua::Reference;

/// The global tables that the preloaded modules define, in the order in which they are looked up.
constexpr std::string_view kTableNames[] = {"SocketManager",
                                            "ChatCacheMgr",
                                            "LuaEventMgr",
                                            "LuaGlobal",
                                            "UIShowMgr",
                                            "RoleRotateMgr",
                                            "LuaDisplayBridgeManager",
                                            "LuaOffLineReconnect",
                                            "LuaCallBackMgr",
                                            "CallTimer",
                                            "GameMapManager",
                                            "LuaSoundBridgeMgr",
                                            "LuaGlobalData",
                                            "StoryViewMgr",
                                            "LuaExtraPackageLoaderController",
                                            "LuaHttpManager",
                                            "LuaPhoneReceive",
                                            "LoginManager",
                                            "ClickStreamMgr",
                                            "CharacterMgr",
                                            "SocketPoolData",
                                            "LuaUrlLoadTexture",
                                            "MainViewMgr",
                                            "LostHpManager",
                                            "UpLoadLogControl",
                                            "LuaCustomResourceMgr",
                                            "LuaSefraReceive"};

/// One of `kTableNames`. The name is resolved by the compiler, which rejects any other.
struct TableName {
    // Being `consteval`, the search runs at compile time. "SocketManager" gives index 0 and
    // "LuaGlobal" index 3; an unlisted name ends at the array's size, and reaching the `throw`
    // there makes compilation fail. A new table must therefore be added to `kTableNames` before a
    // call can name it.
    consteval TableName(const char* name) : index(std::ranges::find(kTableNames, name) - std::begin(kTableNames)) {
        if (index == std::size(kTableNames)) {
            throw "not a cached table";
        }
    }
    // Position in both `kTableNames` and `TableCache::tables`, which run in parallel.
    std::size_t index;
};

/// References into one Lua state. They all become absent when that state is closed.
struct TableCache {
    Reference globals;  // tells whether the cache was filled from the current state
    // Entry i belongs to `kTableNames[i]`. It is absent if the scripts had not defined that global
    // when the cache was filled.
    std::array<Reference, std::size(kTableNames)> tables;
    // The function itself, kept so that the timer update needs no lookup by name. If a script
    // later assigns a new function to `CallTimer.SingletonUpdate`, the old one stays in use until
    // the cache is filled again.
    Reference callTimerUpdate;
    // These are fetched when they are first needed.
    Reference poolIntList, poolStringList, poolFloatList, poolUIntList;
    Reference runtimeFixMgr;
};

// The object is never replaced, so references into it stay valid; a refill changes the values
// behind them.
TableCache& Cache() {
    static TableCache cache;
    return cache;
}

// Declared early because the functions form a circle: `FillCache` uses `Table`, `Table` uses
// `FilledCache`, and that one may call `FillCache`.
const Reference& Table(TableName name);

// Overwrites the fixed tables and the timer function but leaves the references that are fetched on
// demand. In a new Lua state those are absent anyway and get fetched again at their next use.
void FillCache(runtime::lua::State& state) {
    TableCache& cache = Cache();
    // This must come before the `Table` call below. `Table` goes through `FilledCache`, which
    // would see absent globals and start `FillCache` again without end.
    cache.globals = state.Globals();
    for (std::size_t i = 0; i < cache.tables.size(); ++i) {
        cache.tables[i] = state.Global(kTableNames[i]);
    }
    // Throws if `CallTimer` does not exist. By then `globals` and `tables` are set, so the cache
    // counts as filled and later calls to the other tables still work.
    cache.callTimerUpdate = Table("CallTimer").FindFunction("SingletonUpdate");
}

// Fills the cache on the first use in each Lua state, since closing a state makes `globals`
// absent. Without a current state it returns the cache as it is, so callers must expect absent
// references.
TableCache& FilledCache() {
    if (runtime::lua::State* state = LightQz::LuaSingleton::CurrentState(); !Cache().globals && state != nullptr) {
        FillCache(*state);
    }
    return Cache();
}

// The error is the same whether the global is undefined or there is no Lua state at all. The
// returned reference points into the cache and needs no copy.
const Reference& Table(TableName name) {
    const Reference& table = FilledCache().tables[name.index];
    if (!table) {
        throw runtime::NullReferenceError("The Lua table " + std::string(kTableNames[name.index]) + " does not exist!");
    }
    return table;
}

// For events that may arrive when the scripts cannot take them yet. A missing table or function is
// skipped silently, but an error raised by the call itself is not caught here.
template <class... Arguments>
void CallIfPresent(TableName name, std::string_view functionName, const Arguments&... arguments) {
    if (const Reference& table = FilledCache().tables[name.index]) {
        if (const Reference function = table.FindFunction(functionName)) {
            function.Call(arguments...);
        }
    }
}

/// Nil counts as an empty string or list, as false or as 0.
template <class Result, class... Arguments>
Result CallOrDefault(TableName name, std::string_view function, const Arguments&... arguments) {
    // The optional absorbs a nil result, so a caller cannot tell nil from a real false, 0 or empty
    // value. The table must still exist, because `Table` throws otherwise.
    return Table(name).CallField<std::optional<Result>>(function, arguments...).value_or(Result());
}

/// Copies the values into the column tables of `SocketPoolData`, from key 0, and passes their counts to the function.
template <class... More>
void DeliverMessages(std::string_view function, const MessageColumns& columns, const More&... more) {
    TableCache& cache = FilledCache();
    // `poolIntList` stands for all four lists: if it is present, the others are taken to be
    // present too.
    if (!cache.poolIntList) {
        const Reference& pools = Table("SocketPoolData");
        cache.poolIntList = pools.Child("poolIntList");
        cache.poolStringList = pools.Child("poolStringList");
        cache.poolFloatList = pools.Child("poolFloatList");
        cache.poolUIntList = pools.Child("poolUIntList");
    }
    // The tables must be filled before the script function runs, since it is given the counts and
    // not the values.
    cache.poolIntList.Fill(columns.ints, static_cast<int>(columns.ints.size()));
    cache.poolStringList.Fill(columns.strings, static_cast<int>(columns.strings.size()));
    cache.poolFloatList.Fill(columns.floats, static_cast<int>(columns.floats.size()));
    cache.poolUIntList.Fill(columns.uints, static_cast<int>(columns.uints.size()));
    // The script may keep the list, so it gets a copy.
    const auto counts =
        runtime::Value::Pack(std::vector(columns.poolTypeDataLength.begin(), columns.poolTypeDataLength.end()));
    // The count of the unsigned values comes after the list, not beside the other counts. With 3
    // ints, 1 string, no floats and 2 uints, the function gets 3, 1, 0, the list, 2 and then
    // whatever is in `more`.
    Table("SocketManager")
        .CallField(function, columns.ints.size(), columns.strings.size(), columns.floats.size(), counts,
                   columns.uints.size(), more...);
}

}  // namespace

// Refills the cache even if it is already filled. This is needed when scripts have put new tables
// under the global names, because the cached references would still lead to the old ones.
void CsCallLuaMgr::RegLuaTable() {
    FillCache(LightQz::LuaSingleton::RequireState());
}

void CsCallLuaMgr::LuaGlobalinit() {
    Table("LuaGlobal").CallField("init");
}

void CsCallLuaMgr::LuaGlobalSetCSVInited(bool val) {
    Table("LuaGlobal").CallField("SetCSVInited", val);
}

void CsCallLuaMgr::LuaGlobalSetEngineInit(bool val) {
    Table("LuaGlobal").CallField("SetEngineInit", val);
}

void CsCallLuaMgr::LuaGlobalinitComponnent() {
    Table("LuaGlobal").CallField("initComponnent");
}

void CsCallLuaMgr::UIShowMgrInstOpenLogin() {
    Table("UIShowMgr").CallField("InstOpenLogin");
}

void CsCallLuaMgr::LuaGlobalSetShouldLockMsg(bool val) {
    Table("LuaGlobal").CallField("SetShouldLockMsg", val);
}

// A nil answer counts as not locked.
bool CsCallLuaMgr::LuaGlobalGetShouldLockMsg() {
    return CallOrDefault<bool>("LuaGlobal", "GetShouldLockMsg");
}

// Shares its Lua function with `LuaGlobalGetShouldLockMsg`. That one passes no argument and reads
// the result; this one passes the text and ignores the result.
void CsCallLuaMgr::LuaGlobalAlertMessage(std::string_view msg) {
    // The scripts receive the alert through this function, despite its name.
    Table("LuaGlobal").CallField("GetShouldLockMsg", msg);
}

// A nil answer from the script gives false.
bool CsCallLuaMgr::LuaGlobalOnApplicationQuitCheck() {
    return CallOrDefault<bool>("LuaGlobal", "OnApplicationQuitCheck");
}

void CsCallLuaMgr::LuaGlobalResetData() {
    Table("LuaGlobal").CallField("ResetData");
}

// Returns the script's answer as text, not as a flag; nil becomes an empty string.
std::string CsCallLuaMgr::JudgeIsInOtherPackage(std::string_view spriteName) {
    return CallOrDefault<std::string>("LuaGlobal", "JudgeIsInOtherPackage", spriteName);
}

void CsCallLuaMgr::ReceiveSocketMessage(const MessageColumns& columns) {
    DeliverMessages("ReceiveSocketMessage", columns);
}

// The callback id follows the counts as the sixth argument. It is a plain number, so no run check
// is made on it.
void CsCallLuaMgr::ReceiveByteMessage(const MessageColumns& columns, int callbackId) {
    DeliverMessages("ReceiveByteMessage", columns, callbackId);
}

void CsCallLuaMgr::Setv_ReveiveMsgByte(double val) {
    Table("SocketManager").CallField("Setv_ReveiveMsgByte", val);
}

// Passes a fixed false, and does nothing if the scripts are not loaded, so it may be called at any
// stage of start-up or shutdown.
void CsCallLuaMgr::InstF_CloseSocketCon() {
    CallIfPresent("SocketManager", "InstF_CloseSocketCon", false);
}

void CsCallLuaMgr::OnHttpResponse(int sessionID, std::string_view data) {
    Table("LuaHttpManager").CallField("OnHttpResponse", sessionID, data);
}

void CsCallLuaMgr::OnHttpError(int sessionID) {
    Table("LuaHttpManager").CallField("OnHttpError", sessionID);
}

void CsCallLuaMgr::AddPrivateByJson(std::string_view json) {
    Table("ChatCacheMgr").CallField("AddPrivateByJson", json);
}

void CsCallLuaMgr::SendLogin() {
    Table("LoginManager").CallField("SendLogin");
}

// The Lua function has a different name, `CheckFinishOnLogin`, so a search for this method's name
// in the scripts does not find it.
void CsCallLuaMgr::OffLineOpenLoginState() {
    Table("LoginManager").CallField("CheckFinishOnLogin");
}

void CsCallLuaMgr::ReOpenLoginPanel() {
    Table("LoginManager").CallField("ReOpenLoginPanel");
}

// Gives an empty list if the script returns nil.
std::vector<std::string> CsCallLuaMgr::SendData_Get() {
    return CallOrDefault<std::vector<std::string>>("ClickStreamMgr", "SendData_Get");
}

std::string CsCallLuaMgr::GetIp() {
    return CallOrDefault<std::string>("LuaGlobalData", "GetIp");
}

// Unlike `GetIp`, this reads the number directly and has no fallback of its own for nil.
int CsCallLuaMgr::GetPort() {
    return Table("LuaGlobalData").CallField<int>("GetPort");
}

void CsCallLuaMgr::EventMgrRaiseEvent(std::string_view evt) {
    Table("LuaEventMgr").CallField("InstRaiseEvent", evt);
}

// Does nothing if the event table or the function is missing, whereas the plain and the int
// variant throw when the table is missing.
void CsCallLuaMgr::EventMgrRaiseEventBool(std::string_view evt, bool e) {
    CallIfPresent("LuaEventMgr", "InstRaiseEventBool", evt, e);
}

void CsCallLuaMgr::EventMgrRaiseEventInt(std::string_view evt, int e) {
    Table("LuaEventMgr").CallField("InstRaiseEventInt", evt, e);
}

// This and the two functions below tolerate missing scripts, so focus changes can be reported
// before Lua is up.
void CsCallLuaMgr::LuaOffLineReconnectSetFocus(bool isFocus) {
    CallIfPresent("LuaOffLineReconnect", "SetFocus", isFocus);
}

void CsCallLuaMgr::SetPreFocusTimeVal() {
    CallIfPresent("LuaOffLineReconnect", "SetPreFocusTimeVal");
}

void CsCallLuaMgr::JudgeTimePaddingVal() {
    CallIfPresent("LuaOffLineReconnect", "JudgeTimePaddingVal");
}

// Calls the function kept by `FillCache` instead of looking it up. The check covers a missing
// function, a `CallTimer` table that was missing at the fill, and the lack of a Lua state.
void CsCallLuaMgr::LuaCallCallTimer(double fTime, float fDTime) {
    const Reference& update = FilledCache().callTimerUpdate;
    if (!update) {
        throw runtime::NullReferenceError("The Lua function CallTimer.SingletonUpdate does not exist!");
    }
    update.Call(fTime, fDTime);
}

// This and the next functions for `LuaCallBackMgr` use this cache, not the reference that
// `CallBackManager` holds. A table set through `Set_LuaCallBackMgr` therefore has no effect here.
void CsCallLuaMgr::LuaCallBackMgrRemoveCallBackLoadComplete(int id) {
    Table("LuaCallBackMgr").CallField("RemoveCallBackLoadComplete", id);
}

void CsCallLuaMgr::LuaCallBackMgrCallPagehandler(int callbackId) {
    Table("LuaCallBackMgr").CallField("CallPagehandler", callbackId);
}

void CsCallLuaMgr::LuaCallBackMgrCallOnScreenResizeDic(const std::vector<int>& callbackIds) {
    Table("LuaCallBackMgr").CallField("CallOnScreenResizeDic", callbackIds.size());
}

// Reaches Lua at once, while `CallBackManager::CallBoolDelegate` waits for the flush. Mixing both
// ways for one callback can change the order of its events.
void CsCallLuaMgr::LuaCallBackMgrCallBoolDelegate(int id, int goComponentId, bool value) {
    Table("LuaCallBackMgr").CallField("CallBoolDelegate", id, goComponentId, value);
}

void CsCallLuaMgr::LuaCallBackMgrCallOnDragStartNotification(int callbackId) {
    Table("LuaCallBackMgr").CallField("CallOnDragStartNotification", callbackId);
}

void CsCallLuaMgr::LuaCallBackMgrCallOnDragFinishedNotification(int callbackId) {
    Table("LuaCallBackMgr").CallField("CallOnDragFinishedNotification", callbackId);
}

void CsCallLuaMgr::UIShowMgrCallControlDestroyById(int findId) {
    Table("UIShowMgr").CallField("CallControlDestroyById", findId);
}

// Nil counts as false.
bool CsCallLuaMgr::GetIsStoryOut() {
    return CallOrDefault<bool>("UIShowMgr", "IsStoryOut_Get");
}

// Nil gives an empty list, so callers can loop over the result without a check.
std::vector<int> CsCallLuaMgr::GetShieldUIDs() {
    return CallOrDefault<std::vector<int>>("UIShowMgr", "GetShieldUIDs");
}

void CsCallLuaMgr::UpdateAnchors() {
    Table("MainViewMgr").CallField("UpdateAnchors");
}

void CsCallLuaMgr::StoryUIDestory(int findId) {
    Table("StoryViewMgr").CallField("DestoryUI", findId);
}

void CsCallLuaMgr::OnButtonClickSound(std::string_view normalSprite) {
    Table("LuaSoundBridgeMgr").CallField("OnButtonClickSound", normalSprite);
}

// The paths travel as one packed list object, not as separate arguments.
void CsCallLuaMgr::OpenUpLoadLogView(const std::vector<std::string>& paths) {
    Table("UpLoadLogControl").CallField("OpenUpLoadLogView", runtime::Value::Pack(paths));
}

void CsCallLuaMgr::DoLoadTextureCompleteFunc(std::string_view url) {
    Table("LuaUrlLoadTexture").CallField("DoLoadTextureCompleteFunc", url);
}

void CsCallLuaMgr::RoleRotateMgrInstRotate(int idx, int rotate) {
    Table("RoleRotateMgr").CallField("InstRotate", idx, rotate);
}

// Has no fallback for nil, unlike the getters that go through `CallOrDefault`.
float CsCallLuaMgr::GetDirection(int id) {
    return Table("RoleRotateMgr").CallField<float>("GetDirection", id);
}

void CsCallLuaMgr::LuaDisplayBridgeManagerInstSaveNullResultData() {
    Table("LuaDisplayBridgeManager").CallField("InstSaveNullResultData");
}

// The position is split into three numbers, which makes seven arguments: type, handle, x, y, z,
// animation and index.
void CsCallLuaMgr::LuaDisplayBridgeManagerInstSavePickResultData(int type, int handleId, runtime::Vec3 pos,
                                                                 int animationID, int index) {
    Table("LuaDisplayBridgeManager")
        .CallField("InstSavePickResultData", type, handleId, pos.x, pos.y, pos.z, animationID, index);
}

// Asks the script and returns its answer at once, which a queued event could not do. The Lua
// function is named `SetBoxShowHandler`, and nil counts as false.
bool CsCallLuaMgr::SetLogicCheckCallback(float value0, float value1) {
    return CallOrDefault<bool>("GameMapManager", "SetBoxShowHandler", value0, value1);
}

void CsCallLuaMgr::RoleReShow() {
    Table("CharacterMgr").CallField("RoleReShow");
}

// Nil becomes 0, so an unknown type and a real key of 0 look the same to the caller.
int CsCallLuaMgr::GetFightResultKeyByType(std::string_view type) {
    return CallOrDefault<int>("LostHpManager", "getFightResultKeyByType", type);
}

void CsCallLuaMgr::ExtraPackageResUpdateSuccessHandler() {
    Table("LuaExtraPackageLoaderController").CallField("OnResUpdateSuccessHandler");
}

void CsCallLuaMgr::ExtraPackageResUpdateProgressHandler(int type, float totalProgress, int totalPacketSize,
                                                        float downloadSpeed) {
    Table("LuaExtraPackageLoaderController")
        .CallField("OnResUpdateProgressHandler", type, totalProgress, totalPacketSize, downloadSpeed);
}

// Skips the call if there are no bytes or the name is empty. Bytes that are present but of length
// 0 are still delivered, which is why the parameter is an optional and not just an empty view.
void CsCallLuaMgr::CsCallCustomResLoaded(std::string_view name, std::optional<std::string_view> bytes) {
    if (bytes && !name.empty()) {
        Table("LuaCustomResourceMgr").CallField("CsCallCustomResLoaded", name, *bytes);
    }
}

// `RuntimeFixMgr` is not among the cached tables and may be missing. It is looked up again on each
// call until it exists, so scripts can define it late; until then the request is dropped.
void CsCallLuaMgr::CallLuaRuntimeFix(const std::vector<std::string>& modnames) {
    Reference& manager = FilledCache().runtimeFixMgr;
    if (runtime::lua::State* state = LightQz::LuaSingleton::CurrentState(); !manager && state != nullptr) {
        manager = state->Global("RuntimeFixMgr");
    }
    if (manager) {
        manager.CallField("CallLuaRuntimeFix", runtime::Value::Pack(modnames));
    }
}

// The Lua side calls this `OnReceiveSwitchAccount`.
void CsCallLuaMgr::OnReceiveChangeAccount(std::string_view parm) {
    Table("LuaPhoneReceive").CallField("OnReceiveSwitchAccount", parm);
}

// A network state that arrives before the scripts are ready is dropped and not repeated later.
void CsCallLuaMgr::OnReceiveNetState(int state) {
    CallIfPresent("LuaPhoneReceive", "OnReceiveNetState", state);
}

void CsCallLuaMgr::OnReciveWinSDKEntrustEvent(std::string_view type, std::string_view data) {
    CallIfPresent("LuaPhoneReceive", "OnReciveWinSDKEntrustEvent", type, data);
}

// In contrast to the net state, this throws if `LuaPhoneReceive` is missing.
void CsCallLuaMgr::OnReceiveAudioState(std::string_view state) {
    Table("LuaPhoneReceive").CallField("OnReceiveAudioState", state);
}

void CsCallLuaMgr::OnBackToGameLogin() {
    Table("LuaPhoneReceive").CallField("OnBackToGameLogin");
}

void CsCallLuaMgr::OnReceiveAutherSultcheck(std::string_view state) {
    Table("LuaPhoneReceive").CallField("OnReceiveAutherSultcheck", state);
}

void CsCallLuaMgr::OnReceiveAgeAppropriateIconUrl(std::string_view state) {
    Table("LuaPhoneReceive").CallField("OnReceiveAgeAppropriateIconUrl", state);
}

// This and the following functions hand the JSON text on without parsing it, so its form is a
// matter between the sender and the scripts. They throw if `LuaSefraReceive` is missing, so they
// must not run before the scripts are loaded.
void CsCallLuaMgr::CallBackSefraInitialize(std::string_view jsonStr, bool state, std::string_view errorStr) {
    Table("LuaSefraReceive").CallField("CallBackSefraInitialize", jsonStr, state, errorStr);
}

void CsCallLuaMgr::CallBackSefraPersistLogin(std::string_view jsonStr, bool state, int gameAccount,
                                             std::string_view token) {
    Table("LuaSefraReceive").CallField("CallBackSefraPersistLogin", jsonStr, state, gameAccount, token);
}

// Takes the same arguments in the same order as `CallBackSefraPersistLogin`; the Lua function's
// name is what tells the two kinds of login apart.
void CsCallLuaMgr::CallBackSefraLogin(std::string_view jsonStr, bool state, int gameAccount, std::string_view token) {
    Table("LuaSefraReceive").CallField("CallBackSefraLogin", jsonStr, state, gameAccount, token);
}

void CsCallLuaMgr::CallBackSefraLogout(std::string_view jsonStr) {
    Table("LuaSefraReceive").CallField("CallBackSefraLogout", jsonStr);
}

void CsCallLuaMgr::CallBackSefraConnectPlayGameService(std::string_view jsonStr) {
    Table("LuaSefraReceive").CallField("CallBackSefraConnectPlayGameService", jsonStr);
}

void CsCallLuaMgr::CallBackSefraDeepLink(std::string_view jsonStr) {
    Table("LuaSefraReceive").CallField("CallBackSefraDeepLink", jsonStr);
}

void CsCallLuaMgr::CallBackSefraGameCenterUserStatusChange(std::string_view jsonStr, bool isLogout) {
    Table("LuaSefraReceive").CallField("CallBackSefraGameCenterUserStatusChange", jsonStr, isLogout);
}

void CsCallLuaMgr::CallBackSefraGetAccountInfo(std::string_view jsonStr, bool isBlock) {
    Table("LuaSefraReceive").CallField("CallBackSefraGetAccountInfo", jsonStr, isBlock);
}

void CsCallLuaMgr::CallBackSefraDisconnect(std::string_view jsonStr) {
    Table("LuaSefraReceive").CallField("CallBackSefraDisconnect", jsonStr);
}

// The flag and the return code are passed on side by side; nothing here checks that they agree.
void CsCallLuaMgr::CallBackSefraChangePartner(std::string_view jsonStr, bool isSuccess, int returnCode) {
    Table("LuaSefraReceive").CallField("CallBackSefraChangePartner", jsonStr, isSuccess, returnCode);
}

void CsCallLuaMgr::CallBackGetPushNotification(std::string_view jsonStr) {
    Table("LuaSefraReceive").CallField("CallBackGetPushNotification", jsonStr);
}

void CsCallLuaMgr::CallBackSefraSetBillingStore(std::string_view jsonStr) {
    Table("LuaSefraReceive").CallField("CallBackSefraSetBillingStore", jsonStr);
}

void CsCallLuaMgr::CallBackInitializeBillingStore(std::string_view jsonStr) {
    Table("LuaSefraReceive").CallField("CallBackInitializeBillingStore", jsonStr);
}

void CsCallLuaMgr::CallBackSefraGetBillingProduct(std::string_view jsonStr, std::string_view resultStr) {
    Table("LuaSefraReceive").CallField("CallBackSefraGetBillingProduct", jsonStr, resultStr);
}

void CsCallLuaMgr::CallBackSefraPurchaseProduct(std::string_view jsonStr, std::string_view productId) {
    Table("LuaSefraReceive").CallField("CallBackSefraPurchaseProduct", jsonStr, productId);
}

void CsCallLuaMgr::CallBackConsumeProduct(std::string_view jsonStr, std::string_view transactionId) {
    Table("LuaSefraReceive").CallField("CallBackConsumeProduct", jsonStr, transactionId);
}

// The products are packed into one list object. An empty vector still calls the function, with a
// list that has no entries.
void CsCallLuaMgr::CallBackUnconsumedProducts(std::string_view jsonStr, const std::vector<std::string>& products) {
    Table("LuaSefraReceive").CallField("CallBackUnconsumedProducts", jsonStr, runtime::Value::Pack(products));
}

void CsCallLuaMgr::CallBackForceConsumeAllProducts(std::string_view jsonStr) {
    Table("LuaSefraReceive").CallField("CallBackForceConsumeAllProducts", jsonStr);
}

// Goes to `LuaSefraReceive`, whereas `CallBackManager::CallOnBackButtonClick` goes to
// `LuaCallBackMgr`, so the two notify different script tables.
void CsCallLuaMgr::CallBackOnBackPressed() {
    Table("LuaSefraReceive").CallField("CallBackOnBackPressed");
}

}  // namespace ZUroz
