/*
 * Keeps one child of a list, its page, in the middle of a scroll view. Recenter, which also runs
 * when a drag ends, and FollowPage gather the candidates, choose the page nearest to the view's
 * centre and hand it to CenterOnTranform, which starts a SpringPanel on the view. LateUpdate picks
 * a replacement when the page has gone or the list was filled late. CanCenter attaches to the view
 * on first use, so Recenter calls it before it reads mScrollView.
 */
#include "ui/controls/scroll/UICenterOnChild.h"

#include <algorithm>
#include <limits>

#include "runtime/core/Log.h"
#include "ui/controls/bar/UIProgressBar.h"
#include "ui/controls/grid/UIChildLayout.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/controls/scroll/UIWrapContent.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UICenterOnChild>();

namespace LightQz {

using namespace runtime;

static const Described<UICenterOnChild> describedUICenterOnChild;

void UICenterOnChild::Describe(TypeInfo<UICenterOnChild>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UICenterOnChild")
        .Base<StreamDataBehaviour>()
        .Field("springStrength", &UICenterOnChild::springStrength)
        .Field("nextPageThreshold", &UICenterOnChild::nextPageThreshold)
        .Message("Recenter", &UICenterOnChild::Recenter)
        .Message("OnDragFinished", &UICenterOnChild::OnDragFinished);
}

void UICenterOnChild::OnEnable() {
    if (mScrollView) {
        mScrollView->centerOnChild = this;
        Recenter();
    }
}

void UICenterOnChild::OnDisable() {
    if (mScrollView && mScrollView->centerOnChild == this) {
        mScrollView->centerOnChild = nullptr;
    }
}

void UICenterOnChild::LateUpdate() {
    const bool hasPage = mCenteredObject && mCenteredObject->ActiveInTree();
    if ((hasPage && mHasCentered) || !mScrollView || mScrollView->isDragging() || Wraps() || !CanCenter()) {
        return;
    }
    if (hasPage) {
        // A page that was adopted without moving counts as centred once it lies less than one unit
        // from the centre.
        mHasCentered = Length(OffsetFromCenter(mCenteredObject->Transform())) < 1;
        return;
    }
    CollectCandidates();
    runtime::Transform* page = ChooseCandidate({});
    // A page that was set and has gone is replaced even by null, so that onCenter learns that no
    // page is left. A list that was centred before, or whose nearest page is out of view, is moved
    // as well.
    if (mCenteredObject.WasSet() || (page != nullptr && (mHasCentered || !IsInView(*page)))) {
        CenterOnTranform(page);
    } else if (page != nullptr) {  // The list was filled after its start, and stays where it is.
        mCenteredObject = &page->GetNode();
    }
}

void UICenterOnChild::OnDragFinished(int32_t /*userID*/) {
    // The handlers stay registered while the behaviour is disabled.
    if (Enabled()) {
        Recenter();
    }
}

bool UICenterOnChild::AttachToScrollView() {
    mScrollView = GetNode().GetAbove<UIScrollView>(true);
    if (!mScrollView) {
        Log::Warning(
            "UICenterOnChild requires LightQz.CommonSystem.UICommon.Interaction.UIScrollView on a parent System.Object "
            "in order to work UICenterOnChild");
        SetEnabled(false);
        return false;
    }
    const OnDragNotification handler = Bind<&UICenterOnChild::OnDragFinished>(this);
    mScrollView->centerOnChild = this;
    mScrollView->RegistonDragFinished(handler);
    for (UIProgressBar* bar : {mScrollView->horizontalScrollBar.Get(), mScrollView->verticalScrollBar.Get()}) {
        if (bar != nullptr) {
            bar->RegistonDragFinished(handler);
        }
    }
    return true;
}

void UICenterOnChild::Recenter() {
    if (CanCenter()) {
        Vec3 momentum = mScrollView->currentMomentum() * mScrollView->momentumAmount;
        // The momentum left at release is turned into a movement, so a flick can select a page
        // beyond the nearest one.
        CenterNearest(WgtMath::SpringDampenVec3(momentum, 9, 2) * 0.01f);
    }
}

void UICenterOnChild::FollowPage() {
    // A list that has not been centred yet stays where the template has it.
    if ((mHasCentered || (mScrollView && mScrollView->HasScrolled())) && CanCenter()) {
        const runtime::Transform& panel = mScrollView->Transform();
        const auto* spring = panel.GetNode().Get<SpringPanel>();
        // While a spring runs, its target counts instead of the current position: at x -100 on the
        // way to -300 under an unscaled parent, the movement is -200.
        const Vec3 target = spring != nullptr && spring->Enabled() ? spring->target : panel.LocalPosition();
        CenterNearest(UISpace::Convert(target, WgtTools::ParentOf(panel), nullptr) - UISpace::PositionOf(panel));
    }
}

bool UICenterOnChild::CanCenter() {
    return (mScrollView || AttachToScrollView()) && mScrollView->panel() != nullptr && GetNode().ChildCount() > 0;
}

void UICenterOnChild::CenterNearest(Vec3 movement) {
    CollectCandidates();
    CenterOnTranform(ChooseCandidate(movement));
}

Vec3 UICenterOnChild::PanelCenter() const {
    UIPanel& panel = *mScrollView->panel();
    const Quad corners = panel.GetLocalCorners();
    return UISpace::ToWorld(panel.Transform(), (corners[0] + corners[2]) * 0.5f);
}

Vec3 UICenterOnChild::OffsetFromCenter(const runtime::Transform& page) const {
    const ChildrenAtRest atRest(GetNode().Get<UIChildLayout>());
    const runtime::Transform& panel = mScrollView->Transform();
    return mScrollView->AlongMovableAxes(UISpace::Convert(Vec3{}, &page, &panel) -
                                         UISpace::ToLocal(panel, PanelCenter()));
}

bool UICenterOnChild::IsInView(const runtime::Transform& page) const {
    const Vec3 offset = OffsetFromCenter(page);
    const Vec2 size = mScrollView->panel()->GetViewSize();
    return std::abs(offset.x) < size.x / 2 && std::abs(offset.y) < size.y / 2;
}

void UICenterOnChild::CollectCandidates() {
    // The order of this list decides which page comes next when PageStep turns a page.
    if (auto* layout = GetNode().Get<UIChildLayout>()) {
        mCandidates = layout->GetChildList();
    } else {
        mCandidates.clear();
        for (const Node* child : GetNode().Children()) {
            mCandidates.push_back(&child->Transform());
        }
    }
    if (!Wraps()) {  // A wrapping list hides the pages that are out of view.
        std::erase_if(mCandidates, [](const runtime::Transform* page) { return !page->GetNode().ActiveInTree(); });
    }
}

bool UICenterOnChild::Wraps() const {
    return GetNode().Get<UIWrapContent>() != nullptr;
}

runtime::Transform* UICenterOnChild::ChooseCandidate(Vec3 movement) const {
    const ChildrenAtRest atRest(GetNode().Get<UIChildLayout>());
    // The content shifts by the movement, so the page that will reach the centre now lies the same
    // distance the other way: a movement of -200 puts the point 200 to the right.
    const Vec3 pickingPoint = PanelCenter() - movement;
    runtime::Transform* nearest = nullptr;
    float nearestDistance = std::numeric_limits<float>::max();
    const int count = static_cast<int>(mCandidates.size());
    int nearestPage = 0;
    for (int i = 0; i < count; ++i) {
        const Vec3 offset = UISpace::PositionOf(*mCandidates[i]) - pickingPoint;
        if (mCandidates[i]->GetNode().ActiveInTree() && Dot(offset, offset) < nearestDistance) {
            nearestDistance = Dot(offset, offset);
            nearest = mCandidates[i];
            nearestPage = i;
        }
    }

    // A step is added just where the nearest page is still the centred one; once a drag has
    // brought another page nearer, a step would go past it.
    const int step = nearest != nullptr && mCenteredObject == &nearest->GetNode() ? PageStep() : 0;
    if (step == 0) {
        return nearest;
    }
    const int page = nearestPage + step;
    // With five pages, a step back from page 0 gives (-1 + 5) % 5 = 4 in a wrapping list and stays
    // at 0 in others.
    return mCandidates[Wraps() ? (page + count) % count : std::clamp(page, 0, count - 1)];
}

int UICenterOnChild::PageStep() const {
    // A threshold of 0 or less turns page steps off, and so does a call made without a current
    // touch.
    if (!(nextPageThreshold > 0) || UICamera::currentTouch == nullptr) {
        return 0;
    }
    const Vec2 total = UICamera::currentTouch->totalDelta;
    const Vec3 swipe = Transform().Rotation() * Vec3{total.x, total.y, 0};
    const float delta = mScrollView->movement == UIEnum::eMovement::eHorizontal ? swipe.x
                        : mScrollView->movement == UIEnum::eMovement::eVertical ? swipe.y
                                                                                : Length(swipe);
    // With a threshold of 50, a swipe of 80 gives -1, one of -80 gives 1 and one of 30 gives 0.
    return delta > nextPageThreshold ? -1 : delta < -nextPageThreshold ? 1 : 0;
}

void UICenterOnChild::CenterOnTranform(runtime::Transform* target) {
    if (!mScrollView || mScrollView->panel() == nullptr) {
        return;
    }
    mCenteredObject = target != nullptr ? &target->GetNode() : nullptr;
    if (target != nullptr) {
        // This is set before the spring arrives, so LateUpdate leaves the page alone from here on
        // while it is active.
        mHasCentered = true;
        const runtime::Transform& panel = mScrollView->Transform();
        const Vec3 position = panel.LocalPosition() - OffsetFromCenter(*target);
        SpringPanel::Begin(panel.GetNode(), position, springStrength)->onFinished = onFinished;
    }
    // This runs as the movement starts, and also with null when there is no page; onFinished waits
    // for the arrival.
    if (onCenter) {
        onCenter(mCenteredObject.Get());
    }
}

}  // namespace LightQz
