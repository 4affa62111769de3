#include "ui/widgets/list/UIGridPostionTween.h"

#include <cmath>

#include "kernel/app/IntervalTimer.h"
#include "runtime/scene/Node.h"
#include "ui/facade/scroll/UIToolUtil.h"

namespace LightQz {

/// The length of each step in percent of the way. The last step ends exactly at the target.
constexpr float kSlideSteps[UIGridPostionTween::MAX_COUNT] = {4, 6, 7, 8, 9, 10, 11, 12, 15, 17};

UIGridPostionTween::UIGridPostionTween(runtime::Transform& item, UIGridPostionTween* nextTween, runtime::Vec3 endPos,
                                       bool isRight2Left)
    : m_tran(&item), m_nextTween(nextTween), m_endX(endPos.x) {
    const float width = UIToolUtil::GetTransformBounds(item, false).Size().x;
    m_startX = isRight2Left ? m_endX + width : m_endX - width;
    m_moveVec = {m_startX, endPos.y, 0};
    item.SetLocalPosition(m_moveVec);
}

void UIGridPostionTween::Play() {
    m_frameIndex = 0;
    ZUroz::IntervalTimer& timers = *ZUroz::IntervalTimer::Inst();
    timers.ClearLoop(m_timerId);
    m_timerId = timers.SetFrameLoop(runtime::Bind<&UIGridPostionTween::OnFrame>(this), 1, MAX_COUNT);
    OnFrame();
}

void UIGridPostionTween::OnFrame() {
    m_moveVec.x += (m_endX - m_startX) * kSlideSteps[m_frameIndex] / 100;
    ++m_frameIndex;
    if (m_frameIndex == MAX_COUNT) {
        m_moveVec.x = m_endX;
    }
    if (m_tran) {  // The chain goes on even if a script has destroyed this item.
        m_tran->SetLocalPosition(m_moveVec);
    }
    if (m_frameIndex == 2 && m_nextTween != nullptr) {
        m_nextTween->Play();
    } else if (m_frameIndex == MAX_COUNT) {
        Dispose();
    }
}

void UIGridPostionTween::Dispose() {
    ZUroz::IntervalTimer::Inst()->ClearLoop(std::exchange(m_timerId, 0));
    m_tran = nullptr;
    m_nextTween = nullptr;
}

void UIGridPostionTween::PlayChain(std::span<runtime::Transform* const> items, bool isRight2Left,
                                   std::deque<UIGridPostionTween>& slides) {
    // The items of a closed view have no active widgets to measure, and nobody would see them slide.
    UIGridPostionTween* first = nullptr;
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
        if ((*item)->GetNode().ActiveInTree()) {
            first = &slides.emplace_back(**item, first, (*item)->LocalPosition(), isRight2Left);
        }
    }
    if (first != nullptr) {
        first->Play();
    }
}

runtime::Vec3 TruncatePosition(runtime::Vec3 position) {
    return {std::trunc(position.x), std::trunc(position.y), position.z};
}

void TruncatePositions(std::span<runtime::Transform* const> items) {
    for (runtime::Transform* item : items) {
        item->SetLocalPosition(TruncatePosition(item->LocalPosition()));
    }
}

}  // namespace LightQz
