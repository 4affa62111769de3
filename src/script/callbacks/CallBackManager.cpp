/*
 * Sorts engine events into one queue per kind for Lua, or hands a few of them to Lua right away. A
 * queued event first passes the run check on its callback id, then waits in
 * `CallBackQueues::Get()` until `SingletonUpdate` runs `ExecuteAction`. Touch, back button, list
 * load and move end call the cached `LuaCallBackMgr` table directly, so they can reach the scripts
 * before events queued earlier in the same frame. The queues, the cached table and the run counter
 * are static state without locks. `ResetData` ends a run by emptying the queues and making the old
 * ids stale.
 */
#include "script/callbacks/CallBackManager.h"

#include "kernel/core/SingletonDeclare.h"
#include "runtime/lua/State.h"
#include "script/callbacks/CallBackQueues.h"
#include "script/state/LuaSingleton.h"

namespace luaBridge {
namespace {

// The function-local static starts out absent and is filled on first need, so no Lua state has to
// exist when the program starts.
runtime::lua::Reference& CachedCallBackTable() {
    static runtime::lua::Reference table;
    return table;
}

// Appends one event if the scripts that gave `id` still run, and drops it silently otherwise. The
// id is written last, so a `callbackId` already set in `vo` is overwritten. `Vo` is deduced from
// the queue alone, which lets callers pass a braced payload such as `{.value0 = 3}` or nothing at
// all.
template <class Vo>
void Enqueue(std::vector<Vo>& queue, CallbackId id, Vo vo = {}) {
    if (id.IsCurrent()) {
        queue.emplace_back(std::move(vo)).callbackId = id;
    }
}

}  // namespace

CallBackManager::CallBackManager()
    : Singleton(true, LightQz::eGameSingletonDeclare::eCallbackMgr, LightQz::eGameSingletonDeclare::eCallbackMgr) {}

CallBackManager& CallBackManager::Inst() {
    static CallBackManager instance;
    return instance;
}

void CallBackManager::SingletonUpdate(double /*fTime*/, float /*fDTime*/) {
    ExecuteAction();
}

// Raising the run number makes the ids kept by the bridges stale. For example, id 7 given in run 1
// remembers run 1; after this call `s_run` is 2, so its events are dropped, while a new id 7 from
// the restarted scripts remembers run 2 and passes. The queues must be emptied as well, because a
// queued event holds just the plain number and its run can no longer be checked.
void CallBackManager::ResetData() {
    CallBackQueues::Get() = {};
    ++CallbackId::s_run;
}

// Looks the table up again when the cached reference is absent. Without a current Lua state the
// result is an absent reference, not an error.
runtime::lua::Reference CallBackManager::_LuaCallBackMgr() {
    if (!CachedCallBackTable() && LightQz::LuaSingleton::CurrentState() != nullptr) {
        RegLuaTable();
    }
    return CachedCallBackTable();
}

void CallBackManager::Set_LuaCallBackMgr(runtime::lua::Reference table) {
    CachedCallBackTable() = std::move(table);
}

// Replaces the cached reference even if it is still present, so it also picks up a table that the
// scripts have put under the global name since the last fetch.
void CallBackManager::RegLuaTable() {
    CachedCallBackTable() = LightQz::LuaSingleton::RequireState().Global("LuaCallBackMgr");
}

void CallBackManager::CallVoidDelegate(CallbackId id, VoidDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._voidDelegateDic, id, std::move(vo));
}

// The parent id that gets queued is the one inside `vo`.
void CallBackManager::CallVoidDelegateTwo(CallbackId id, int32_t /*parentId*/, VoidDelegateVo vo) {
    CallVoidDelegate(id, vo);
}

void CallBackManager::CallOnMouse(CallbackId id, OnMouseVo vo) {
    Enqueue(CallBackQueues::Get()._onMouseDic, id, std::move(vo));
}

void CallBackManager::CallLogicCheck(CallbackId id, LogicCheckVo vo) {
    Enqueue(CallBackQueues::Get()._logicCheckDic, id, std::move(vo));
}

void CallBackManager::CallBoolDelegate(CallbackId id, BoolDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._boolDelegateDic, id, std::move(vo));
}

void CallBackManager::CallFloatDelegate(CallbackId id, FloatDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._floatDelegateDic, id, std::move(vo));
}

