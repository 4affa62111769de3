#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/math/Shapes.h"
#include "ui/input/ListenerList.h"
#include "ui/input/UICameraMouseOrTouch.h"
#include "ui/input/UIDelegates.h"

namespace LightQz {

using OnScreenResize = runtime::Delegate<void()>;
using OnSchemeChange = runtime::Delegate<void()>;
using OnCustomInput = runtime::Delegate<void()>;
using MoveDelegate = runtime::Delegate<void(runtime::Vec2 delta)>;
using GetTouchCountCallback = runtime::Delegate<int32_t()>;
using GetTouchCallback = runtime::Delegate<UICameraTouch(int32_t index)>;

/// The UI event camera. It is attached to the node of a camera that draws UI, and turns touches, the mouse, keys and
/// the controller into named messages to the node under the pointer. The first camera of `list` processes the input
/// once per frame, all cameras take part in hit tests, and the state of the pointers is shared.
///
/// A control receives an event by describing a message of that name:
/// - without an argument: OnClick, OnDoubleClick, OnLongPress, OnDragStart, OnDragEnd;
/// - with a bool: OnPress, OnHover, OnSelect, OnTooltip;
/// - with the dragged node: OnDragOver, OnDragOut, OnDrop;
/// - OnDrag and OnPan with a Vec2, OnScroll with a float, and OnNavigate with a key code.
/// A receiver may destroy any node, including this camera's.
class UICamera : public StreamDataBehaviour {
public:
    static constexpr int32_t MaxSupportFingerNum = 8;
    // Values of currentTouchID that are not finger ids. The controller also uses kNoPointer.
    static constexpr int32_t kLeftButton = -1, kRightButton = -2, kMiddleButton = -3, kNoPointer = -100;

    // The cameras.
    /// The enabled event cameras, the greatest camera depth first.
    static const std::vector<UICamera*>& list();
    static UICamera* first();
    static UICamera* eventHandler();
    static runtime::Camera* mainCamera();
    static UICamera* FindCameraForLayer(int layer);
    bool handlesEvents() const { return eventHandler() == this; }
    runtime::Camera* cachedCamera();
    bool stickyPress() const { return true; }

    // The pointers.
    /// The ids -1 to -3 give the mouse buttons. Returns null for an unknown finger unless `createIfMissing` is set.
    static PointerRecord GetTouch(int32_t id, bool createIfMissing);
    static void RemoveTouch(int32_t id);
    /// Throws IndexError unless the button is 0 to 2.
    static const PointerRecord& GetMouse(int32_t button);
    static const PointerRecord& mouse0() { return GetMouse(0); }
    static const PointerRecord& mouse1() { return GetMouse(1); }
    static const PointerRecord& mouse2() { return GetMouse(2); }
    static const PointerRecord& controller();
    static const std::vector<PointerRecord>& activeTouches();
    /// The number of pointers that are pressing a node.
    static int32_t CountInputSources();
    static int32_t touchCount() { return CountInputSources(); }
    static int32_t dragCount();
    static bool IsPressed(const runtime::Node* node);
    /// Whether a pointer presses the node or one below it.
    static bool IsPressedWithin(const runtime::Node& node);
    static bool isOverUI();
    static bool IsOverUIFinger(int32_t fingerID);
    static bool uiHasFocus();
    /// Whether a text input field is selected.
    static bool inputHasFocus();
    /// In the controller scheme, this is the centre of the hovered node on the screen.
    static runtime::Vec2 lastEventPosition();
    static void SetlastEventPosition(runtime::Vec2 position);
    static runtime::Vec2 lastClickPosition();
    static runtime::Ray currentRay();

    // Keys and the control scheme. While ignoreControllerInput is set, controller buttons and all axes read as idle.
    static bool GetKey(int32_t key);
    static bool GetKeyDownFunction(int32_t key);
    static bool GetKeyUp(int32_t key);
    static float GetAxis(std::string_view name);
    static UIEnum::eControlScheme currentScheme();
    static void SetcurrentScheme(UIEnum::eControlScheme scheme);
    /// The key or button that caused the current input, or 0 for a touch. The scheme is derived from it.
    static int32_t currentKey();
    static void SetcurrentKey(int32_t key);
    static bool disableController();
    static void SetdisableController(bool value);

