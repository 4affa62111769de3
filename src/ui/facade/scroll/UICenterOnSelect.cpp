/*
 * Turns a click or a message on a list item into a spring target for the panel above it.
 * `OnItemSelect` looks up that panel and either computes at once or arms a timer, which `Update`
 * runs down. Both ways end in `Calculate`, which derives the panel position from the item's
 * position and hands it to `SpringPanel`. For a view with a single scroll axis it first limits the
 * position to the ends of the content.
 */
#include "ui/facade/scroll/UICenterOnSelect.h"

#include "runtime/core/Clock.h"
#include "ui/controls/scroll/SpringPanel.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtMath.h"
#include "ui/core/panel/UIPanel.h"

template const runtime::Type& runtime::TypeOf<LightQz::UICenterOnSelect>();

namespace LightQz {

using namespace runtime;

static const Described<UICenterOnSelect> describedUICenterOnSelect;

void UICenterOnSelect::Describe(TypeInfo<UICenterOnSelect>& type) {
    type.Name("ZUroz.UI.UICenterOnSelect")
        .Base<StreamDataBehaviour>()
        .Field("isAutoTrigger", &UICenterOnSelect::isAutoTrigger)
        .Field("centerOffset", &UICenterOnSelect::centerOffset)
        .Field("delay", &UICenterOnSelect::delay)
        .Field("offset", &UICenterOnSelect::offset)
        .Message("OnClick", &UICenterOnSelect::OnClick)
        .Message("OnItemSelect", &UICenterOnSelect::OnItemSelect);
}

void UICenterOnSelect::OnClick() {
    if (isAutoTrigger) {
        OnItemSelect();
    }
}

void UICenterOnSelect::OnItemSelect() {
    // Selecting the item again during the wait starts the delay afresh.
    timer = 0;
    panel = GetNode().GetAbove<UIPanel>(true);
    startTimer = delay > 0.00001f;
    if (!startTimer) {
        Calculate();
    }
}

void UICenterOnSelect::Update() {
    // The frame in which the timer reaches the delay still only adds time, and the next one
    // calculates. The exchange clears the flag, so this happens once per selection.
    if (startTimer && timer < delay) {
        timer += Time::Delta();
    } else if (std::exchange(startTimer, false)) {
        Calculate();
    }
}

void UICenterOnSelect::Calculate() {
    // Without a clipped panel there is no window to centre in, so the selection has no effect.
    if (!panel || panel->clipping() == UIEnum::eClipping::eNone) {
        return;
    }
    const auto* view = panel->GetNode().Get<UIScrollView>();
    if (view == nullptr) {
        throw NullReferenceError("The panel above " + Name() + " has no scroll view.");
    }
    const Bounds content = WgtMath::CalculateRelativeWidgetBoundsTransform(&panel->Transform());
    const Vec4 clip = panel->finalClipRegion();
    const Vec3 position = panel->Transform().LocalPosition();
    // Half the size of the clip region, less the soft border, so that the end of the content stops
    // clear of it. A width of 400 with a softness of 10 gives 190.
    const Vec2 inset = Vec2{clip.z, clip.w} * 0.5f -
                       (panel->clipping() == UIEnum::eClipping::eSoftClip ? panel->clipSoftness() : Vec2{});
    // The panel's positions at the four ends of the content.
    const float left = clip.x + position.x - (content.Min().x + inset.x);
    const float right = clip.x + position.x - (content.Max().x - inset.x);
    const float top = clip.y + position.y - (content.Max().y - inset.y);
    const float bottom = clip.y + position.y - (content.Min().y + inset.y);

    // Negated, because the panel moves against the item: an item at x = 300 within the panel asks
    // for a panel position of -300.
    offset = -UISpace::Convert(Vec3{}, &Transform(), &panel->Transform());
    if (!view->canMoveHorizontally()) {
        const float y = offset.y + centerOffset;
        // Less than 2 units of travel counts as fitting, and the list then rests at its top end.
        const bool fits = bottom - top < 2 || (view->disableDragIfFits && clip.w >= content.Size().y);
        offset.x = position.x;
        offset.y = fits || y < top ? top : std::min(y, bottom);
    }
    if (!view->canMoveVertically()) {
        const float x = offset.x + centerOffset;
        const bool fits = left - right < 2 || (view->disableDragIfFits && clip.z >= content.Size().x);
        // `left` is the larger bound, as the panel moves left to show what is on the right. With
        // `left` = -100 and `right` = -500, an x of -700 becomes -500 and an x of 0 becomes -100.
        offset.x = fits || x > left ? left : std::max(x, right);
        offset.y = position.y;
    }
    SpringPanel::Begin(panel->GetNode(), offset, 20);
}

void UICenterOnSelect::StopSpring(Object* object) {
    const auto* view = dynamic_cast<UIScrollView*>(object);
    if (view != nullptr && view->GetNode().Get<SpringPanel>() != nullptr) {
        // The target is the place where the view already is, so the spring has no distance left to
        // cover. Advancing it here spares the wait for its next update.
        SpringPanel::Begin(view->GetNode(), view->Transform().LocalPosition(), 1000)->AdvanceTowardsPosition();
    }
}

}  // namespace LightQz