// Does the work of `Enqueue` by hand, because this value object names its id field `callId`
// instead of `callbackId`.
void CallBackManager::CallFloat2Delegate(CallbackId id, Float2DelegateVo vo) {
    if (id.IsCurrent()) {
        CallBackQueues::Get()._float2DelegateDic.emplace_back(vo).callId = id;
    }
}

void CallBackManager::CallObjectDelegate(CallbackId id, ObjectDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._objectDelegateDic, id, std::move(vo));
}

void CallBackManager::CallKeyCodeDelegate(CallbackId id, KeyCodeDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._keyCodeDelegateDic, id, std::move(vo));
}

void CallBackManager::CallOnUIResourceLoaded(CallbackId id, OnUIResourceLoadedVo vo) {
    Enqueue(CallBackQueues::Get()._onUIResourceLoadedDic, id, std::move(vo));
}

void CallBackManager::CallOnLoadComplete(CallbackId id, LoadCompleteVo vo) {
    Enqueue(CallBackQueues::Get()._loadCompleteDic, id, std::move(vo));
}

void CallBackManager::CallIntArrComplete(CallbackId id, IntArrVo vo) {
    Enqueue(CallBackQueues::Get()._intArrDic, id, std::move(vo));
}

// Compares the whole list by length, order and content: a `vo` with {4, 10, 2} removes each queued
// {4, 10, 2} but leaves {4, 10}. The remaining events keep their order.
void CallBackManager::DropIntArrComplete(const IntArrVo& vo) {
    std::erase_if(CallBackQueues::Get()._intArrDic,
                  [&vo](const IntArrVo& queued) { return queued.value0 == vo.value0; });
}

void CallBackManager::CallTranslateDelegate(CallbackId id, TranslateDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._translateDelegateDic, id, std::move(vo));
}

void CallBackManager::CallOnVoiceDelegate(CallbackId id, VoiceDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._onVoiceDelegateDic, id, std::move(vo));
}

void CallBackManager::CallItemClick(CallbackId id, ItemClickVo vo) {
    Enqueue(CallBackQueues::Get()._itemClickDic, id, std::move(vo));
}

void CallBackManager::CallTitleItemClick(CallbackId id, TitleItemClickVo vo) {
    Enqueue(CallBackQueues::Get()._titleItemClickDic, id, std::move(vo));
}

void CallBackManager::CallOnElementBeAttacked(CallbackId id, OnElementBeAttackedVo vo) {
    Enqueue(CallBackQueues::Get()._onElementBeAttackedDic, id, std::move(vo));
}

void CallBackManager::CallOnElementConfigTime(CallbackId id, OnElementConfigTimeVo vo) {
    Enqueue(CallBackQueues::Get()._onElementConfigTimeVoDic, id, std::move(vo));
}

// Item initialisations wait in `_onInt4EventDic`, despite the different name.
void CallBackManager::CallItemInit(CallbackId id, IntParamTwoVo vo) {
    Enqueue(CallBackQueues::Get()._onInt4EventDic, id, vo);
}

// The map is keyed by the id's number, so two key events for id 5 leave one entry with the values
// of the second.
void CallBackManager::CallOnKeyEvent(CallbackId id, OnKeyEventVo vo) {
    if (id.IsCurrent()) {
        CallBackQueues::Get()._onKeyEventDic[id] = vo;
    }
}

// With no payload argument, `Enqueue` makes a default value object and fills in just the id. The
// other operations that take an id alone work the same way.
void CallBackManager::CallOnAEventEnd(CallbackId id) {
    Enqueue(CallBackQueues::Get()._onAEventEndDic, id);
}

void CallBackManager::CallOnAEventInterrupt(CallbackId id) {
    Enqueue(CallBackQueues::Get()._onAEventInterruptDic, id);
}

void CallBackManager::CallOnFinished(CallbackId id) {
    Enqueue(CallBackQueues::Get()._onFinishedDic, id);
}

void CallBackManager::CallOnScreenResize(CallbackId id) {
    Enqueue(CallBackQueues::Get()._onScreenResizeDic, id);
}

void CallBackManager::CallEventCallback(CallbackId id) {
    Enqueue(CallBackQueues::Get()._eventCallbackDic, id);
}

void CallBackManager::CallOnReposition(CallbackId id) {
    Enqueue(CallBackQueues::Get()._onRepositionDic, id);
}

