// The event cameras, their processing pass and the delivery of events.

#include "ui/input/UICamera.h"

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Log.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"
#include "runtime/platform/Device.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/input/UICameraState.h"

// Counterpart of an `extern template` declaration: the type object is instantiated here once for
// all users.
template const runtime::Type& runtime::TypeOf<LightQz::UICamera>();

namespace LightQz {
namespace {

const runtime::Described<UICamera> describedUICamera;

// A receiver may call `Notify` again while it handles an event. Once this many deliveries are
// under way, further ones are dropped, so receivers that notify one another cannot recurse without
// end.
constexpr int32_t kMaxNestedDeliveries = 11;

std::vector<UICamera*>& EnabledCameras() {
    // A local static is created on first use, so the list does not depend on the order in which
    // static objects are initialised.
    static std::vector<UICamera*> cameras;
    return cameras;
}

void SortCameras() {
    // The greatest depth comes first, and the lookups below return the first match, so the order
    // decides which camera wins. Equal depths keep their order. An entry without a camera counts
    // as depth 0.
    std::ranges::stable_sort(EnabledCameras(), std::greater(), [](UICamera* eventCamera) {
        const runtime::Camera* camera = eventCamera->cachedCamera();
        return camera != nullptr ? camera->depth : 0;
    });
}

void NotifyThroughNodes(std::string_view eventName, const runtime::Value& argument, std::string_view logPrefix) {
    // A receiver may run another hit test, which changes the list.
    const std::vector<runtime::Ref<runtime::Node>>& nodes = UICameraState::Get().s_throughCtrl;
    // Going by index and reading the size on each round stays valid when the list grows or
    // shrinks, which an iterator would not survive.
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        if (runtime::Node* node = nodes[i].Get()) {
            UICamera::Notify(node, eventName, argument);
            LDebug::Log(logPrefix, node->Name());
        }
    }
}

}  // namespace

UICameraState& UICameraState::Get() {
    static UICameraState state;
    return state;
}

void UICamera::Describe(runtime::TypeInfo<UICamera>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UICamera")
        .Base<StreamDataBehaviour>()
        .Field("eventType", &UICamera::eventType)
        .Field("evtsGoToColliders", &UICamera::evtsGoToColliders)
        .Field("evtReceiverMask", &UICamera::evtReceiverMask)
        .Field("processEventsIn", &UICamera::processEventsIn)
        .Field("debug", &UICamera::debug)
        .Field("useMouse", &UICamera::useMouse)
        .Field("useTouch", &UICamera::useTouch)
        .Field("allowMultiTouch", &UICamera::allowMultiTouch)
        .Field("useKeyboard", &UICamera::useKeyboard)
        .Field("useController", &UICamera::useController)
        .Field("stickyTooltip", &UICamera::stickyTooltip)
        .Field("tooltipDelay", &UICamera::tooltipDelay)
        .Field("longPressTooltip", &UICamera::longPressTooltip)
        .Field("clickStationaryMaxTime", &UICamera::clickStationaryMaxTime)
        .Field("doubleClickInterval", &UICamera::doubleClickInterval)
        .Field("mouseDragThreshold", &UICamera::mouseDragThreshold)
        .Field("mouseClickThreshold", &UICamera::mouseClickThreshold)
        .Field("touchDragThreshold", &UICamera::touchDragThreshold)
        .Field("touchClickThreshold", &UICamera::touchClickThreshold)
        .Field("rangeDistance", &UICamera::rangeDistance)
        .Field("touchFoucsRadius", &UICamera::touchFoucsRadius)
        .Field("horizontalAxisName", &UICamera::horizontalAxisName)
        .Field("verticalAxisName", &UICamera::verticalAxisName)
        .Field("horizontalPanAxisName", &UICamera::horizontalPanAxisName)
        .Field("verticalPanAxisName", &UICamera::verticalPanAxisName)
        .Field("scrollAxisName", &UICamera::scrollAxisName)
        .Field("commandClick", &UICamera::commandClick)
        .Field("submitKey0", &UICamera::submitKey0)
        .Field("submitKey1", &UICamera::submitKey1)
        .Field("cancelKey0", &UICamera::cancelKey0)
        .Field("cancelKey1", &UICamera::cancelKey1)
        .Field("autoHideCursor", &UICamera::autoHideCursor)
        .Message("ProcessTouches", &UICamera::ProcessTouches)
        .Message("ProcessMouse", &UICamera::ProcessMouse)
        .Message("ProcessOthers", &UICamera::ProcessOthers);
}

