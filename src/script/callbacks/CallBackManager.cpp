#include "script/callbacks/CallBackManager.h"

#include "kernel/core/SingletonDeclare.h"
#include "runtime/lua/State.h"
#include "script/callbacks/CallBackQueues.h"
#include "script/state/LuaSingleton.h"

namespace luaBridge {
namespace {

runtime::lua::Reference& CachedCallBackTable() {
    static runtime::lua::Reference table;
    return table;
}

template <class Vo>
void Enqueue(std::vector<Vo>& queue, int32_t id, Vo&& vo) {
    queue.emplace_back(std::move(vo)).callbackId = id;
}

}  // namespace

CallBackManager::CallBackManager()
    : Singleton(true, LightQz::eGameSingletonDeclare::eCallbackMgr, LightQz::eGameSingletonDeclare::eCallbackMgr) {}

CallBackManager& CallBackManager::Inst() {
    static CallBackManager instance;
    return instance;
}

void CallBackManager::SingletonUpdate(float /*fTime*/, float /*fDTime*/) {
    ExecuteAction();
}

void CallBackManager::ResetData() {
    CallBackQueues::Get() = {};
}

runtime::lua::Reference CallBackManager::_LuaCallBackMgr() {
    if (!CachedCallBackTable() && LightQz::LuaSingleton::CurrentState() != nullptr) {
        RegLuaTable();
    }
    return CachedCallBackTable();
}

void CallBackManager::Set_LuaCallBackMgr(runtime::lua::Reference table) {
    CachedCallBackTable() = std::move(table);
}

void CallBackManager::RegLuaTable() {
    CachedCallBackTable() = LightQz::LuaSingleton::RequireState().Global("LuaCallBackMgr");
}

void CallBackManager::CallVoidDelegate(int32_t id, VoidDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._voidDelegateDic, id, std::move(vo));
}

void CallBackManager::CallVoidDelegateTwo(int32_t id, int32_t /*parentId*/, VoidDelegateVo vo) {
    CallVoidDelegate(id, vo);
}

void CallBackManager::CallOnMouse(int32_t id, OnMouseVo vo) {
    Enqueue(CallBackQueues::Get()._onMouseDic, id, std::move(vo));
}

void CallBackManager::CallLogicCheck(int32_t id, LogicCheckVo vo) {
    Enqueue(CallBackQueues::Get()._logicCheckDic, id, std::move(vo));
}

void CallBackManager::CallBoolDelegate(int32_t id, BoolDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._boolDelegateDic, id, std::move(vo));
}

void CallBackManager::CallFloatDelegate(int32_t id, FloatDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._floatDelegateDic, id, std::move(vo));
}

void CallBackManager::CallFloat2Delegate(int32_t id, Float2DelegateVo vo) {
    CallBackQueues::Get()._float2DelegateDic.emplace_back(vo).callId = id;
}

void CallBackManager::CallObjectDelegate(int32_t id, ObjectDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._objectDelegateDic, id, std::move(vo));
}

void CallBackManager::CallKeyCodeDelegate(int32_t id, KeyCodeDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._keyCodeDelegateDic, id, std::move(vo));
}

void CallBackManager::CallOnUIResourceLoaded(int32_t id, OnUIResourceLoadedVo vo) {
    Enqueue(CallBackQueues::Get()._onUIResourceLoadedDic, id, std::move(vo));
}

void CallBackManager::CallOnLoadComplete(int32_t id, LoadCompleteVo vo) {
    Enqueue(CallBackQueues::Get()._loadCompleteDic, id, std::move(vo));
}

void CallBackManager::CallIntArrComplete(int32_t id, IntArrVo vo) {
    Enqueue(CallBackQueues::Get()._intArrDic, id, std::move(vo));
}

void CallBackManager::DropIntArrComplete(const IntArrVo& vo) {
    std::erase_if(CallBackQueues::Get()._intArrDic,
                  [&vo](const IntArrVo& queued) { return queued.value0 == vo.value0; });
}

void CallBackManager::CallTranslateDelegate(int32_t id, TranslateDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._translateDelegateDic, id, std::move(vo));
}

void CallBackManager::CallOnVoiceDelegate(int32_t id, VoiceDelegateVo vo) {
    Enqueue(CallBackQueues::Get()._onVoiceDelegateDic, id, std::move(vo));
}

void CallBackManager::CallItemClick(int32_t id, ItemClickVo vo) {
    Enqueue(CallBackQueues::Get()._itemClickDic, id, std::move(vo));
}

void CallBackManager::CallTitleItemClick(int32_t id, TitleItemClickVo vo) {
    Enqueue(CallBackQueues::Get()._titleItemClickDic, id, std::move(vo));
}

void CallBackManager::CallOnElementBeAttacked(int32_t id, OnElementBeAttackedVo vo) {
    Enqueue(CallBackQueues::Get()._onElementBeAttackedDic, id, std::move(vo));
}

