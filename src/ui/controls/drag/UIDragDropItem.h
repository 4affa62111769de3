#pragma once

#include <vector>

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/input/UICameraMouseOrTouch.h"

namespace LightQz {

class UIButton;
class UIDragScrollView;
class UIGrid;
class UIRoot;
class UITable;

/// Lets the player pick up its node, or a copy of it, and drop it on a `UIDragDropContainer`. `UICamera` sends it the
/// pointer events. While it is dragged, the node is a child of `UIDragDropRoot::root` and takes no input.
class UIDragDropItem : public StreamDataBehaviour {
public:
    /// The items that are being dragged.
    static const std::vector<runtime::Ref<UIDragDropItem>>& draggedItems();

    virtual void StartDragging();
    /// Ends a drag as if the item was dropped on the surface, which may be null.
    void StopDragging(runtime::Node* surface);
    void EnableDragScrollView();

    // The messages of the event camera.
    virtual void OnPress(bool isPressed);
    virtual void OnDragStart();
    virtual void OnDrag(runtime::Vec2 delta);
    virtual void OnDragEnd();

    void Start() override;
    void Update() override;
    void OnFocus(bool hasFocus) override;
    static void Describe(runtime::TypeInfo<UIDragDropItem>& type);

    /// The kind of movement that begins a drag.
    UIEnum::eRestriction restriction = UIEnum::eRestriction::eNone;
    /// The item stays in place, and a copy is dragged. The copy is destroyed when it is dropped.
    bool cloneOnDrag = false;
    /// In real seconds.
    float pressAndHoldDelay = 1;
    bool interactable = true;

protected:
    void OnDisable() override;

    // The steps of a drag, in this order. With `cloneOnDrag` they run on the copy.
    virtual void OnClone(runtime::Node& /*original*/) {}
    virtual void OnDragDropStart();
    virtual void OnDragDropMove(runtime::Vec2 delta);
    virtual void OnDragDropRelease(runtime::Node* surface);
    virtual void OnDragDropEnd();

    /// Whether a press-and-hold item has been held long enough and is not yet dragged.
    bool IsHoldComplete() const;
    /// Copies the node below the parent, with its local rotation and scale and with this item's normal button colour.
    runtime::Node& MakeCopy(runtime::Node& original, runtime::Node* parent);
    /// Passes this item's touch to the copy and begins the copy's drag.
    void StartDraggingCopy(UIDragDropItem& copy);

    /// The pointer that pressed the item.
    PointerRecord mTouch;
    bool mPressed = false;
    bool mDragging = false;

private:
    void SetInputEnabled(bool enabled);
    /// Remembers the current parent and the layouts above it.
    void RememberParent();
    void NotifyParentChanged();
    /// Moves the item to the container at or above the surface, or else back to its former parent.
    void PutDown(runtime::Node* surface);

    static inline std::vector<runtime::Ref<UIDragDropItem>> s_draggedItems;

    runtime::Ref<runtime::Node> mParent;
    runtime::Ref<UIButton> mButton;
    runtime::Ref<UIDragScrollView> mDragScrollView;
    runtime::Ref<UIRoot> mRoot;
    runtime::Ref<UIGrid> mGrid;
    runtime::Ref<UITable> mTable;
    /// The real time at which a press-and-hold drag may begin.
    double mDragStartTime = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIDragDropItem>();
