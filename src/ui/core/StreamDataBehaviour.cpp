/*
 * Selects the Lua callback id for the event being delivered, and clears the maps that hold these
 * ids. The selected id is shared static state, so it stands until the next selection or reset.
 */
#include "ui/core/StreamDataBehaviour.h"

#include "runtime/scene/Node.h"

template const runtime::Type& runtime::TypeOf<LightQz::StreamDataBehaviour>();

namespace LightQz {

static const runtime::Described<StreamDataBehaviour> describedStreamDataBehaviour;

void StreamDataBehaviour::Describe(runtime::TypeInfo<StreamDataBehaviour>& type) {
    type.Name("LightQz.CommonSystem.UICommon.StreamDataBehaviour").Base<Behaviour>();
}

void StreamDataBehaviour::SelectUserID(const CallbackIds& ids, const runtime::Node& node) {
    const auto found = ids.find(node.Id());
    // A node without an entry must overwrite the id as well, or its handlers would see the one
    // left by the previous event.
    s_UserID = found != ids.end() ? found->second : luaBridge::CallbackId();
}

void StreamDataBehaviour::ResetCallbackIds() {
    s_UserID = {};
    // The maps are listed by hand, so a new one has to be added here, or its entries survive the
    // reset.
    for (CallbackIds* ids :
         {&s_DicSubmitID,        &s_DicBeforeClickID, &s_DicClickID,       &s_DicAfterClickID, &s_DicDoubleClickID,
          &s_DicDragID,          &s_DicPressID,       &s_DicTooltipID,     &s_DicKey,          &s_DicDrop,
          &s_DicDragEnd,         &s_DicDragOut,       &s_DicDragOver,      &s_DicDragStart,    &s_DicProgressFiniish,
          &s_DicScroll,          &s_DicSelect,        &s_DicHover,         &s_DicTouch,        &s_DicTouchPress,
          &s_DicTouchDragged,    &s_DicReposition,    &s_DicPopListChange, &s_DicFinish,       &s_Dictoggle,
          &s_DicTextLabelChange, &s_DicSliderChange,  &s_DicCheckChange}) {
        ids->clear();
    }
}

}  // namespace LightQz