void UICamera::Reset() {
    // Replaces the whole shared state at once. The list of enabled cameras is not part of it and
    // stays, as `OnEnable` and `OnDisable` maintain it.
    UICameraState::Get() = {};
    showTooltips = autoResetLockState = true;
    ignoreAllEvents = ignoreControllerInput = isDragging = false;
    fallThrough = nullptr;
    current = nullptr;
    currentCamera = nullptr;
    currentTouch = nullptr;
    currentTouchID = kNoPointer;
    lastWorldPosition = {};
    // The fold assigns an empty value to each hook in turn, whatever its type.
    const auto clear = [](auto&... hooks) { ((hooks = {}), ...); };
    clear(onClick, onDoubleClick, onDragStart, onDragEnd, onPress, onSelect, onTooltip, onDragOver, onDragOut, onDrop,
          onScroll, onDrag, onNavigate, onPan, onMouseMove, GetInputTouchCount, GetInputTouch, onCustomInput,
          s_onScreenResize, m_onSchemeChange, m_onHover);
}

// The cameras.

const std::vector<UICamera*>& UICamera::list() {
    return EnabledCameras();
}

UICamera* UICamera::first() {
    return list().empty() ? nullptr : list().front();
}

UICamera* UICamera::eventHandler() {
    // The list is sorted by depth, so this is the camera with the greatest depth among those whose
    // node is active.
    const auto found = std::ranges::find_if(list(), [](UICamera* camera) { return camera->GetNode().ActiveInTree(); });
    return found != list().end() ? *found : nullptr;
}

runtime::Camera* UICamera::mainCamera() {
    UICamera* handler = eventHandler();
    return handler != nullptr ? handler->cachedCamera() : nullptr;
}

UICamera* UICamera::FindCameraForLayer(int layer) {
    for (UICamera* eventCamera : list()) {
        const runtime::Camera* camera = eventCamera->cachedCamera();
        // Only the low five bits of the layer are used, which keeps the shift below 32: layer 33
        // tests bit 1. With a mask of 32, layer 5 matches.
        if (camera != nullptr && (camera->cullingMask >> (layer & 31) & 1) != 0) {
            return eventCamera;
        }
    }
    return nullptr;
}

runtime::Camera* UICamera::cachedCamera() {
    // While nothing is found the search is repeated on each call, so a camera that is added later
    // is still picked up.
    if (!mCam) {
        mCam = GetNode().Get<runtime::Camera>();
    }
    return mCam.Get();
}

// The life cycle.

void UICamera::Wake() {
    UICameraState& state = UICameraState::Get();
    state.mWidth = runtime::Screen::Width();
    state.mHeight = runtime::Screen::Height();
    SetcurrentScheme(UIEnum::eControlScheme::eTouch);
    state.mLastPos = runtime::Input::MousePosition();
    // The records start where the mouse is now, so that a distance measured from them does not
    // begin with a jump from the origin.
    for (const PointerRecord& button : state.mMouse) {
        button->pos = state.mLastPos;
    }
    mouse1()->lastPos = mouse2()->lastPos = state.mLastPos;
}

void UICamera::OnEnable() {
    UpdatePickRadius();
    // Appended before the stable sort, so that among equal depths the camera enabled last comes
    // last.
    EnabledCameras().push_back(this);
    SortCameras();
}

void UICamera::OnDisable() {
    std::erase(EnabledCameras(), this);
}

void UICamera::Start() {
    // The list does not follow later changes of a camera's depth. Sorting again takes in those
    // made since `OnEnable`.
    SortCameras();
    if (cachedCamera() == nullptr) {
        runtime::Log::Error("请设置场景UI，WorldUIRoot根节点!");
    }
    ApplySafeArea();
    // The first camera to start chooses the node, and later ones keep it as long as it exists.
    if (!fallThrough) {
        const auto* root = GetNode().GetAbove<UIRoot>();
        fallThrough = root != nullptr ? &root->GetNode() : &GetNode();
    }
}

void UICamera::Update() {
    // Stands before the check, so it also runs on cameras that do not handle events.
    UICameraState::Get().ForgetReleasedFingers();
    if (!handlesEvents()) {
        return;
    }
    // Done even while `ignoreAllEvents` is set, and before this frame's input is processed.
    EndLostTouches();
    if (!ignoreAllEvents && processEventsIn == UIEnum::eProcessEventsIn::eUpdate) {
        ProcessEvents();
    }
}

