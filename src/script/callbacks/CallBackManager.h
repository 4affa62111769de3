#pragma once

#include "kernel/core/Singleton.h"
#include "script/callbacks/CallBackVo.h"

namespace runtime::lua {
class Reference;
}

namespace luaBridge {

/// Carries engine events to the scripts. A script that wants an event passes a callback id to a bridge; the bridge
/// keeps it and calls one of the operations below when the event happens. Once per logic frame each non-empty queue
/// goes to one function of the Lua table `LuaCallBackMgr`. Events of one kind keep their order; the order between kinds
/// is fixed (see CallBackFlush.cpp). Main thread only.
class CallBackManager : public LightQz::Singleton {
public:
    /// Created on first use. The start-up steps register it with the frame driver once Lua is up; events may be queued
    /// before that.
    static CallBackManager& Inst();

    void InitSingleton() override {}
    void UnInitSingleton() override {}
    void SingletonUpdate(float fTime, float fDTime) override;

    /// Delivers all queues. Without a Lua state it keeps them. If a kind fails, its events are lost, the error reaches
    /// the caller and the later kinds stay queued.
    void ExecuteAction();
    /// Drops everything that is queued. A restart of the scripts calls it.
    static void ResetData();

    /// The Lua table `LuaCallBackMgr`, fetched on first use in each Lua state. It is absent if there is none.
    static runtime::lua::Reference _LuaCallBackMgr();
    static void Set_LuaCallBackMgr(runtime::lua::Reference table);
    /// Fetches the table again from the current Lua state.
    static void RegLuaTable();

    // These queue the value object with `id` as its callback id.
    static void CallVoidDelegate(int32_t id, VoidDelegateVo vo);
    static void CallVoidDelegateTwo(int32_t id, int32_t parentId, VoidDelegateVo vo);  // ignores parentId
    static void CallOnMouse(int32_t id, OnMouseVo vo);
    static void CallLogicCheck(int32_t id, LogicCheckVo vo);
    static void CallBoolDelegate(int32_t id, BoolDelegateVo vo);
    static void CallFloatDelegate(int32_t id, FloatDelegateVo vo);
    static void CallFloat2Delegate(int32_t id, Float2DelegateVo vo);
    static void CallObjectDelegate(int32_t id, ObjectDelegateVo vo);
    static void CallKeyCodeDelegate(int32_t id, KeyCodeDelegateVo vo);
    static void CallOnUIResourceLoaded(int32_t id, OnUIResourceLoadedVo vo);
    static void CallOnLoadComplete(int32_t id, LoadCompleteVo vo);
    static void CallIntArrComplete(int32_t id, IntArrVo vo);
    /// Withdraws the queued events of that kind with these values, whatever their callback ids are.
    static void DropIntArrComplete(const IntArrVo& vo);
    static void CallTranslateDelegate(int32_t id, TranslateDelegateVo vo);
    static void CallOnVoiceDelegate(int32_t id, VoiceDelegateVo vo);
    static void CallItemClick(int32_t id, ItemClickVo vo);
    static void CallTitleItemClick(int32_t id, TitleItemClickVo vo);
    static void CallOnElementBeAttacked(int32_t id, OnElementBeAttackedVo vo);
    static void CallOnElementConfigTime(int32_t id, OnElementConfigTimeVo vo);
    /// The caller has set the callback id.
    static void CallItemInit(IntParamTwoVo vo);
    /// Replaces an earlier key event with the same id.
    static void CallOnKeyEvent(int32_t id, OnKeyEventVo vo);

    // These queue an event made of their arguments.
    static void CallOnAEventEnd(int32_t id);
    static void CallOnAEventInterrupt(int32_t id);
    static void CallOnFinished(int32_t id);
    static void CallOnScreenResize(int32_t id);
    static void CallEventCallback(int32_t id);
    static void CallOnReposition(int32_t id);
    static void CallPagehandler(int32_t id);
    static void CallOnNotifyStandardDelegate(int32_t id);
    static void CallOnDragStartNotification(int32_t id);
    static void CallOnDragFinishedNotification(int32_t id);
    static void CallTabSelectHandler(int32_t id, int32_t index);
    static void CallOnEngineSoundPlayEnd(int32_t id, int32_t soundHandle);
    static void CallStringDelegate(int32_t id, std::string text);
    static void CallOnDragingNotification(int32_t id, runtime::Vec2 value0, runtime::Vec2 value1);
    static void CallOnInitedDisplayObject(int32_t id, uint32_t displayHandle);
    static void CallOnDestroyDisplayObjectDic(int32_t id, uint32_t displayHandle);
    static void CallOnPlayCombineCom(int32_t id, ElementCombineLocationData combine);

    // These call Lua at once. A missing function or a Lua error is thrown to the caller.
    static void CallOnTouch(int32_t id, const OnTouchVo& vo);
    static void CallOnBackButtonClick();
    /// Lua gets a copy of `value0` as a list object, which it reads with `Count` and from index 0.
    static void CallOnListLoadComplete(int32_t id, const ListLoadCompleteVo& vo);
    static void CallOnMoveEnd(int32_t id, runtime::Vec3 position);

private:
    CallBackManager();
};

}  // namespace luaBridge
