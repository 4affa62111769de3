#include "ui/facade/UIToSceneComponent.h"

#include <algorithm>
#include <cmath>

#include "kernel/app/IntervalTimer.h"
#include "runtime/core/Clock.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Node.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/controls/tween/TweenAlpha.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/controls/tween/UIPlayTween.h"
#include "ui/core/UISpace.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/facade/layout/AutoFullScreen.h"

namespace luaBridge {

using LightQz::UIPanel;
using LightQz::UITweener;
using ZUroz::IntervalTimer;

namespace {

constexpr runtime::Vec3 HidePos{10000, 10000, 0};
constexpr double kSecondsBeforeDeactivation = 180;
constexpr float kFadeSeconds = 0.1f;
/// The tween groups of the views' own animations are higher.
constexpr int32_t kLastForeignGroup = 1001;
/// The depths that are kept free for a tutorial guide.
constexpr int32_t kGuideDepths = 50;

/// Returns the component of this type that slides the view. Others on the node belong to its template, whose scripts
/// play them.
template <class T>
T* SlidePart(runtime::Node& node) {
    const std::vector<T*> parts = node.GetAll<T>();
    const auto own = std::ranges::find_if(parts, [](const T* part) { return part->tweenGroup > kLastForeignGroup; });
    return own != parts.end() ? *own : node.Add<T>();
}

template <class Tween, class Value>
void SetUpSlide(runtime::Node& node, Value from, Value to, float seconds, int32_t group) {
    Tween* tween = SlidePart<Tween>(node);
    tween->from = from;
    tween->to = to;
    tween->duration = seconds;
    tween->tweenGroup = group;
    tween->useFixedUpdate = true;
}

std::vector<UITweener*> SlideTweens(const runtime::Node& node) {
    std::vector<UITweener*> tweens = node.GetAll<UITweener>();
    std::erase_if(tweens, [](const UITweener* tween) { return tween->tweenGroup <= kLastForeignGroup; });
    return tweens;
}

/// Returns the panels in the tree, without that of an open popup list. It stays above all views, and the next view must
/// not be stacked above it.
std::vector<UIPanel*> StackedPanels(const runtime::Node& tree) {
    std::vector<UIPanel*> panels = tree.GetAllBelow<UIPanel>(true);
    std::erase_if(panels, [](const UIPanel* panel) { return panel->depth() == LightQz::UIPopupList::kPanelDepth; });
    return panels;
}

/// Adds `offset` to the depth of every panel in the tree. Returns the highest result, or `atLeast` if that is higher.
int32_t RaisePanels(const runtime::Node& tree, int64_t offset, int32_t atLeast) {
    const std::vector<UIPanel*> panels = StackedPanels(tree);
    for (UIPanel* panel : panels) {
        panel->RaiseTo(static_cast<int32_t>(panel->depth() + offset), panel == panels.back());
        atLeast = std::max(atLeast, panel->depth());
    }
    return atLeast;
}

}  // namespace

UIToSceneComponent::UIToSceneComponent(int32_t findId, int32_t uId, ViewOptions options)
    : findId(findId), uId(uId), options(std::move(options)) {}

UIToSceneComponent::~UIToSceneComponent() {
    IntervalTimer::Inst()->ClearLoop(m_fakeInterval);
}

void UIToSceneComponent::Attach(runtime::Node& node, runtime::Node& layer, runtime::Node& parent, int32_t baseDepth) {
    obj = &node;
    parentTran = &parent;
    UIPanel* rootPanel = node.Get<UIPanel>();
    if (rootPanel != nullptr) {
        m_initDepth = rootPanel->depth() - rootPanel->raisedBy();
    }
    RaisePanels(node, baseDepth, baseDepth);
    m_minDepth = m_maxDepth = baseDepth;
    if (const std::vector<UIPanel*> panels = StackedPanels(node); !panels.empty()) {
        const auto [lowest, highest] = std::ranges::minmax(panels, {}, &UIPanel::depth);
        m_minDepth = lowest->depth();
        m_maxDepth = highest->depth();
    }

    EndSlide();
    UIUtilsFacade::MoveContent(node, layer, true);
    layoutPos = UIUtilsFacade::UIPanelLayout(node.Transform(), options.positionType, options.posX, options.posY,
                                             options.isLocalPos, false);
    MoveToLayoutPosition();
    for (AutoFullScreen* part : node.GetAllBelow<AutoFullScreen>(true)) {
        part->AdjustAgain();
    }
    if (rootPanel != nullptr) {
        m_initAlpah = rootPanel->GetAlpha();
    }
    Enter(State::Opening);
}

void UIToSceneComponent::Detach() {
    if (m_state != State::Shown) {
        EndSlide();
        Enter(State::Closed);
    }
    obj = nullptr;
    parentTran = nullptr;
    IsHideView = false;
    delayedShow.Stop();
}

// What is seen -----------------------------------------------------------------------------------------------------
//
// Each change of a node's parent or active state runs hooks that may destroy the view, so `obj` is tested again.

void UIToSceneComponent::Enter(State state) {
    m_state = state;
    IntervalTimer::Inst()->ClearLoop(std::exchange(m_fakeInterval, -1));
    if (!obj) {
        return;
    }
    // A view that is moved away is also transparent, because what is anchored to the screen stays there.
    const bool isTransparent = state == State::Opening || state == State::MovedAway;
    if (UIPanel* panel = obj->Get<UIPanel>(); panel != nullptr && !IsSliding()) {
        panel->SetAlpha(isTransparent ? 0 : m_initAlpah);
    }
    if (state == State::Opening || state == State::Closed) {
        obj->SetActive(state == State::Opening);
    } else if (state == State::MovedAway) {
        obj->Transform().SetLocalPosition(HidePos);
        m_movedAwayAt = runtime::Time::Now();
        m_fakeInterval =
            IntervalTimer::Inst()->SetFrameLoop(runtime::Bind<&UIToSceneComponent::CheckMovedAway>(this), 1, -1);
    }
}

void UIToSceneComponent::Place() {
    if (!obj || (!HasDirection() && options.isSetActiveClose && !IsOutOfSight())) {
        return;
    }
    const bool isSliding = IsSliding();
    if (parentTran) {
        UIUtilsFacade::MoveContent(*obj, *parentTran, !isSliding);
    }
    if (obj && !isSliding) {
        MoveToLayoutPosition();
    }
    if (obj && m_isStackedElsewhere) {
        StackPanels(m_minDepth);
    }
}

void UIToSceneComponent::MoveToLayoutPosition() {
    runtime::Transform& transform = obj->Transform();
    if (options.isLocalPos) {
        transform.SetLocalPosition(layoutPos);
        return;
    }
    LightQz::UISpace::MoveTo(transform, layoutPos);
    const runtime::Vec3 local = transform.LocalPosition();
    transform.SetLocalPosition({std::trunc(local.x), std::trunc(local.y), std::trunc(local.z)});
}

void UIToSceneComponent::Show() {
    Enter(State::Shown);
    if (obj && HasDirection()) {
        obj->SetActive(false);  // Its widgets look for their panel again when they are enabled.
    }
    if (obj) {
        obj->SetActive(options.isInitActive);
    }
}

void UIToSceneComponent::SlideIn(int32_t number) {
    Enter(State::Opening);
    PlaySlide(number, true);
    if (obj) {
        for (AutoFullScreen* part : obj->GetAllBelow<AutoFullScreen>(true)) {
            part->StayCentred(*SlidePart<LightQz::TweenPosition>(*obj));
        }
    }
}

void UIToSceneComponent::SlideOut(int32_t number) {
    if (m_state == State::Shown && obj && obj->Active()) {
        Enter(State::Leaving);
        PlaySlide(number, false);
    } else if (m_state != State::Leaving) {
        Close();  // It is not seen.
    }
}

void UIToSceneComponent::PlaySlide(int32_t number, bool forward) {
    if (!obj) {
        return;
    }
    MoveToLayoutPosition();
    const runtime::Vec3 end = obj->Transform().LocalPosition();
    const int32_t group = kLastForeignGroup + number;
    SetUpSlide<LightQz::TweenPosition>(*obj, runtime::Vec3{end.x, -200, 0}, end, kSlideSeconds, group);
    SetUpSlide<LightQz::TweenAlpha>(*obj, 0.002f, 1.0f, kFadeSeconds, group);
    auto* player = SlidePart<LightQz::UIPlayTween>(*obj);
    player->tweenGroup = group;
    player->trigger = LightQz::UIEnum::eTrigger::eNonAuto;  // A click on the window must not slide it in again.
    player->ifDisabledOnPlay = LightQz::UIEnum::eEnableCondition::eEnableThenPlay;
    player->resetOnPlay = true;
    player->resetIfDisabled = true;
    player->Play(forward);
}

bool UIToSceneComponent::IsSliding() const {
    return std::ranges::any_of(SlideTweens(*obj), &UITweener::Enabled);
}

void UIToSceneComponent::EndSlide() {
    if (!obj) {
        return;
    }
    for (UITweener* tween : SlideTweens(*obj)) {
        if (tween->tweenFactor() < 1) {
            tween->SettweenFactor(1);
            tween->Sample(1, true);
        }
        tween->SetEnabled(false);
    }
}

void UIToSceneComponent::Close() {
    delayedShow.Stop();
    EndSlide();
    Enter(options.isSetActiveClose ? State::Closed : State::MovedAway);
}

void UIToSceneComponent::MoveAway() {
    Enter(State::MovedAway);
}

bool UIToSceneComponent::TakeBack() {
    if (m_state != State::MovedAway) {
        return false;
    }
    Enter(State::Shown);
    return true;
}

bool UIToSceneComponent::IsOutOfSight() const {
    return obj && obj->Transform().LocalPosition().x > HidePos.x / 2;
}

void UIToSceneComponent::CheckMovedAway() {
    if (!IsOutOfSight()) {
        TakeBack();
    } else if (runtime::Time::Now() - m_movedAwayAt > kSecondsBeforeDeactivation) {
        Enter(State::Closed);
    }
}

// Depths -----------------------------------------------------------------------------------------------------------

void UIToSceneComponent::Rebase(int32_t base, bool stackedElsewhere) {
    if (!obj) {
        return;
    }
    const int32_t start = AddDepths(base, isExistGuide ? kGuideDepths + 1 : 1);
    if (stackedElsewhere) {
        m_isStackedElsewhere = true;
        m_maxDepth = static_cast<int32_t>(int64_t{start} + m_maxDepth - m_minDepth);
        m_minDepth = start;
    } else {
        StackPanels(start);
    }
}

void UIToSceneComponent::StackPanels(int32_t start) {
    int64_t lowest = m_minDepth;
    if (std::exchange(m_isStackedElsewhere, false)) {
        const std::vector<UIPanel*> panels = StackedPanels(*obj);
        lowest = panels.empty() ? start : std::ranges::min(panels, {}, &UIPanel::depth)->depth();
    }
    m_maxDepth = RaisePanels(*obj, start - lowest, start);
    m_minDepth = start;
}

void UIToSceneComponent::BecomeGuide() {
    const runtime::Node* parent = obj->Parent();
    m_isStackedElsewhere = true;
    m_guideParent = parent != nullptr ? parent->Id() : 0;
}

bool UIToSceneComponent::IsGuide() const {
    return m_guideParent != 0 && obj && obj->Parent() != nullptr && obj->Parent()->Id() == m_guideParent;
}

int64_t UIToSceneComponent::HighestOwnDepth(const UIPanel& rootPanel) const {
    int64_t highest = m_minDepth;
    const runtime::Node* otherView = nullptr;
    for (const UIPanel* panel : StackedPanels(*obj)) {
        if (otherView != nullptr && panel->GetNode().IsBelow(*otherView)) {
            continue;
        }
        if (panel->raisedBy() > rootPanel.raisedBy()) {
            otherView = &panel->GetNode();  // `StackAbove` raises other views further than the root.
        } else if (panel->depth() <= m_maxDepth) {
            highest = std::max(highest, int64_t{panel->depth()});
        }
    }
    return highest;
}

void UIToSceneComponent::StackAbove(const runtime::Node& tree) {
    const std::vector<UIPanel*> panels = StackedPanels(tree);
    if (panels.empty()) {
        return;
    }
    const int32_t raisedBy = panels.front()->raisedBy();
    const UIPanel* rootPanel = obj ? obj->Get<UIPanel>() : nullptr;
    if (rootPanel != nullptr && int64_t{raisedBy} + m_initDepth > HighestOwnDepth(*rootPanel)) {
        const int32_t highest = std::ranges::max(panels, {}, &UIPanel::depth)->depth();
        if (highest <= m_maxDepth || !tree.IsBelow(*obj)) {
            return;  // An earlier call has put it there, or it is a view that was opened above this one.
        }
    }
    m_maxDepth = RaisePanels(tree, int64_t{m_maxDepth} - m_initDepth + 1 - raisedBy, m_maxDepth);
}

void UIToSceneComponent::ShiftPanels(const runtime::Node& tree, int32_t value) {
    for (UIPanel* panel : StackedPanels(tree)) {
        const std::string& name = panel->GetNode().Name();
        const bool isGuide = name.find("guide") != std::string::npos || name.find("Guide") != std::string::npos;
        panel->SetDepth(AddDepths(panel->depth(), isGuide ? AddDepths(value, kGuideDepths) : value), true);
        if (!isGuide && !IsGuide()) {
            m_maxDepth = std::max(m_maxDepth, panel->depth());
        }
    }
}

const runtime::Type& UIToSceneComponent::ExactType() const {
    return runtime::TypeOf<UIToSceneComponent>();
}

}  // namespace luaBridge