void UICamera::LateUpdate() {
    if (!handlesEvents()) {
        return;
    }
    ApplySafeArea();
    if (processEventsIn == UIEnum::eProcessEventsIn::eLateUpdate) {
        ProcessEvents();
    }
    UICameraState& state = UICameraState::Get();
    if (runtime::Screen::Width() != state.mWidth || runtime::Screen::Height() != state.mHeight) {
        // The new size is stored before the callbacks run, so one change of size is reported once.
        // The pick radius is also up to date by then.
        state.mWidth = runtime::Screen::Width();
        state.mHeight = runtime::Screen::Height();
        UpdatePickRadius();
        CallOnScreenResize();
    }
}

void UICamera::ApplySafeArea() {
    // The flag is shared. The first caller that has a camera applies the change and clears it,
    // whereas a caller without one leaves it set.
    if (!GlobalConfig::s_bPhoneSafeAreaChange || cachedCamera() == nullptr) {
        return;
    }
    if (GlobalConfig::s_bHasPhoneSafeArea) {
        // `mCam` can be used directly, because the call of `cachedCamera` above has filled it.
        mCam->SetPixelViewport(GlobalConfig::PhoneSafeArea());
    } else {
        mCam->SetViewport({0, 0, 1, 1});
    }
    GlobalConfig::s_bPhoneSafeAreaChange = false;
}

void UICamera::UpdatePickRadius() const {
    // The view of a UI camera is two world units high.
    s_touchFoucsRadius = 2 * touchFoucsRadius / static_cast<float>(std::max(runtime::Screen::Height(), 1));
}

// The processing pass.

void UICamera::ProcessEvents() {
    // If a receiver disables this camera, the next one becomes the event handler and must not repeat the frame's input.
    UICameraState& state = UICameraState::Get();
    // The exchange records this frame and returns that of the previous pass, so a second call in
    // the same frame ends here.
    if (std::exchange(state.mProcessedFrame, runtime::Time::FrameNumber()) == runtime::Time::FrameNumber()) {
        return;
    }
    current = this;
    // Clears the pass's static pointers on every way out, including an exception from a receiver.
    const runtime::ScopeExit endPass([] {
        current = nullptr;
        currentTouch = nullptr;
        currentTouchID = kNoPointer;
    });

    // Touch takes precedence: the mouse buttons are processed here only with `useTouch` off.
    // Scrolling and tooltips further down depend on `useMouse` alone.
    if (useTouch) {
        ProcessTouches();
    } else if (useMouse) {
        ProcessMouse();
    }
    if (onCustomInput) {
        onCustomInput();
    }
    if ((useKeyboard || useController) && !disableController() && !ignoreControllerInput) {
        ProcessOthers();
    }
    if (useMouse && state.mHover) {
        ProcessScrollAndTooltip();
    }
    // Checked last, so that a node deactivated by a receiver during this pass loses its tooltip in
    // the same frame.
    if (state.mTooltip && !state.mTooltip->ActiveInTree()) {
        HideTooltip();
    }
}

// Delivery.

void UICamera::Notify(runtime::Node* node, std::string_view eventName, const runtime::Value& argument) {
    UICameraState& state = UICameraState::Get();
    // With a controller, events for the control that opened the popup list go to the list itself
    // while it is open. This precedes the checks below, which therefore apply to the node that
    // really receives the event.
    if (currentScheme() == UIEnum::eControlScheme::eController && UIPopupList::isOpen() &&
        UIPopupList::current->source == node && node != nullptr) {
        node = &UIPopupList::current->GetNode();
    }
    if (state.mNotifying >= kMaxNestedDeliveries || node == nullptr || !node->ActiveInTree()) {
        return;
    }
    // Restores the counter when the delivery ends, even if a receiver throws. Otherwise the limit
    // would be used up for good.
    const runtime::ScopedAssign nested(state.mNotifying, state.mNotifying + 1);
    node->Send(eventName, argument);
    // The generic handler hears of the event after the node, and not twice if it is that node.
    // Events dropped above do not reach it either.
    if (state.mGenericHandler && state.mGenericHandler != node) {
        state.mGenericHandler->Send(eventName, argument);
    }
}

runtime::Node* UICamera::genericEventHandler() {
    return UICameraState::Get().mGenericHandler.Get();
}

void UICamera::SetgenericEventHandler(runtime::Node* node) {
    // Null switches the generic handler off.
    UICameraState::Get().mGenericHandler = node;
}

void UICamera::CallThroughOnPress(bool pressed) {
    NotifyThroughNodes("OnPress", pressed, "OnThroughPress:");
}

void UICamera::CallThroughClick() {
    NotifyThroughNodes("OnClick", {}, "OnThroughClick:");
}

}  // namespace LightQz
