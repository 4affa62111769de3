/*
 * Fills a long grid in batches. The first refresh makes one batch, and each drag start or finish
 * near the end of the content adds another, until the requested count is reached. Both paths share
 * the base grid's filling and reporting.
 */
#include "ui/widgets/list/MyUIGridEx.h"

#include "runtime/core/Numbers.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/panel/UIPanel.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyUIGridEx>();

namespace LightQz {

static const runtime::Described<MyUIGridEx> describedMyUIGridEx;

void MyUIGridEx::Describe(runtime::TypeInfo<MyUIGridEx>& type) {
    type.Name("WgtExtend.List.MyUIGridEx")
        .Base<MyUIGrid>()
        .Field("onceInitMaxCount", &MyUIGridEx::onceInitMaxCount)
        .Field("m_scrollView", &MyUIGridEx::m_scrollView)
        .Message("SetOnceInitCount", &MyUIGridEx::SetOnceInitCount);
}

void MyUIGridEx::SetOnceInitCount(int32_t count) {
    // Counts whole lines: 4 with 3 per line makes 12 items. The product is formed as a double so
    // that it can't overflow an int.
    onceInitMaxCount = runtime::ToInt(static_cast<double>(count) * std::max(maxPerLine, 1));
    // The exchange comes last, so the flag is set only when the handlers are really registered,
    // and just once.
    if (onceInitMaxCount >= 1 && m_scrollView && !std::exchange(isRegistDrag, true)) {
        m_scrollView->RegistonDragStarted(runtime::Bind<&MyUIGridEx::ShowNextOnDrag>(this));
        m_scrollView->RegistonDragFinished(runtime::Bind<&MyUIGridEx::ShowNextOnDrag>(this));
    }
}

void MyUIGridEx::OnResDestroy() {
    MyUIGrid::OnResDestroy();
    if (std::exchange(isRegistDrag, false) && m_scrollView) {
        m_scrollView->RemoveonDragStarted(runtime::Bind<&MyUIGridEx::ShowNextOnDrag>(this));
        m_scrollView->RemoveonDragFinished(runtime::Bind<&MyUIGridEx::ShowNextOnDrag>(this));
    }
}

int32_t MyUIGridEx::RefreshedSize(int32_t shown) const {
    // A refresh keeps batches that were already added: of 100 entries in batches of 20, a list
    // showing 40 stays at 40, and an empty one gets 20.
    return onceInitMaxCount < 1 ? m_refresNum : std::min(m_refresNum, std::max(onceInitMaxCount, shown));
}

void MyUIGridEx::ShowNextOnDrag(int32_t /*userID*/) {
    if (onceInitMaxCount < 1 || onceInitMaxCount >= m_refresNum || !m_template.IsLoaded() || !m_scrollView) {
        return;
    }
    Children children = GetChildList();
    if (std::ssize(children) == m_refresNum || !IsNearEnd()) {
        return;
    }
    // The sum is 64 bits wide, so a huge batch can't overflow before it is limited.
    const int64_t count = std::min<int64_t>(m_refresNum, std::ssize(children) + onceInitMaxCount);
    std::vector<int32_t> findIds = Fill(children, static_cast<int32_t>(count));
    ResetPosition(children);
    if (Report(std::move(findIds))) {
        // The children are fetched again because the script may have changed them.
        TruncatePositions(GetChildList());
    }
}

bool MyUIGridEx::IsNearEnd() const {
    const runtime::Bounds content = m_scrollView->bounds();
    const runtime::Vec2 corner{content.Max().x, content.Min().y};  // The list grows to the right and down.
    const runtime::Ref<UIPanel> panel = m_scrollView->panel();
    const runtime::Vec3 distance = panel->CalculateConstrainOffset(corner, corner);
    // A batch of 12 with cells 200 high loads more once the end is less than 6 * 200 = 1200 away.
    const auto halfBatch = static_cast<float>(onceInitMaxCount / 2);
    switch (m_scrollView->movement) {
        case UIEnum::eMovement::eVertical: return distance.y < halfBatch * cellHeight;
        // The offset that brings an end on the right back into view points left, hence the minus.
        case UIEnum::eMovement::eHorizontal: return -distance.x < halfBatch * cellWidth;
        default: return true;
    }
}

}  // namespace LightQz
