#pragma once

#include <map>
#include <vector>

#include "script/callbacks/CallBackVo.h"

namespace luaBridge {

/// The events that wait for the next logic frame, one queue per kind, each in arrival order. CallBackManager's
/// operations append to them and its flush empties them.
struct CallBackQueues {
    static CallBackQueues& Get() {
        static CallBackQueues queues;
        return queues;
    }

    std::vector<VoidDelegateVo> _voidDelegateDic;
    std::vector<IntParamTwoVo> _onInt4EventDic;
    std::vector<OnMouseVo> _onMouseDic;
    std::vector<OnAEventEndVo> _onAEventEndDic;
    std::vector<OnElementBeAttackedVo> _onElementBeAttackedDic;
    std::vector<OnElementConfigTimeVo> _onElementConfigTimeVoDic;
    std::vector<ElementCombineLocationVo> _onPlayCombineComDic;
    std::vector<LogicCheckVo> _logicCheckDic;
    std::vector<BoolDelegateVo> _boolDelegateDic;
    std::vector<FloatDelegateVo> _floatDelegateDic;
    std::vector<Float2DelegateVo> _float2DelegateDic;
    std::vector<ObjectDelegateVo> _objectDelegateDic;
    std::vector<KeyCodeDelegateVo> _keyCodeDelegateDic;
    std::vector<DelegateBaseVo> _onFinishedDic;
    std::vector<DelegateBaseVo> _onScreenResizeDic;
    std::vector<OnUIResourceLoadedVo> _onUIResourceLoadedDic;
    std::vector<ItemClickVo> _itemClickDic;
    std::vector<TitleItemClickVo> _titleItemClickDic;
    std::vector<DelegateBaseVo> _eventCallbackDic;
    std::vector<DelegateBaseVo> _onRepositionDic;
    std::vector<TabSelectHandlerVo> _tabSelectHandlerDic;
    std::vector<DelegateBaseVo> _pagehandlerDic;
    std::vector<EngineSoundPlayEndVo> _onEngineSoundPlayEndDic;
    std::vector<LoadCompleteVo> _loadCompleteDic;
    std::vector<IntArrVo> _intArrDic;
    std::vector<NotifyStandardDelegateVo> _notifyStandardDelegateDic;
    std::vector<DelegateBaseVo> _onDragStartNotificationDic;
    std::vector<DelegateBaseVo> _onDragFinishedNotificationDic;
    std::vector<DragingNotificationVo> _onDragingNotification;
    std::vector<OnInitedDisplayObjectVo> _onInitedDisplayObjectDic;
    std::vector<OnAEventInterruptVo> _onAEventInterruptDic;
    std::vector<StringDelegateVo> _stringDelegateDic;
    std::vector<TranslateDelegateVo> _translateDelegateDic;
    std::vector<VoiceDelegateVo> _onVoiceDelegateDic;

    // The flush delivers these, but CallBackManager's operations pass the three kinds to Lua at once instead.
    std::vector<OnTouchVo> _onTouchDic;
    std::vector<ListLoadCompleteVo> _listloadCompleteDic;
    std::vector<OnMoveEndVo> _onMoveEndDic;

    // Lua has no function for these two kinds, so only ResetData empties them.
    std::map<int32_t, OnKeyEventVo> _onKeyEventDic;  // by callback id
    std::vector<OnDestroyDisplayObjectVo> _onDestroyDisplayObjectDic;
};

}  // namespace luaBridge