    // Hover, selection and tooltips. A hovered or selected node that became inactive reads as null.
    static runtime::Node* hoveredObject();
    static void SethoveredObject(runtime::Node* node);
    /// Whether the node is hovered. A finger that is lifted leaves nothing hovered.
    static bool IsHighlighted(const runtime::Node* node);
    static runtime::Node* selectedObject();
    static void SetselectedObject(runtime::Node* node);
    static runtime::Node* controllerNavigationObject();
    static void SetcontrollerNavigationObject(runtime::Node* node);
    static runtime::Node* tooltipObject();
    /// Returns whether the tooltip changed.
    static bool ShowTooltip(runtime::Node* node);
    static bool HideTooltip() { return ShowTooltip(nullptr); }
    static void CancelNextTooltip();

    // The hit test. It finds quick 2D colliders on the plane z = 0.
    /// Stores the node at the pointer's position in its `current`. A miss gives the fall-through node.
    static void Raycast(UICameraMouseOrTouch& touch);
    /// Returns whether a node was hit, and sets lastWorldPosition and currentCamera.
    static bool _Raycast(runtime::Vec3 screenPoint);
    static bool LayerIsEquail(uint32_t mask, const runtime::Node& node) { return (mask >> node.Layer() & 1) != 0; }
    /// Whether no panel above the node clips the point away.
    static bool IsVisible(runtime::Vec3 worldPoint, const runtime::Node& node);
    /// Returns the collider that decides whether the node takes input, or null: its quick 2D collider while those are
    /// in use, else its 3D collider, else its 2D collider.
    static runtime::Switchable* FindCollider(const runtime::Node& node);
    /// Whether that collider exists and is enabled.
    static bool HasCollider(const runtime::Node* node);

    // Delivery.
    /// Sends the message to an active node and then to the generic handler. It nests at most 11 deep.
    static void Notify(runtime::Node* node, std::string_view eventName, const runtime::Value& argument = {});
    /// A node that receives a copy of every event.
    static runtime::Node* genericEventHandler();
    static void SetgenericEventHandler(runtime::Node* node);
    // These reach the nodes that the last hit test found below a pass-through collider.
    static void CallThroughOnPress(bool pressed);
    static void CallThroughClick();

    static void RegistOnScreenResize(const OnScreenResize& listener) { s_onScreenResize.Regist(listener); }
    static void RemoveOnScreenResize(const OnScreenResize& listener) { s_onScreenResize.Remove(listener); }
    static void CallOnScreenResize() { s_onScreenResize.Call(); }
    static void RegistOnSchemeChange(const OnSchemeChange& listener) { m_onSchemeChange.Regist(listener); }
    static void RemoveOnSchemeChange(const OnSchemeChange& listener) { m_onSchemeChange.Remove(listener); }
    static void CallOnSchemeChange() { m_onSchemeChange.Call(); }
    static void RegistOnHover(const BoolDelegate& listener) { m_onHover.Regist(listener); }
    static void RemoveOnHover(const BoolDelegate& listener) { m_onHover.Remove(listener); }
    static void CallOnHover(runtime::Node* node, bool isOver);

    // The steps of a processing pass. Lua can also run them one by one.
    void ProcessTouches();
    void ProcessMouse();
    /// Processes the submit keys and the navigation and pan axes.
    void ProcessOthers();
    /// Advances the press, drag and release state of currentTouch. Throws NullReferenceError if there is none.
    void ProcessTouch(bool pressed, bool released);
    /// The touch service calls it every frame. It has no effect, because input is processed in Update.
    static void EngineCallCameraUpdate() {}

    /// Restores all shared state except the list of cameras. For tests.
    static void Reset();
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<UICamera>& type);

