/*
 * Rebuilds a grid of template items in a timer tick, not in the call that requests it. The tick
 * asks for the template until it is loaded, then trims or fills the item pool, lays the items out
 * and reports their find ids. Since the script may destroy the grid in that report, members are
 * touched afterwards only if it survived.
 */
#include "ui/widgets/list/MyUIGrid.h"

#include "kernel/app/IntervalTimer.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/widgets/list/MyUIGridItem.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyUIGrid>();

namespace LightQz {

static const runtime::Described<MyUIGrid> describedMyUIGrid;

void MyUIGrid::Describe(runtime::TypeInfo<MyUIGrid>& type) {
    DescribeList(type.Name("WgtExtend.List.MyUIGrid"))
        .Field("isJustOneMoveTween", &MyUIGrid::isJustOneMoveTween)
        .Message("CallReposition", &MyUIGrid::CallReposition);
}

void MyUIGrid::Refresh() {
    // Further requests before the tick share the pending timer.
    if (m_refreshId == 0) {
        m_refreshId = ZUroz::IntervalTimer::Inst()->SetFrameLoop(runtime::Bind<&MyUIGrid::OnRefreshTick>(this), 1, -1);
    }
}

void MyUIGrid::OnRefreshTick() {
    if (m_template.IsLoaded()) {
        _DoRefresh();
    } else {
        LoadTemplate();
    }
}

void MyUIGrid::_DoRefresh() {
    // The timer goes first, so that a Refresh from within the report can start a new one.
    StopRefreshAndSlides();
    // A negative count leaves the items as they are.
    if (m_refresNum < 0) {
        return;
    }
    Children children = GetChildList();
    const int32_t count = RefreshedSize(static_cast<int32_t>(children.size()));
    m_pool.Trim(children, count);
    std::vector<int32_t> findIds = Fill(children, count);
    Reposition();
    if (Report(std::move(findIds))) {
        SetPosInteger();
    }
}

std::vector<int32_t> MyUIGrid::Fill(Children& children, int32_t count) {
    m_pool.Fill(children, count, m_template);
    return ItemPool::Number(children);
}

bool MyUIGrid::Report(std::vector<int32_t> findIds) {
    const auto filled = static_cast<int32_t>(findIds.size());
    // With 10 items of 30, the script gets 30 ids, the last 20 of them 0, and an end of 9.
    findIds.resize(std::max(filled, m_refresNum));
    const runtime::Ref<MyUIGrid> self = this;
    luaBridge::CallBackManager::CallOnListLoadComplete(m_callBackId, {.value0 = std::move(findIds), .end = filled - 1});
    return static_cast<bool>(self);
}

void MyUIGrid::Reposition() {
    // Items that slide to their places do not spring there as well.
    const runtime::ScopedAssign placesAtOnce(animateSmoothly, animateSmoothly && !isMoveTween);
    LayOutSliding([this] { UIGrid::Reposition(); });
}

void MyUIGrid::SetPosInteger() {
    ItemList::SetPosInteger();
    if (isJustOneMoveTween) {
        isMoveTween = false;
    }
}

void MyUIGrid::StopRefreshAndSlides() {
    UIGridPostionTween::EndAll(_tweenList);
    // Zeroing the id lets the next Refresh start a timer.
    ZUroz::IntervalTimer::Inst()->ClearLoop(std::exchange(m_refreshId, 0));
}

void MyUIGrid::Clear() {
    StopRefreshAndSlides();
    ItemList::Clear();
}

}  // namespace LightQz
