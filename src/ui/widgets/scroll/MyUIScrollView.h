#pragma once

#include "ui/controls/scroll/UIScrollView.h"

namespace LightQz {

class UIGrid;

using GetSection = runtime::Delegate<void(luaBridge::CallbackId callbackID)>;

/// The scroll view of the list widgets. It can ask Lua for the next section of a list that is dragged past its end,
/// measure its content by the list items alone, and spring short content back to its pivot.
class MyUIScrollView : public UIScrollView {
public:
    /// Calls `callback` with the id whenever a drag ends with the grid scrolled past its end.
    void RegiestGetSection(UIGrid* itemGrid, GetSection callback, luaBridge::CallbackId callbackID);
    void RemoveGetSection();
    /// The height of the content, with the soft border, in panel heights. Throws NullReferenceError without a panel.
    float GetVerticalBoundPanelRatio();
    /// Like `Scroll`, but it also works while the node is inactive.
    void ScrollNoActive(float delta);
    /// Springs content that is not taller than a softly clipped view to the position that `contentPivot` names, and
    /// taller content back into the view.
    void SpringResetPosition();

    /// While the content fits, the bar has its full size and keeps its value.
    void UpdateScrollbarsInfo(UIProgressBar* bar, float contentMin, float contentMax, float contentSize, float viewSize,
                              bool inverted) override;
    static void Describe(runtime::TypeInfo<MyUIScrollView>& type);

    runtime::Ref<UIGrid> grid;
    GetSection GetSectionCallback;
    luaBridge::CallbackId callbakcID;
    /// The section check measures from the first to the last item, instead of multiplying the cell height.
    bool CalcCellSize = false;
    bool springBack = true;
    /// If true, all widgets count as content. If false, only list items and content markers do.
    bool PixelFix = true;

protected:
    runtime::Bounds MeasureContent() override;

private:
    void OnDragFinished(int32_t userID);
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyUIScrollView>();