    UIEnum::eUICameraEventType eventType = UIEnum::eUICameraEventType::eUI_3D;
    /// The layers that can be hit, if the camera also draws them.
    int32_t evtReceiverMask = -1;
    UIEnum::eProcessEventsIn processEventsIn = UIEnum::eProcessEventsIn::eUpdate;
    bool useMouse = true, useTouch = true, useKeyboard = true, useController = true;
    /// If false, only the first touch is processed, always as finger 1.
    bool allowMultiTouch = true;
    /// Moving the mouse within one node does not restart the tooltip delay.
    bool stickyTooltip = true;
    bool longPressTooltip = false;
    bool autoHideCursor = true;
    // In seconds. The tooltip delay is also the length of a long press.
    float tooltipDelay = 1, clickStationaryMaxTime = 0.3f, doubleClickInterval = 0.35f;
    // In pixels. More movement than a drag threshold starts a drag, and more than a click threshold cancels the click.
    float mouseDragThreshold = 4, mouseClickThreshold = 10, touchDragThreshold = 40, touchClickThreshold = 40;
    /// A pointer also hits the colliders within this many pixels.
    float touchFoucsRadius = 5;
    std::string horizontalAxisName = "Horizontal", verticalAxisName = "Vertical";
    std::string horizontalPanAxisName, verticalPanAxisName;
    std::string scrollAxisName = "Mouse ScrollWheel";
    int32_t submitKey0 = runtime::Key::Return, submitKey1 = runtime::Key::Joystick0;
    // Data and Lua set these, but they do not affect the processing.
    int32_t cancelKey0 = runtime::Key::Escape, cancelKey1 = runtime::Key::Joystick0 + 1;
    bool evtsGoToColliders = false, debug = false, commandClick = true;
    float rangeDistance = -1;

    static inline bool showTooltips = true, ignoreAllEvents = false, ignoreControllerInput = false;
    /// Show the cursor again when the scheme returns to the mouse.
    static inline bool autoResetLockState = true;
    /// The pick radius in world units.
    static inline float s_touchFoucsRadius = 0;
    /// The node that is hit when nothing else is. The first camera that starts sets it to its UI root.
    static inline runtime::Ref<runtime::Node> fallThrough;

    // These describe the event that is being delivered.
    static inline runtime::Ref<UICamera> current;
    static inline runtime::Ref<runtime::Camera> currentCamera;
    static inline PointerRecord currentTouch;
    static inline int32_t currentTouchID = kNoPointer;
    static inline runtime::Vec3 lastWorldPosition;
    static inline bool isDragging = false;

    // Optional hooks that observe the events of all nodes.
    static inline VoidDelegate onClick, onDoubleClick, onDragStart, onDragEnd;
    static inline BoolDelegate onPress, onSelect, onTooltip;
    static inline ObjectDelegate onDragOver, onDragOut, onDrop;
    static inline FloatDelegate onScroll;
    static inline OnDragingNotification onDrag;
    static inline KeyCodeDelegate onNavigate;
    static inline VectorDelegate onPan;
    static inline MoveDelegate onMouseMove;
    // Optional hooks that replace the runtime's touches, or add input after the pointers in each pass.
    static inline GetTouchCountCallback GetInputTouchCount;
    static inline GetTouchCallback GetInputTouch;
    static inline OnCustomInput onCustomInput;

protected:
    void Wake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void ApplySafeArea();
    void UpdatePickRadius() const;
    void ProcessEvents();
    void ProcessFinger(const UICameraTouch& input);
    /// Ends the presses of fingers whose release was not processed, without a click.
    void EndLostTouches();
    void EndLostTouch(int32_t finger);
    bool IsFingerDown(int32_t id) const;
    void ProcessScrollAndTooltip();
    struct MouseInput;
    void ProcessMouseMove(const MouseInput& input);
    void ProcessMouseButton(int32_t button);
    void ProcessSubmitKeys();
    /// Returns whether a submit key is in the state, and makes it the current key.
    bool FindSubmitKey(bool (*isInState)(int32_t key)) const;
    void ProcessLongPress(UICameraMouseOrTouch& touch) const;
    void ProcessRelease(UICameraMouseOrTouch& touch, bool isMouse, float click, float drag) const;

    static inline ListenerList<OnScreenResize> s_onScreenResize;
    static inline ListenerList<OnSchemeChange> m_onSchemeChange;
    static inline ListenerList<BoolDelegate> m_onHover;

    runtime::Ref<runtime::Camera> mCam;
    /// The earliest time of the next hit test of a resting mouse.
    double mNextRaycast = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UICamera>();
