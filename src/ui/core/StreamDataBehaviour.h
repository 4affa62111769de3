#pragma once

#include <cstdint>
#include <unordered_map>

#include "runtime/scene/Component.h"
#include "script/callbacks/CallbackId.h"

namespace LightQz {

/// Base of every UI component. Its statics map nodes to the callback ids that Lua registered for each kind of event:
/// the Lua bridges fill them, and the event dispatchers read them.
class StreamDataBehaviour : public runtime::Behaviour {
public:
    /// Maps the instance id of a node to a callback id.
    using CallbackIds = std::unordered_map<int32_t, luaBridge::CallbackId>;

    /// Sets s_UserID to the node's id in the map, or to none. A dispatcher calls it before it calls the handlers.
    static void SelectUserID(const CallbackIds& ids, const runtime::Node& node);
    /// Empties all maps. For tests.
    static void ResetCallbackIds();
    static void Describe(runtime::TypeInfo<StreamDataBehaviour>& type);

    /// The callback id of the event that is being delivered.
    static inline luaBridge::CallbackId s_UserID;
    static inline CallbackIds s_DicSubmitID, s_DicBeforeClickID, s_DicClickID, s_DicAfterClickID, s_DicDoubleClickID,
        s_DicDragID, s_DicPressID, s_DicTooltipID, s_DicKey, s_DicDrop, s_DicDragEnd, s_DicDragOut, s_DicDragOver,
        s_DicDragStart, s_DicProgressFiniish, s_DicScroll, s_DicSelect, s_DicHover, s_DicTouch, s_DicTouchPress,
        s_DicTouchDragged, s_DicReposition, s_DicPopListChange, s_DicFinish, s_Dictoggle, s_DicTextLabelChange,
        s_DicSliderChange, s_DicCheckChange;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::StreamDataBehaviour>();
