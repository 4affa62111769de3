#pragma once

#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIPanel;
class UIScrollView;

/// `wrapIndex` identifies the item. `realIndex` is its position in item sizes, which is negative down a vertical list.
using OnInitializeItem = runtime::Delegate<void(runtime::Node* item, int32_t wrapIndex, int32_t realIndex)>;

/// Turns the few children of its node into a long or endless list in a horizontal or vertical scroll view. Whenever the
/// view scrolls, it moves the items that have left it to the other end and reports them, so that Lua can refill them.
class UIWrapContent : public StreamDataBehaviour {
public:
    // These collect the children, sort them and lay them out from position 0.
    virtual void SortBasedOnScrollMovement();
    virtual void SortAlphabetically();
    virtual void ResetChildPositions();
    virtual void WrapContent();
    virtual void UpdateItem(runtime::Transform& item, int32_t index);
    virtual void OnMove(UIPanel* /*panel*/) { WrapContent(); }

    void Start() override;
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<UIWrapContent>& type);

    int32_t itemSize = 100;
    /// Deactivates the items that are outside the view.
    bool cullContent = true;
    /// The limits of the real index. If they are equal, the list is endless.
    int32_t minIndex = 0, maxIndex = 0;
    /// Leaves out the children that are inactive when the list is sorted.
    bool hideInactive = false;
    OnInitializeItem onInitializeItem;

private:
    struct Item {
        runtime::Ref<runtime::Transform> transform;
        /// The list has deactivated it.
        bool isCulled = false;
    };

    /// Returns whether there is a horizontal or vertical scroll view.
    bool CacheScrollView();
    void LayOutChildren(int (*compare)(const runtime::Transform&, const runtime::Transform&));
    static void SetCulled(Item& item, bool isCulled);
    /// A view that is scrolled far past the end needs active items to measure, or it would never spring back.
    void ActivateItemsIfAllAreCulled();
    /// Returns the coordinate along the list.
    float Along(runtime::Vec3 vector) const { return mHorizontal ? vector.x : vector.y; }
    int32_t RealIndex(runtime::Vec3 position) const;
    /// Returns how many of the wanted list lengths an item can move without leaving the index limits.
    int32_t AllowedLengths(int32_t realIndex, int32_t wanted) const;

    runtime::Ref<UIPanel> mPanel;
    runtime::Ref<UIScrollView> mScroll;
    std::vector<Item> mChildren;
    bool mHorizontal = false;
    bool mFirstTime = true;
    /// `WrapContent` has to run at the end of the frame, because the items have been laid out from the start and the
    /// view may be elsewhere, or because the view was hidden by its scale.
    bool mMustWrap = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIWrapContent>();
