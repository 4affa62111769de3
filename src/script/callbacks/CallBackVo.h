#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "runtime/math/Vectors.h"

// The value objects that CallBackManager queues for Lua, one per event. They hold only numbers and strings. The
// queueing operation sets `callbackId`, so a producer names only the payload: `{.value0 = componentId}`.

namespace luaBridge {

/// An event without payload.
struct DelegateBaseVo {
    int32_t callbackId = 0;
};
using OnAEventEndVo = DelegateBaseVo;
using OnAEventInterruptVo = DelegateBaseVo;
using OnUIResourceLoadedVo = DelegateBaseVo;
using NotifyStandardDelegateVo = DelegateBaseVo;
using VoiceDelegateVo = DelegateBaseVo;

/// An event with one value.
template <class T>
struct OneValueVo {
    int32_t callbackId = 0;
    T value0{};
};
using TabSelectHandlerVo = OneValueVo<int32_t>;           // index of the selected tab
using EngineSoundPlayEndVo = OneValueVo<int32_t>;         // sound handle
using OnInitedDisplayObjectVo = OneValueVo<uint32_t>;     // display object handle
using OnDestroyDisplayObjectVo = OneValueVo<uint32_t>;    // display object handle
using OnMoveEndVo = OneValueVo<runtime::Vec3>;            // end position
using LoadCompleteVo = OneValueVo<std::vector<int32_t>>;  // instance handles of the loaded UI, or the call id
using IntArrVo = OneValueVo<std::vector<int32_t>>;        // for a cut-scene UI: UI id, instance handle, logic id

/// An event with two values.
template <class T0, class T1>
struct TwoValueVo {
    int32_t callbackId = 0;
    T0 value0{};
    T1 value1{};
};
using VoidDelegateVo = TwoValueVo<int32_t, int32_t>;     // component id (or id of the dragged item), parent id
using BoolDelegateVo = TwoValueVo<int32_t, bool>;        // component id, state
using FloatDelegateVo = TwoValueVo<int32_t, float>;      // component id, value
using ObjectDelegateVo = TwoValueVo<int32_t, int32_t>;   // component id, value
using KeyCodeDelegateVo = TwoValueVo<int32_t, int32_t>;  // component id, key code
using LogicCheckVo = TwoValueVo<float, float>;
using DragingNotificationVo = TwoValueVo<runtime::Vec2, runtime::Vec2>;  // one drag step

/// The initialisation of a list item.
struct IntParamTwoVo {
    int32_t callbackId = 0;
    int32_t param1 = 0;
    int32_t param2 = 0;
};

/// A click position, or a rotation delta and the current angle.
struct Float2DelegateVo {
    int32_t callId = 0;
    float value1 = 0;
    float value2 = 0;
};

/// A result that is a string.
struct StringDelegateVo {
    int32_t callbackId = 0;
    std::string param{};
};

/// What a list grid reports after a refresh step.
struct ListLoadCompleteVo {
    int32_t callbackId = 0;
    std::vector<int32_t> value0{};  // instance handles of the refreshed items, or indices of shown or hidden items
    int32_t end = 0;
};

/// A click on an entry of a tree.
struct ItemClickVo {
    int32_t callbackId = 0;
    float offset = 0;
    std::string id{};
    std::string parentID{};
    std::string name{};
};
using TitleItemClickVo = ItemClickVo;

/// Identifies a running element combine.
struct ElementCombineLocationData {
    int32_t _uElementCombineID = 0;
    uint32_t _uHandleID = 0;
};
using ElementCombineLocationVo = OneValueVo<ElementCombineLocationData>;  // a combine that finished

/// A hit of one track of an element combine.
struct OnElementBeAttackedVo {
    int32_t callbackId = 0;
    uint32_t value0 = 0;  // engine handle of the combine
    ElementCombineLocationData value1{};
    int32_t value2 = 0;  // track index
    int32_t value3 = 0;  // track kind, an eElementType
};
using OnElementConfigTimeVo = OnElementBeAttackedVo;

/// One touch of a registered touch area.
struct OnTouchVo {
    int32_t callbackId = 0;
    uint32_t m_handle = 0;
    uint32_t m_uData = 0;
    std::string m_strDebug{};
    int32_t m_iFingerId = 0;
    int32_t m_iOutCollideFingerID = 0;
    int32_t m_tcType = 3;
    int32_t m_touchEvent = 0;
    runtime::Vec3 value1{};
    runtime::Vec3 value2{};
    double value3 = 0;
    float value4 = 0;
};

/// One mouse event.
struct OnMouseVo {
    int32_t callbackId = 0;
    uint32_t m_handle = 0;
    uint32_t m_uData = 0;
    std::string m_strDebug{};
    bool m_bRight = false;
    bool m_bLeft = false;
    bool m_bZoom = false;
    int32_t m_MS = 1;
    int32_t m_MouseEvent = 0;
    runtime::Vec3 value1{};
    runtime::Vec3 value2{};
    float value3 = 0;
    float value4 = 0;
    float value5 = 0;
};

/// One key event.
struct OnKeyEventVo {
    int32_t callbackId = 0;
    float value1 = 0;
    float value2 = 0;
};

/// The result of a speech-to-text request.
struct TranslateDelegateVo {
    int32_t callbackId = 0;
    uint32_t value0 = 0;   // voice message id, high half
    uint32_t value1 = 0;   // voice message id, low half
    int32_t value2 = 0;    // channel id
    std::string value3{};  // the recognised text
    uint32_t value4 = 0;   // private-chat id, high half
    uint32_t value5 = 0;   // private-chat id, low half
};

}  // namespace luaBridge
