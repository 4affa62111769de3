/*
 * Shows a long list with a pool of items that move between cells as the clip window moves. A new
 * count first sends the shown items back to the pool. A rebuild then makes the missing items, or
 * waits for their template, and placing sets the corner markers and runs a visibility pass.
 * LateUpdate repeats that pass when the clip offset changes, and rebuilds when the clip region
 * does. Scripts are called in the middle of these steps and may start another change, so the steps
 * compare a shared revision number around the call and stop when it has moved.
 */
#include "ui/widgets/list/MyReusableGrid.h"

#include <cmath>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/controls/scroll/SpringPanel.h"
#include "ui/core/ListCount.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/widgets/list/MyUIGridItem.h"
#include "ui/widgets/scroll/MyUIScrollView.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyReusableGrid>();

namespace LightQz {

namespace {

const runtime::Described<MyReusableGrid> describedMyReusableGrid;

// Gives 0 when the list fits its window: content 400 high in a window of 500 leaves a range of
// -100, and there is nothing to scroll.
float ShareOf(float part, float whole) {
    return whole > 0 ? part / whole : 0;
}

}  // namespace

void MyReusableGrid::Describe(runtime::TypeInfo<MyReusableGrid>& type) {
    // The property passes the path on without the Clear and Load of SetItemLoadPath. Rebuild then
    // loads the template once items are lacking.
    type.Name("WgtExtend.List.MyReusableGrid")
        .Base<UIWidgetContainer>()
        .Property(
            "_itemLoadPath", [](const MyReusableGrid& grid) { return grid.m_template.Path(); },
            [](MyReusableGrid& grid, const std::string& path) { grid.m_template.SetPath(path); })
        .Field("arrangement", &MyReusableGrid::arrangement)
        .Field("pivot", &MyReusableGrid::pivot)
        .Field("maxPerLine", &MyReusableGrid::maxPerLine)
        .Field("cellWidth", &MyReusableGrid::cellWidth)
        .Field("cellHeight", &MyReusableGrid::cellHeight)
        .Field("totalSize", &MyReusableGrid::totalSize);
    type.Message("SetData", &MyReusableGrid::SetData)
        .Message("AddSomeData", &MyReusableGrid::AddSomeData)
        .Message("DeleteSomeData", &MyReusableGrid::DeleteSomeData)
        .Message("ScrollTo", &MyReusableGrid::ScrollTo)
        .Message("Clear", &MyReusableGrid::Clear)
        .Message("OnResDestroy", &MyReusableGrid::OnResDestroy);
}

// The template -----------------------------------------------------------------------------------------------------

void MyReusableGrid::SetItemLoadPath(const std::string& path) {
    // Clear goes first so that its release concerns the template of the old path.
    Clear();
    m_template.SetPath(path);
    m_template.Load();
}

void MyReusableGrid::OnTemplateLoaded() {
    // Rebuild sets this flag when it lacks items, so a load that SetItemLoadPath started ahead of
    // any list builds nothing when it arrives.
    if (m_waitsForTemplate) {
        Rebuild();
    }
}

void MyReusableGrid::Clear() {
    // Ends a pass whose report led here. The count, the cells and the items stay, so a placed list
    // still follows the scroll offset, but with isInit false it no longer reacts to a new clip
    // region.
    ++m_revision;
    isInit = false;
    m_waitsForTemplate = false;
    SetCallBackIds({}, {}, {});
    if (!poolItems.empty() || !showItems.empty()) {
        m_template.Release();
    }
}

void MyReusableGrid::OnResDestroy() {
    // This must precede the emptying of the two lists, because Clear releases the template only if
    // one of them has entries.
    Clear();
    dataCount = 0;
    m_isPlaced = false;
    // Also drops the measured item size, so that the items of the next template are measured anew.
    m_cells = {};
    poolItems.clear();
    showItems.clear();
    m_template.DestroyItems();
}

// Changing the list ------------------------------------------------------------------------------------------------

void MyReusableGrid::SetCallBackIds(luaBridge::CallbackId loadComplete, luaBridge::CallbackId showItem,
                                    luaBridge::CallbackId hideItem) {
    loadCompleteId = loadComplete;
    showItemId = showItem;
    hideItemId = hideItem;
}

void MyReusableGrid::SetData(int32_t count) {
    BeginChange(count);
    // An empty list ends here with its items hidden in the pool. The scroll position and the
    // markers stay as they were.
    if (dataCount == 0) {
        return;
    }
    // The first list after construction or Clear keeps the scroll position that the view already
    // has.
    if (isInit) {
        ResetScroll();
    }
    // Makes Rebuild measure the window and read the settings again.
    m_isPlaced = false;
    Rebuild();
}

// A placed list grows with the settings it was placed with; one that was never placed is set up by
// Rebuild like a new one.
void MyReusableGrid::AddSomeData(int32_t count) {
    BeginChange(count);
    if (dataCount > 0) {
        Rebuild();
    }
}

void MyReusableGrid::DeleteSomeData(int32_t count) {
    BeginChange(count);
    // A shorter list needs no more items than before, so nothing is loaded or made. With isInit
    // alone, the list may still be waiting for its template.
    if (isInit || m_isPlaced) {
        PlaceAll();
    }
}

void MyReusableGrid::BeginChange(int32_t count) {
    ++m_revision;
    dataCount = std::max(count, 0);
    // With A idle while B and C show 4 and 5, the pool becomes A, B, C, and the next index shown
    // takes A.
    for (ShownItem& shown : std::exchange(showItems, {})) {
        ReturnToPool(std::move(shown.item));
    }
}

void MyReusableGrid::ResetScroll() {
    if (originPanel) {
        // The offset is read before it is zeroed, because adding it to the position moves the view
        // back along with the clip window: an offset y of -300 and a view at y 300 give 0.
        const runtime::Vec2 offset = originPanel->clipOffset();
        runtime::Transform& view = originPanel->Transform();
        originPanel->SetclipOffset({});
        view.SetLocalPosition(view.LocalPosition() + runtime::Vec3{offset.x, offset.y, 0});
        if (scrollView) {
            scrollView->EndFling();
        }
        // A spring that still runs would scroll on to a position in the old list. The scroll view can also resume one.
        if (auto* spring = view.GetNode().Get<SpringPanel>()) {
            spring->target = view.LocalPosition();
            spring->SetEnabled(false);
        }
    }
}

UIPanel* MyReusableGrid::OriginPanel() {
    // A panel that was found is kept. The search is repeated while there is none, but only until
    // the list is set up, so a panel added after that is ignored until Clear.
    if (const runtime::Node* parent = GetNode().Parent(); !isInit && !originPanel && parent != nullptr) {
        if (auto* panel = parent->Get<UIPanel>(); panel != nullptr && panel->clipping() != UIEnum::eClipping::eNone) {
            originPanel = panel;
            scrollView = parent->Get<MyUIScrollView>();
        }
    }
    return originPanel.Get();
}

void MyReusableGrid::MeasureWindow() {
    if (const UIPanel* panel = OriginPanel()) {
        m_clipRegion = panel->baseClipRegion();
        // The panel is on the parent, and the world has no precise positions while the view is hidden by its scale.
        const runtime::Transform& grid = Transform();
        // The grid's local transform leads from its own space to the panel's, so the inverse
        // brings the clip centre into the grid. With an unrotated, unscaled grid at (-100, 200), a
        // centre of (0, 0) becomes (100, -200).
        const runtime::Mat4 toPanel = runtime::Trs(grid.LocalPosition(), grid.LocalRotation(), grid.LocalScale());
        const runtime::Vec3 local = Inverse(toPanel).AffinePoint({m_clipRegion.x, m_clipRegion.y, 0});
        originBounds = {{local.x, local.y, 0}, {m_clipRegion.z / 2, m_clipRegion.w / 2, 0}};
    }
}

void MyReusableGrid::TakeSettings() {
    isInit = true;
    m_cells.arrangement = arrangement;
    m_cells.pivot = pivot;
    // DragAmountOfIndex divides by this value, so a setting of 0 or less counts as one entry per
    // line.
    m_cells.maxPerLine = std::max(maxPerLine, 1);
    m_cells.cellSize = {cellWidth, cellHeight};
    m_cells.AlignToPivot(dataCount);
}

void MyReusableGrid::Rebuild() {
    if (!m_isPlaced) {
        MeasureWindow();
        TakeSettings();
    }
    CheckListCount(static_cast<int64_t>(NeededItems()));
    // Enough items make the template unnecessary. The flag has to be set before Load, since
    // OnTemplateLoaded ignores an arrival without it.
    m_waitsForTemplate =
        !HasEnoughItems() && !luaBridge::UIResFacade::IsResLoaded(runtime::text::ToLower(m_template.Path()));
    if (m_waitsForTemplate) {
        m_template.Load();
    } else if (SpawnPoolItems()) {
        PlaceAll();
    }
}

std::size_t MyReusableGrid::NeededItems() const {
    const runtime::Vec2 cell = m_cells.cellSize;
    // Without a window or a usable cell size there is nothing to divide, and every entry gets its
    // own item.
    if (!originPanel || !(cell.x > 0 && cell.y > 0)) {
        return dataCount;
    }
    const runtime::Vec3 window = originBounds.Size();
    // Two spare lines cover cells that are cut by the window's edges. A window of 600 by 900,
    // cells of 200 by 200 and 3 per line need 3 * 5 + 6 + 2 = 23 items, or 10 if the list has just
    // 10 entries.
    const float needed = std::ceil(window.x / cell.x) * std::ceil(window.y / cell.y) + 2.0f * m_cells.maxPerLine + 2;
    return std::clamp(runtime::ToInt(needed), 0, dataCount);
}

bool MyReusableGrid::SpawnPoolItems() {
    std::vector<int32_t> findIds;
    while (!HasEnoughItems()) {
        MyUIGridItem& item = m_template.MakeItem();
        // The first item made stands for all of them, and later batches reuse its size.
        if (m_cells.itemSize == runtime::Vec2{}) {
            // Inactive widgets count while the whole view is closed, since there would be nothing to measure otherwise.
            const runtime::Vec3 size = item.GetBounds(!GetNode().ActiveInTree()).Size();
            m_cells.itemSize = {size.x, size.y};
        }
        findIds.push_back(item.findId);
        ReturnToPool(&item);
    }
    // The shown items can't outnumber both lists together, so Show inserts without allocating
    // during a scroll.
    showItems.reserve(poolItems.size() + showItems.size());
    // The script gets the whole batch in one report, after the items have joined the pool. Without
    // new items there is no report.
    return findIds.empty() || Report(loadCompleteId, std::move(findIds), m_reportedIndex);
}

void MyReusableGrid::PlaceAll() {
    // A list that was placed and then emptied goes on, to shrink its content to the box of a
    // single cell.
    if (dataCount == 0 && !m_isPlaced) {
        return;
    }
    m_isPlaced = true;
    const runtime::Bounds content = m_cells.ContentBounds(std::max(dataCount, 1));
    totalSize = {content.Size().x, content.Size().y};
    if (originPanel) {
        PlaceMarkers(content);
    }
    UpdateVisibility();
    // The entries that the window showed may be gone. There would be nothing left that the user could drag.
    if (originPanel && dataCount > 0 && showItems.empty() && !poolItems.empty()) {
        ResetScroll();
        UpdateVisibility();
    }
    if (scrollView) {
        scrollView->KeepContentInView();
    }
}

void MyReusableGrid::PlaceMarkers(const runtime::Bounds& content) {
    if (!leftBomWidget) {
        leftBomWidget = MakeMarker("_leftBomSign", UIEnum::ePivot::eBottomLeft);
    }
    if (!rightTopWidget) {
        rightTopWidget = MakeMarker("_rightTopSign", UIEnum::ePivot::eTopRight);
    }
    leftBomWidget->Transform().SetLocalPosition(content.Min());
    rightTopWidget->Transform().SetLocalPosition(content.Max());
    if (scrollView) {
        scrollView->InvalidateBounds();
    }
}

// Each marker has its pivot in its own corner and so extends into the content, which keeps its 2
// by 2 size from enlarging the measured box.
UIWidget* MyReusableGrid::MakeMarker(const char* name, UIEnum::ePivot corner) {
    auto* marker = WgtTools::AddChild_Wgt<UIWidget>(&GetNode());
    marker->GetNode().SetName(name);
    marker->SetDimensions(2, 2);
    marker->Setpivot(corner);
    return marker;
}

// Showing and hiding -----------------------------------------------------------------------------------------------

void MyReusableGrid::LateUpdate() {
    if (dataCount == 0 || !m_isPlaced || !originPanel) {
        return;
    }
    // A larger window may need more items, hence the full Rebuild. It skips the measuring for a
    // placed list, so that is done here first.
    if (isInit && originPanel->baseClipRegion() != m_clipRegion) {
        MeasureWindow();
        Rebuild();
    } else if (originPanel->clipOffset() != lastOffsetDelta) {
        UpdateVisibility();
    }
}

void MyReusableGrid::UpdateVisibility() {
    if (!originPanel) {
        for (int32_t index = 0; index < dataCount && Show(index); ++index) {
        }
        return;
    }
    const runtime::Vec2 offsetDelta = originPanel->clipOffset();
    runtime::Bounds window = originBounds;
    window.center += runtime::Vec3{offsetDelta.x, offsetDelta.y, 0};
    // Hiding comes first because it refills the pool from which Show takes its items.
    if (HideOutside(window)) {
        const uint32_t revision = m_revision;
        m_cells.ForEachInside(window, dataCount, [this](int32_t index) { return Show(index); });
        // If a script changed the list, a newer pass may have stored its own offset, which must
        // not be overwritten. An empty pool still counts as complete, so the pass isn't repeated
        // each frame.
        if (revision == m_revision) {
            lastOffsetDelta = offsetDelta;
        }
    }
}

bool MyReusableGrid::HideOutside(const runtime::Bounds& window) {
    for (std::size_t i = 0; i < showItems.size();) {
        const int32_t index = showItems[i].index;
        if (m_cells.CellBounds(index).Intersects(window)) {
            ++i;
            continue;
        }
        // Both lists are updated before the report, as the script may re-enter the grid. After the
        // erase, the next entry has moved to i, so i doesn't advance.
        runtime::Ref<MyUIGridItem> item = std::move(showItems[i].item);
        showItems.erase(showItems.begin() + i);
        ReturnToPool(std::move(item));
        if (!Report(hideItemId, {}, index)) {
            return false;
        }
    }
    return true;
}

bool MyReusableGrid::Show(int32_t index) {
    // The search finds an index that is already shown, and otherwise the place that keeps the list
    // sorted.
    const auto position = std::ranges::lower_bound(showItems, index, {}, &ShownItem::index);
    if (position != showItems.end() && position->index == index) {
        return true;
    }
    if (poolItems.empty()) {
        return false;
    }
    const runtime::Ref<MyUIGridItem> item = std::move(poolItems.front());
    poolItems.erase(poolItems.begin());
    showItems.insert(position, {index, item});
    // An item that a script has destroyed keeps its turn, so that the script's copy of the pool stays in step.
    if (item) {
        const runtime::Vec2 anchor = m_cells.Anchor(index);
        // Position and index are set before the item becomes active. Its own depth is kept.
        item->Transform().SetLocalPosition({anchor.x, anchor.y, item->Transform().LocalPosition().z});
        item->sortIndex = index;
        item->GetNode().SetActive(true);
    }
    return Report(showItemId, {}, index);
}

void MyReusableGrid::ReturnToPool(runtime::Ref<MyUIGridItem> item) {
    if (item) {
        UIScrollView::DeactivateItem(item->GetNode());
    }
    // An empty reference is queued as well and counts in HasEnoughItems, so an item that a script
    // destroyed is not replaced.
    poolItems.push_back(std::move(item));
}

bool MyReusableGrid::Report(luaBridge::CallbackId callbackId, std::vector<int32_t> findIds, int32_t index) {
    const uint32_t revision = m_revision;
    m_reportedIndex = index;
    luaBridge::CallBackManager::CallOnListLoadComplete(callbackId, {.value0 = std::move(findIds), .end = index});
    // BeginChange and Clear raise the revision. After a false result, the caller's indexes and
    // positions may no longer fit the lists.
    return revision == m_revision;
}

// Scrolling to an entry --------------------------------------------------------------------------------------------

void MyReusableGrid::ScrollTo(int32_t index) {
    if (index < 0 || index > dataCount) {
        runtime::Log::Warning("MyGrid的ScrollTo方法参数小于0或者大于最大索引");
        return;
    }
    OriginPanel();  // An empty list has not looked for its scroll view yet.
    using UIEnum::eMovement;
    const eMovement movement = scrollView->movement;
    // The index after the last one means the end of the list.
    const runtime::Vec2 amount =
        m_isPlaced && dataCount > 0 ? DragAmountOfCell(std::min(index, dataCount - 1)) : DragAmountOfIndex(index);
    scrollView->SetDragAmountAndUpdate(
        movement == eMovement::eHorizontal || movement == eMovement::eUnrestricted ? amount.x : 0,
        movement == eMovement::eVertical || movement == eMovement::eUnrestricted ? amount.y : 0);
}

runtime::Vec2 MyReusableGrid::DragAmountOfCell(int32_t index) const {
    const runtime::Bounds cell = m_cells.CellBounds(index), content = m_cells.ContentBounds(dataCount);
    // Only the part of the content beyond the window can scroll. With content 2000 high and a
    // window of 500, a cell 600 below the top gives 600 / 1500 = 0.4, and one 1800 below gives
    // 1.2, capped at 1.
    const runtime::Vec3 range = content.Size() - originBounds.Size();
    return {std::min(ShareOf(cell.Min().x - content.Min().x, range.x), 1.0f),
            std::min(ShareOf(content.Max().y - cell.Max().y, range.y), 1.0f)};
}

runtime::Vec2 MyReusableGrid::DragAmountOfIndex(int32_t index) const {
    // At least one slot keeps the remainder and the division valid for an empty list. With 10
    // entries, 3 per line and a horizontal arrangement, index 7 gives x = 1 / 3 and y = 2 / 3.
    const int32_t perLine = m_cells.maxPerLine, slots = std::clamp(dataCount, 1, perLine);
    const float alongLines = ShareOf(static_cast<float>(index / perLine), static_cast<float>(dataCount / perLine));
    switch (m_cells.arrangement) {
        case UIEnum::eArrangement::eHorizontal: return {static_cast<float>(index % slots) / slots, alongLines};
        case UIEnum::eArrangement::eVertical: return {alongLines, static_cast<float>(index % perLine) / slots};
        default: return {};
    }
}

}  // namespace LightQz