void CallBackManager::CallOnElementConfigTime(int32_t id, OnElementConfigTimeVo vo) {
    Enqueue(CallBackQueues::Get()._onElementConfigTimeVoDic, id, std::move(vo));
}

void CallBackManager::CallItemInit(IntParamTwoVo vo) {
    CallBackQueues::Get()._onInt4EventDic.push_back(vo);
}

void CallBackManager::CallOnKeyEvent(int32_t id, OnKeyEventVo vo) {
    CallBackQueues::Get()._onKeyEventDic[id] = vo;
}

void CallBackManager::CallOnAEventEnd(int32_t id) {
    CallBackQueues::Get()._onAEventEndDic.push_back({id});
}

void CallBackManager::CallOnAEventInterrupt(int32_t id) {
    CallBackQueues::Get()._onAEventInterruptDic.push_back({id});
}

void CallBackManager::CallOnFinished(int32_t id) {
    CallBackQueues::Get()._onFinishedDic.push_back({id});
}

void CallBackManager::CallOnScreenResize(int32_t id) {
    CallBackQueues::Get()._onScreenResizeDic.push_back({id});
}

void CallBackManager::CallEventCallback(int32_t id) {
    CallBackQueues::Get()._eventCallbackDic.push_back({id});
}

void CallBackManager::CallOnReposition(int32_t id) {
    CallBackQueues::Get()._onRepositionDic.push_back({id});
}

void CallBackManager::CallPagehandler(int32_t id) {
    CallBackQueues::Get()._pagehandlerDic.push_back({id});
}

void CallBackManager::CallOnNotifyStandardDelegate(int32_t id) {
    CallBackQueues::Get()._notifyStandardDelegateDic.push_back({id});
}

void CallBackManager::CallOnDragStartNotification(int32_t id) {
    CallBackQueues::Get()._onDragStartNotificationDic.push_back({id});
}

void CallBackManager::CallOnDragFinishedNotification(int32_t id) {
    CallBackQueues::Get()._onDragFinishedNotificationDic.push_back({id});
}

void CallBackManager::CallTabSelectHandler(int32_t id, int32_t index) {
    CallBackQueues::Get()._tabSelectHandlerDic.push_back({id, index});
}

void CallBackManager::CallOnEngineSoundPlayEnd(int32_t id, int32_t soundHandle) {
    CallBackQueues::Get()._onEngineSoundPlayEndDic.push_back({id, soundHandle});
}

void CallBackManager::CallStringDelegate(int32_t id, std::string text) {
    CallBackQueues::Get()._stringDelegateDic.push_back({id, std::move(text)});
}

void CallBackManager::CallOnDragingNotification(int32_t id, runtime::Vec2 value0, runtime::Vec2 value1) {
    CallBackQueues::Get()._onDragingNotification.push_back({id, value0, value1});
}

void CallBackManager::CallOnInitedDisplayObject(int32_t id, uint32_t displayHandle) {
    CallBackQueues::Get()._onInitedDisplayObjectDic.push_back({id, displayHandle});
}

void CallBackManager::CallOnDestroyDisplayObjectDic(int32_t id, uint32_t displayHandle) {
    CallBackQueues::Get()._onDestroyDisplayObjectDic.push_back({id, displayHandle});
}

void CallBackManager::CallOnPlayCombineCom(int32_t id, ElementCombineLocationData combine) {
    CallBackQueues::Get()._onPlayCombineComDic.push_back({id, combine});
}

void CallBackManager::CallOnTouch(int32_t id, const OnTouchVo& vo) {
    _LuaCallBackMgr().CallField("ForceCallOnTouch", id, vo.m_handle, vo.m_uData, vo.m_strDebug, vo.m_tcType,
                                vo.m_iFingerId, vo.m_touchEvent, vo.m_iOutCollideFingerID, vo.value1, vo.value2,
                                vo.value3, vo.value4);
}

void CallBackManager::CallOnBackButtonClick() {
    _LuaCallBackMgr().CallField("ForceCallOnBackButtonClick");
}

void CallBackManager::CallOnListLoadComplete(int32_t id, const ListLoadCompleteVo& vo) {
    // A scrolling list reports an empty list for each item that appears or disappears, which must not allocate.
    static const runtime::Value emptyList = runtime::Value::Pack(std::vector<int32_t>());
    const runtime::Value list = vo.value0.empty() ? emptyList : runtime::Value::Pack(vo.value0);
    _LuaCallBackMgr().CallField("CallListLoadComplete", id, list, vo.end);
}

void CallBackManager::CallOnMoveEnd(int32_t id, runtime::Vec3 position) {
    _LuaCallBackMgr().CallField("CallOnMoveEndDicWithOutDelay", id, position.x, position.y, position.z);
}

}  // namespace luaBridge
