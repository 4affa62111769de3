#pragma once

#include "kernel/core/Singleton.h"
#include "script/callbacks/CallBackVo.h"
#include "script/callbacks/CallbackId.h"

namespace runtime::lua {
class Reference;
}

namespace luaBridge {

/// Carries engine events to the scripts. A script that wants an event passes a callback id to a bridge; the bridge
/// keeps it and calls one of the operations below when the event happens. They do nothing if the scripts have been
/// restarted since. Once per logic frame each non-empty queue goes to one function of the Lua table `LuaCallBackMgr`.
/// Events of one kind keep their order; the order between kinds is fixed (see CallBackFlush.cpp). Main thread only.
class CallBackManager : public LightQz::Singleton {
public:
    /// Created on first use. The start-up steps register it with the frame driver once Lua is up; events may be queued
    /// before that.
    static CallBackManager& Inst();

    void InitSingleton() override {}
    void UnInitSingleton() override {}
    void SingletonUpdate(double fTime, float fDTime) override;

    /// Delivers all queues. Without a Lua state it keeps them. If a kind fails, its events are lost, the error reaches
    /// the caller and the later kinds stay queued.
    void ExecuteAction();
    /// Drops everything that is queued, and from now on all events for the callback ids that have been given so far.
    /// `LuaSingleton` calls it when the scripts have ended.
    static void ResetData();

    /// The Lua table `LuaCallBackMgr`, fetched on first use in each Lua state. It is absent if there is none.
    static runtime::lua::Reference _LuaCallBackMgr();
    static void Set_LuaCallBackMgr(runtime::lua::Reference table);
    /// Fetches the table again from the current Lua state.
    static void RegLuaTable();

    // These queue the value object with `id` as its callback id.
    static void CallVoidDelegate(CallbackId id, VoidDelegateVo vo);
    static void CallVoidDelegateTwo(CallbackId id, int32_t parentId, VoidDelegateVo vo);  // ignores parentId
    static void CallOnMouse(CallbackId id, OnMouseVo vo);
    static void CallLogicCheck(CallbackId id, LogicCheckVo vo);
    static void CallBoolDelegate(CallbackId id, BoolDelegateVo vo);
    static void CallFloatDelegate(CallbackId id, FloatDelegateVo vo);
    static void CallFloat2Delegate(CallbackId id, Float2DelegateVo vo);
    static void CallObjectDelegate(CallbackId id, ObjectDelegateVo vo);
    static void CallKeyCodeDelegate(CallbackId id, KeyCodeDelegateVo vo);
    static void CallOnUIResourceLoaded(CallbackId id, OnUIResourceLoadedVo vo);
    static void CallOnLoadComplete(CallbackId id, LoadCompleteVo vo);
    static void CallIntArrComplete(CallbackId id, IntArrVo vo);
    /// Withdraws the queued events of that kind with these values, whatever their callback ids are.
    static void DropIntArrComplete(const IntArrVo& vo);
    static void CallTranslateDelegate(CallbackId id, TranslateDelegateVo vo);
    static void CallOnVoiceDelegate(CallbackId id, VoiceDelegateVo vo);
    static void CallItemClick(CallbackId id, ItemClickVo vo);
    static void CallTitleItemClick(CallbackId id, TitleItemClickVo vo);
    static void CallOnElementBeAttacked(CallbackId id, OnElementBeAttackedVo vo);
    static void CallOnElementConfigTime(CallbackId id, OnElementConfigTimeVo vo);
    static void CallItemInit(CallbackId id, IntParamTwoVo vo);
    /// Replaces an earlier key event with the same id.
    static void CallOnKeyEvent(CallbackId id, OnKeyEventVo vo);

    // These queue an event made of their arguments.
    static void CallOnAEventEnd(CallbackId id);
    static void CallOnAEventInterrupt(CallbackId id);
    static void CallOnFinished(CallbackId id);
    static void CallOnScreenResize(CallbackId id);
    static void CallEventCallback(CallbackId id);
    static void CallOnReposition(CallbackId id);
    static void CallPagehandler(CallbackId id);
    static void CallOnNotifyStandardDelegate(CallbackId id);
    static void CallOnDragStartNotification(CallbackId id);
    static void CallOnDragFinishedNotification(CallbackId id);
    static void CallTabSelectHandler(CallbackId id, int32_t index);
    static void CallOnEngineSoundPlayEnd(CallbackId id, int32_t soundHandle);
    static void CallStringDelegate(CallbackId id, std::string text);
    static void CallOnDragingNotification(CallbackId id, runtime::Vec2 value0, runtime::Vec2 value1);
    static void CallOnInitedDisplayObject(CallbackId id, uint32_t displayHandle);
    static void CallOnDestroyDisplayObjectDic(CallbackId id, uint32_t displayHandle);
    static void CallOnPlayCombineCom(CallbackId id, ElementCombineLocationData combine);

    // These call Lua at once. A missing function or a Lua error is thrown to the caller.
    static void CallOnTouch(CallbackId id, const OnTouchVo& vo);
    static void CallOnBackButtonClick();
    /// Lua gets a copy of `value0` as a list object, which it reads with `Count` and from index 0.
    static void CallOnListLoadComplete(CallbackId id, const ListLoadCompleteVo& vo);
    static void CallOnMoveEnd(CallbackId id, runtime::Vec3 position);

private:
    CallBackManager();
};

}  // namespace luaBridge
