#include "ui/widgets/list/MyUIGrid.h"

#include "kernel/app/IntervalTimer.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/widgets/list/MyUIGridItem.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyUIGrid>();

namespace LightQz {

static const runtime::Described<MyUIGrid> describedMyUIGrid;

void MyUIGrid::Describe(runtime::TypeInfo<MyUIGrid>& type) {
    type.Name("WgtExtend.List.MyUIGrid")
        .Base<UIGrid>()
        .Property("_itemLoadPath", &MyUIGrid::itemLoadPath, &MyUIGrid::SetitemLoadPath)
        .Field("isMoveTween", &MyUIGrid::isMoveTween)
        .Field("isJustOneMoveTween", &MyUIGrid::isJustOneMoveTween)
        .Field("isRight2Left", &MyUIGrid::isRight2Left)
        .Message("Refresh", &MyUIGrid::Refresh)
        .Message("SetPosInteger", &MyUIGrid::SetPosInteger)
        .Message("CallReposition", &MyUIGrid::CallReposition)
        .Message("Clear", &MyUIGrid::Clear)
        .Message("OnResDestroy", &MyUIGrid::OnResDestroy);
}

void MyUIGrid::SetData(luaBridge::CallbackId callBackId, int32_t refresNum) {
    m_callBackId = callBackId;
    m_refresNum = refresNum;
    Refresh();
}

void MyUIGrid::SetitemLoadPath(const std::string& path) {
    if (path != m_template.Path()) {
        m_template.SetPath(path);
        if (m_refresNum >= 0) {
            LoadTemplate();
        }
    }
}

void MyUIGrid::LoadTemplate() {
    if (m_template.NeedsLoad()) {
        Clear();
        m_template.Load();
    }
}

void MyUIGrid::OnTemplateLoaded() {
    ItemPool::SetInitParams(*this);
    Refresh();
}

void MyUIGrid::Refresh() {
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
    StopRefreshAndSlides();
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
    findIds.resize(std::max(filled, m_refresNum));
    const runtime::Ref<MyUIGrid> self = this;
    luaBridge::CallBackManager::CallOnListLoadComplete(m_callBackId, {.value0 = std::move(findIds), .end = filled - 1});
    return static_cast<bool>(self);
}

void MyUIGrid::Reposition() {
    UIGridPostionTween::Pause(_tweenList);
    UIGrid::Reposition();
    KeepInView();  // Items that slide cannot be measured later.
    UIGridPostionTween::Resume(_tweenList);
}

void MyUIGrid::SetPosInteger() {
    const Children children = GetChildList();
    UIGridPostionTween::Pause(_tweenList);
    TruncatePositions(children);
    if (isMoveTween) {
        UIGridPostionTween::PlayChain(children, isRight2Left, _tweenList);
    } else {
        UIGridPostionTween::Resume(_tweenList);
    }
    if (isJustOneMoveTween) {
        isMoveTween = false;
    }
}

void MyUIGrid::StopRefreshAndSlides() {
    UIGridPostionTween::EndAll(_tweenList);
    ZUroz::IntervalTimer::Inst()->ClearLoop(std::exchange(m_refreshId, 0));
}

void MyUIGrid::Clear() {
    m_pool.ClearItems();
    StopRefreshAndSlides();
    m_template.Release();
}

void MyUIGrid::OnResDestroy() {
    Clear();
    m_refresNum = -1;
    m_pool = {};
    m_template.DestroyItems();
}

}  // namespace LightQz
