#pragma once

#include <gmock/gmock.h>

#include "tests/support/UIInputFixture.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/controls/scroll/SpringPanel.h"
#include "ui/controls/scroll/UIDragScrollView.h"
#include "ui/controls/scroll/UIScrollView.h"

/// Builds a list of quads of 100 by 100 pixels in a view of 300 by 300 at the centre of the screen. The first item is
/// at the top or left edge, so the list starts with `Scrolled()` at 0.
class ScrollFixture : public UIInputFixture {
protected:
    using eMovement = LightQz::UIEnum::eMovement;

    template <class View = LightQz::UIScrollView>
    View* MakeList(int count, eMovement movement = eMovement::eVertical) {
        clip = Add<LightQz::UIPanel>();
        clip->Setclipping(LightQz::UIEnum::eClipping::eSoftClip);
        clip->SetclipSoftness({});
        clip->SetbaseClipRegion({0, 0, 300, 300});
        View* made = clip->GetNode().Add<View>();
        view = made;
        view->movement = movement;
        content = LightQz::WgtTools::AddChildStepLayer(&clip->GetNode());
        content->Transform().SetLocalPosition(movement == eMovement::eVertical ? runtime::Vec3{0, 100, 0}
                                                                               : runtime::Vec3{-100, 0, 0});
        Fill(count);
        events.clear();
        view->RegistonDragStarted([this](int32_t) { events += "started "; });
        view->RegistonDragFinished([this](int32_t) { events += "finished "; });
        view->RegistonStoppedMoving([this](int32_t) { events += "stopped "; });
        Frames(2);
        return made;
    }
    /// Replaces the items.
    void Fill(int count) {
        while (content->ChildCount() > 0) {
            runtime::Destroy(content->ChildAt(0));
        }
        for (int i = 0; i < count; ++i) {
            const float offset = 100 * static_cast<float>(i);
            const bool isVertical = view->movement == eMovement::eVertical;
            runtime::Node& item =
                AddQuad(content.Get(), {isVertical ? 0 : offset, isVertical ? -offset : 0, 0})->GetNode();
            AddCollider(item);
            item.Add<LightQz::UIDragScrollView>();
        }
    }
    /// The grid keeps the items where they are.
    LightQz::UIGrid* AddGrid() {
        auto* grid = content->Add<LightQz::UIGrid>();
        grid->arrangement = LightQz::UIEnum::eArrangement::eVertical;
        grid->cellHeight = 100;
        return grid;
    }
    /// The distance by which the content has moved up or to the left.
    float Scrolled() const { return clip->Transform().LocalPosition().y - clip->Transform().LocalPosition().x; }

    /// Presses at the centre and moves in `direction` until the drag is recognised, which does not scroll yet.
    void Grab(runtime::Vec2 direction = {0, 1}) {
        Touch(Phase::Began, finger = {});
        DragBy(direction * 50);
    }
    void DragBy(runtime::Vec2 distance) { Touch(Phase::Moved, finger += distance); }
    void Release() { Touch(Phase::Ended, finger); }
    /// Runs until all momentum and springs have ended.
    static void Settle() { Frames(40, 0.1); }

    runtime::Ref<LightQz::UIPanel> clip;
    runtime::Ref<LightQz::UIScrollView> view;
    runtime::Ref<runtime::Node> content;
    runtime::Vec2 finger;
    std::string events;
};