void CallBackManager::CallPagehandler(CallbackId id) {
    Enqueue(CallBackQueues::Get()._pagehandlerDic, id);
}

void CallBackManager::CallOnNotifyStandardDelegate(CallbackId id) {
    Enqueue(CallBackQueues::Get()._notifyStandardDelegateDic, id);
}

void CallBackManager::CallOnDragStartNotification(CallbackId id) {
    Enqueue(CallBackQueues::Get()._onDragStartNotificationDic, id);
}

void CallBackManager::CallOnDragFinishedNotification(CallbackId id) {
    Enqueue(CallBackQueues::Get()._onDragFinishedNotificationDic, id);
}

void CallBackManager::CallTabSelectHandler(CallbackId id, int32_t index) {
    Enqueue(CallBackQueues::Get()._tabSelectHandlerDic, id, {.value0 = index});
}

void CallBackManager::CallOnEngineSoundPlayEnd(CallbackId id, int32_t soundHandle) {
    Enqueue(CallBackQueues::Get()._onEngineSoundPlayEndDic, id, {.value0 = soundHandle});
}

void CallBackManager::CallStringDelegate(CallbackId id, std::string text) {
    Enqueue(CallBackQueues::Get()._stringDelegateDic, id, {.param = std::move(text)});
}

void CallBackManager::CallOnDragingNotification(CallbackId id, runtime::Vec2 value0, runtime::Vec2 value1) {
    Enqueue(CallBackQueues::Get()._onDragingNotification, id, {.value0 = value0, .value1 = value1});
}

void CallBackManager::CallOnInitedDisplayObject(CallbackId id, uint32_t displayHandle) {
    Enqueue(CallBackQueues::Get()._onInitedDisplayObjectDic, id, {.value0 = displayHandle});
}

void CallBackManager::CallOnDestroyDisplayObjectDic(CallbackId id, uint32_t displayHandle) {
    Enqueue(CallBackQueues::Get()._onDestroyDisplayObjectDic, id, {.value0 = displayHandle});
}

void CallBackManager::CallOnPlayCombineCom(CallbackId id, ElementCombineLocationData combine) {
    Enqueue(CallBackQueues::Get()._onPlayCombineComDic, id, {.value0 = combine});
}

// Lua gets `m_tcType` before `m_iFingerId` and `m_touchEvent` before `m_iOutCollideFingerID`,
// unlike the field order of `OnTouchVo`, so keep this order in step with the Lua function. The
// `id` argument is what Lua receives; `vo.callbackId` is ignored.
void CallBackManager::CallOnTouch(CallbackId id, const OnTouchVo& vo) {
    if (id.IsCurrent()) {
        _LuaCallBackMgr().CallField("ForceCallOnTouch", id, vo.m_handle, vo.m_uData, vo.m_strDebug, vo.m_tcType,
                                    vo.m_iFingerId, vo.m_touchEvent, vo.m_iOutCollideFingerID, vo.value1, vo.value2,
                                    vo.value3, vo.value4);
    }
}

// This event carries no callback id, hence there is no run check.
void CallBackManager::CallOnBackButtonClick() {
    _LuaCallBackMgr().CallField("ForceCallOnBackButtonClick");
}

void CallBackManager::CallOnListLoadComplete(CallbackId id, const ListLoadCompleteVo& vo) {
    if (!id.IsCurrent()) {
        return;
    }
    // A scrolling list reports an empty list for each item that appears or disappears, which must not allocate.
    static const runtime::Value emptyList = runtime::Value::Pack(std::vector<int32_t>());
    // A non-empty list is packed anew for each call, while all empty ones share the value made by
    // the first call that gets this far.
    const runtime::Value list = vo.value0.empty() ? emptyList : runtime::Value::Pack(vo.value0);
    _LuaCallBackMgr().CallField("CallListLoadComplete", id, list, vo.end);
}

// The vector is split into numbers, so the Lua function takes four arguments: the id, x, y and z.
void CallBackManager::CallOnMoveEnd(CallbackId id, runtime::Vec3 position) {
    if (id.IsCurrent()) {
        _LuaCallBackMgr().CallField("CallOnMoveEndDicWithOutDelay", id, position.x, position.y, position.z);
    }
}

}  // namespace luaBridge
