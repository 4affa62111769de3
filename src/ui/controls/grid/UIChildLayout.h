#pragma once

#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/scene/Transform.h"
#include "ui/core/UIEnum.h"
#include "ui/core/UIWidgetContainer.h"

namespace LightQz {

class UIPanel;

using OnReposition = runtime::Delegate<void(luaBridge::CallbackId userID)>;
/// Returns a negative number if the first child comes before the second.
using ComparisonTransform = runtime::Delegate<int32_t(const runtime::Transform&, const runtime::Transform&)>;

/// What `UIGrid` and `UITable` have in common. They place the children of their node once when they start, and then
/// stay disabled until a layout is requested.
class UIChildLayout : public UIWidgetContainer {
public:
    using Children = std::vector<runtime::Transform*>;

    /// Lays the children out now.
    virtual void Reposition() = 0;
    /// True requests one layout, in this frame or the next. False does nothing.
    void SetrepositionNow(bool value);
    /// Returns the children that take part in the layout, sorted.
    virtual Children GetChildList() = 0;
    /// Looks for the nearest panel on the node or above it.
    void FindPanel();
    /// Moves the children that slide or spring to their places there, or back on their way. `ChildrenAtRest` does both,
    /// one after the other.
    virtual void SetAtRest(bool /*isAtRest*/) {}
    /// Moves the node into the clip region of its panel, if it has one.
    void ConstrainWithinPanel();

    static int32_t SortByName(const runtime::Transform& a, const runtime::Transform& b);
    /// From left to right.
    static int32_t SortHorizontal(const runtime::Transform& a, const runtime::Transform& b);
    /// From top to bottom.
    static int32_t SortVertical(const runtime::Transform& a, const runtime::Transform& b);
    int32_t SortOnCustom(const runtime::Transform& a, const runtime::Transform& b) const { return onCustomSort(a, b); }

    static void Describe(runtime::TypeInfo<UIChildLayout>& type);

    UIEnum::eSorting sorting = UIEnum::eSorting::eNone;
    /// The point of the whole block that lies at the node's origin.
    UIEnum::ePivot pivot = UIEnum::ePivot::eTopLeft;
    /// Leaves inactive children out of the layout.
    bool hideInactive = false;
    bool keepWithinPanel = false;
    /// Called after each layout.
    OnReposition onReposition;
    ComparisonTransform onCustomSort;

protected:
    virtual void Init();
    /// Sorts for `eCustom` if there is no `onCustomSort`.
    virtual void Sort(Children& /*children*/) {}
    /// The position that a child gets for a computed one. A subclass may round it.
    virtual runtime::Vec3 AdjustPosition(runtime::Vec3 position) const { return position; }

    /// The children in the node's order. With `hideInactive`, only those whose own flag is active.
    Children CollectChildren() const;
    /// Sorts as `sorting` says. Equal children keep their order.
    void SortChildren(Children& children);
    static void SortWith(Children& children, const ComparisonTransform& compare);
    /// Moves all children so that `pivot` of a block of this size, which starts at the top left, lies at the origin.
    void ShiftToPivot(runtime::Vec2 size);
    void CallOnReposition();
    /// Scrolls the view that contains the list back to it if the list no longer reaches so far. This happens at the end
    /// of the frame, so that the view is measured once for all the layouts in it.
    void KeepInView() const;

    runtime::Ref<UIPanel> mPanel;
    bool mInitDone = false;
    /// A layout has been requested.
    bool mReposition = false;
};

/// Holds the children of a layout that slide or spring at their places, so that they are measured there.
class ChildrenAtRest {
public:
    /// Does nothing if `layout` is null.
    explicit ChildrenAtRest(UIChildLayout* layout) : m_layout(layout) { SetAtRest(true); }
    ChildrenAtRest(const ChildrenAtRest&) = delete;
    ChildrenAtRest& operator=(const ChildrenAtRest&) = delete;
    ~ChildrenAtRest() { SetAtRest(false); }

private:
    void SetAtRest(bool isAtRest) {
        if (m_layout != nullptr) {
            m_layout->SetAtRest(isAtRest);
        }
    }

    UIChildLayout* m_layout;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIChildLayout>();
