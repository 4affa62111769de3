#pragma once

#include "ui/controls/grid/UIGrid.h"
#include "ui/widgets/list/ItemPool.h"
#include "ui/widgets/list/ItemTemplate.h"
#include "ui/widgets/list/UIGridPostionTween.h"

namespace LightQz {

/// A grid that makes its items from a UI template. A script gives the template's path and the number of items; on a
/// later logic frame the grid reports their find ids through `CallOnListLoadComplete`, and the script fills them. The
/// script may refill, clear or destroy the grid during the report.
class MyUIGrid : public UIGrid {
public:
    void SetData(luaBridge::CallbackId callBackId, int32_t refresNum);
    const std::string& itemLoadPath() const { return m_template.Path(); }
    /// Items that exist are kept, even if they were made from another template.
    void SetitemLoadPath(const std::string& path);
    /// Rebuilds the list on the first logic frame on which the template is loaded.
    void Refresh();
    void Reposition() override;
    /// Cuts the items' positions to whole units, and starts their slides if `isMoveTween` is set.
    void SetPosInteger();
    /// Stops the slides and a pending refresh, and releases the template. The items stay.
    virtual void Clear();
    /// Destroys all items and forgets the path and the count.
    virtual void OnResDestroy();
    /// Has no effect. It exists because scripts call it.
    void CallReposition() {}
    static void Describe(runtime::TypeInfo<MyUIGrid>& type);

    bool isMoveTween = false;
    /// Clears `isMoveTween` after the next `SetPosInteger`.
    bool isJustOneMoveTween = false;
    bool isRight2Left = true;

protected:
    void OnNodeDestroyed() override { OnResDestroy(); }
    /// The number of items after a refresh of a list that shows `shown`.
    virtual int32_t RefreshedSize(int32_t /*shown*/) const { return m_refresNum; }
    /// Brings the list up to `count` items, numbers them, and returns their find ids.
    std::vector<int32_t> Fill(Children& children, int32_t count);
    /// Calls the script. Entries for which there is no item yet are 0. Returns false if the script destroyed the grid.
    bool Report(std::vector<int32_t> findIds);

    ItemTemplate m_template{*this, [this] { OnTemplateLoaded(); }};
    /// The wanted number of items, or -1 before there is data.
    int32_t m_refresNum = -1;

private:
    void LoadTemplate();
    void OnTemplateLoaded();
    void OnRefreshTick();
    /// Runs the refresh that `Refresh` has requested.
    void _DoRefresh();
    void StopRefreshAndSlides();

    ItemPool m_pool;
    std::deque<UIGridPostionTween> _tweenList;
    luaBridge::CallbackId m_callBackId;
    /// The timer of the pending refresh, or 0.
    int32_t m_refreshId = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyUIGrid>();
