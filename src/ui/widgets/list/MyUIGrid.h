#pragma once

#include "ui/widgets/list/ItemList.h"

namespace LightQz {

/// A grid that makes its items from a UI template. A script gives the template's path and the number of items; on a
/// later logic frame the grid reports their find ids through `CallOnListLoadComplete`, and the script fills them. The
/// script may refill, clear or destroy the grid during the report.
class MyUIGrid : public ItemList<UIGrid> {
public:
    /// Rebuilds the list on the first logic frame on which the template is loaded.
    void Refresh() override;
    void Reposition() override;
    void SetPosInteger() override;
    /// It also stops the slides and a pending refresh.
    void Clear() override;
    /// Has no effect. It exists because scripts call it.
    void CallReposition() {}
    static void Describe(runtime::TypeInfo<MyUIGrid>& type);

    /// Clears `isMoveTween` after the next `SetPosInteger`.
    bool isJustOneMoveTween = false;

protected:
    /// The number of items after a refresh of a list that shows `shown`.
    virtual int32_t RefreshedSize(int32_t /*shown*/) const { return m_refresNum; }
    /// Brings the list up to `count` items, numbers them, and returns their find ids.
    std::vector<int32_t> Fill(Children& children, int32_t count);
    /// Calls the script. Entries for which there is no item yet are 0. Returns false if the script destroyed the grid.
    bool Report(std::vector<int32_t> findIds);

private:
    void OnRefreshTick();
    /// Runs the refresh that `Refresh` has requested.
    void _DoRefresh();
    void StopRefreshAndSlides();

    /// The timer of the pending refresh, or 0.
    int32_t m_refreshId = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyUIGrid>();
