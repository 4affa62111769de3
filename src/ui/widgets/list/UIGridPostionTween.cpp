/*
 * Runs a chain of sideways slides over the items of a list. `PlayChain` puts the items at their
 * start offsets and plays the first slide; `OnFrame` then shortens the offset step by step and
 * starts the next slide. The offset is kept apart from the end position, so a layout can put the
 * items at rest, move them and let them slide on.
 */
#include "ui/widgets/list/UIGridPostionTween.h"

#include <cmath>

#include "kernel/app/IntervalTimer.h"
#include "runtime/scene/Node.h"
#include "ui/core/UIWidget.h"
#include "ui/facade/scroll/UIToolUtil.h"

namespace LightQz {

/// The length of each step in percent of the way. The last step ends exactly at the target.
constexpr float kSlideSteps[UIGridPostionTween::MAX_COUNT] = {4, 6, 7, 8, 9, 10, 11, 12, 15, 17};

UIGridPostionTween::UIGridPostionTween(runtime::Transform& item, UIGridPostionTween* nextTween, runtime::Vec3 endPos,
                                       bool isRight2Left)
    : m_tran(&item), m_nextTween(nextTween), m_endPos{endPos.x, endPos.y, 0} {
    const float width = UIToolUtil::GetTransformBounds(item, false).Size().x;
    // Right to left starts at the right, one width beyond the end position; the other way starts
    // at the left with a negative offset.
    m_startX = m_offsetX = isRight2Left ? width : -width;
    PlaceItem(m_offsetX);
}

void UIGridPostionTween::PlaceItem(float offset) {
    if (m_tran) {  // The chain goes on even if a script has destroyed this item.
        m_tran->SetLocalPosition({m_endPos.x + offset, m_endPos.y, m_endPos.z});
    }
}

void UIGridPostionTween::Play() {
    m_frameIndex = 0;
    ZUroz::IntervalTimer& timers = *ZUroz::IntervalTimer::Inst();
    timers.ClearLoop(m_timerId);
    m_timerId = timers.SetFrameLoop(runtime::Bind<&UIGridPostionTween::OnFrame>(this), 1, MAX_COUNT);
    // This call takes the first step, so nine are left for the timer; `Dispose` ends the loop at
    // the tenth.
    OnFrame();
}

void UIGridPostionTween::OnFrame() {
    // Each step is a share of the whole way, not of the rest. From 200, the first two steps give
    // 192 and 180. The ten shares add up to 99, so the last step sets the offset to 0 itself.
    m_offsetX -= m_startX * kSlideSteps[m_frameIndex] / 100;
    ++m_frameIndex;
    if (m_frameIndex == MAX_COUNT) {
        m_offsetX = 0;
    }
    PlaceItem(m_offsetX);
    if (m_frameIndex == 2 && m_nextTween != nullptr) {
        m_nextTween->Play();
    } else if (m_frameIndex == MAX_COUNT) {
        Dispose();
    }
}

void UIGridPostionTween::Dispose() {
    // The id is reset along with the timer, as the destructor calls this again after a finished
    // slide.
    ZUroz::IntervalTimer::Inst()->ClearLoop(std::exchange(m_timerId, 0));
    m_tran = nullptr;
    m_nextTween = nullptr;
}

void UIGridPostionTween::PlayChain(std::span<runtime::Transform* const> items, bool isRight2Left, Slides& slides) {
    slides.clear();
    // An item without active widgets, as in a closed view, cannot be measured, and nobody would see it slide.
    UIGridPostionTween* first = nullptr;
    // Goes backwards because each slide needs the address of the next one, and a deque keeps
    // addresses when it grows at its end. For items A, B, C where B has no widget, C is made first
    // and A links to C.
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
        if ((*item)->GetNode().GetBelow<UIWidget>() != nullptr) {
            first = &slides.emplace_back(**item, first, (*item)->LocalPosition(), isRight2Left);
        }
    }
    if (first != nullptr) {
        first->Play();
    }
}

void UIGridPostionTween::EndAll(Slides& slides) {
    SetAtRest(slides, true);
    slides.clear();
}

void UIGridPostionTween::SetAtRest(Slides& slides, bool isAtRest) {
    for (UIGridPostionTween& slide : slides) {
        // `m_offsetX` stays as it is, so a later call with false finds the way back. A finished
        // slide has no item and moves nothing.
        slide.PlaceItem(isAtRest ? 0 : slide.m_offsetX);
    }
}

void UIGridPostionTween::Resume(Slides& slides) {
    for (UIGridPostionTween& slide : slides) {
        if (slide.m_tran) {
            // The items must be at rest here. An item placed at 100 but still shifted by 40 would
            // take 140 as its end.
            slide.m_endPos = TruncatePosition(slide.m_tran->LocalPosition());
            slide.PlaceItem(slide.m_offsetX);
        }
    }
}

runtime::Vec3 TruncatePosition(runtime::Vec3 position) {
    // Cuts towards zero: 3.7 becomes 3 and -3.7 becomes -3.
    return {std::trunc(position.x), std::trunc(position.y), position.z};
}

void TruncatePositions(std::span<runtime::Transform* const> items) {
    for (runtime::Transform* item : items) {
        item->SetLocalPosition(TruncatePosition(item->LocalPosition()));
    }
}

}  // namespace LightQz
