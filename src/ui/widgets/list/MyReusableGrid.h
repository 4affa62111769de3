#pragma once

#include <vector>

#include "ui/core/UIWidgetContainer.h"
#include "ui/widgets/list/CellLayout.h"
#include "ui/widgets/list/ItemTemplate.h"

namespace LightQz {

class MyUIScrollView;
class UIPanel;
class UIWidget;

/// Shows a list of any length with a few items, which it moves to the cells inside the clip region of the panel on its
/// parent node. Without such a panel, every entry gets an item.
///
/// It calls the script at once, through `CallOnListLoadComplete`: with the find ids of new items, and with each index
/// that is shown or hidden. The latter two do not name the item, so the script mirrors the pool, which is a queue: a
/// shown index takes the first item, and a hidden one puts its item last. Each change of the count first puts all shown
/// items last, in the order of their indexes and without a report. The script may change or destroy the grid during any
/// report.
class MyReusableGrid : public UIWidgetContainer {
public:
    /// Clears the grid and loads the template. Items that exist are kept.
    void SetItemLoadPath(const std::string& path);
    void SetCallBackIds(luaBridge::CallbackId loadComplete, luaBridge::CallbackId showItem,
                        luaBridge::CallbackId hideItem);
    /// Starts a new list and scrolls back. If the template has not arrived, the items are made when it does.
    void SetData(int32_t count);
    // These take the new number of entries, and keep the scroll position if that still shows one.
    void AddSomeData(int32_t count);
    void DeleteSomeData(int32_t count);
    /// Throws NullReferenceError without a scroll view.
    void ScrollTo(int32_t index);
    /// Forgets the callback ids, and releases the template if there are items. The items stay.
    virtual void Clear();
    /// Destroys all items and forgets the path.
    virtual void OnResDestroy();
    /// The panel on the parent node, if it clips.
    UIPanel* OriginPanel();

    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<MyReusableGrid>& type);

    // `SetData` reads these settings.
    UIEnum::eArrangement arrangement = UIEnum::eArrangement::eHorizontal;
    UIEnum::ePivot pivot = UIEnum::ePivot::eTopLeft;
    int32_t maxPerLine = 1;
    float cellWidth = 200, cellHeight = 200;

    /// The size of the box around all cells.
    runtime::Vec2 totalSize;

protected:
    void OnNodeDestroyed() override { OnResDestroy(); }

private:
    struct ShownItem {
        int32_t index;
        runtime::Ref<MyUIGridItem> item;
    };

    void OnTemplateLoaded();
    /// Sets the count and returns all items to the pool.
    void BeginChange(int32_t count);
    void ResetScroll();
    /// Measures the window, if there is a panel that clips.
    void MeasureWindow();
    /// Takes over the settings, for a new list.
    void TakeSettings();
    /// Makes the items that are missing, and places all entries.
    void Rebuild();
    std::size_t NeededItems() const;
    bool HasEnoughItems() const { return poolItems.size() + showItems.size() >= NeededItems(); }
    /// Returns false if the script changed the grid during the report.
    bool SpawnPoolItems();
    void PlaceAll();
    /// Moves the two markers to the corners of the content, so that a scroll view measures cells without items too.
    void PlaceMarkers(const runtime::Bounds& content);
    UIWidget* MakeMarker(const char* name, UIEnum::ePivot corner);

    /// Hides the indexes that have left the window, and shows those that have entered it.
    void UpdateVisibility();
    // These return false if the pass must end, because the script changed the grid or the pool is empty.
    bool HideOutside(const runtime::Bounds& window);
    bool Show(int32_t index);
    bool Report(luaBridge::CallbackId callbackId, std::vector<int32_t> findIds, int32_t index);
    void ReturnToPool(runtime::Ref<MyUIGridItem> item);

    runtime::Vec2 DragAmountOfCell(int32_t index) const;
    runtime::Vec2 DragAmountOfIndex(int32_t index) const;

    ItemTemplate m_template{*this, [this] { OnTemplateLoaded(); }};
    /// The inactive items. It is a vector because a deque would allocate while the list scrolls.
    std::vector<runtime::Ref<MyUIGridItem>> poolItems;
    /// Sorted by index.
    std::vector<ShownItem> showItems;

    CellLayout m_cells;
    int32_t dataCount = 0;
    /// The entries have been placed since `SetData`.
    bool m_isPlaced = false;
    runtime::Ref<UIWidget> leftBomWidget, rightTopWidget;

    runtime::Ref<UIPanel> originPanel;
    runtime::Ref<MyUIScrollView> scrollView;
    /// The panel's clip region when the window was measured.
    runtime::Vec4 m_clipRegion;
    /// The clip region in the grid's space, at a clip offset of zero.
    runtime::Bounds originBounds;
    /// The clip offset of the last complete visibility pass.
    runtime::Vec2 lastOffsetDelta;
    /// `SetData` has run since the last `Clear`.
    bool isInit = false;
    bool m_waitsForTemplate = false;

    luaBridge::CallbackId loadCompleteId, showItemId, hideItemId;
    /// The index of the last show or hide report. Reports of new items repeat it.
    int32_t m_reportedIndex = 0;
    /// Counts the changes of the list, so that a pass can tell that a script made one.
    uint32_t m_revision = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyReusableGrid>();
