/*
 * Moves the hover from node to node with the arrow keys and Tab. Enabled components register in
 * one shared list, and the search for a neighbour runs over that list, weighing the direction and
 * distance between centres. A usable neighbour named in the data comes before the search. Both key
 * handlers first claim the frame through a frame number that all components share, then pass the
 * node they found to the event camera as the hovered one. The older form of the component converts
 * its references before it joins the list.
 */
#include "ui/controls/navigation/UIKeyNavigation.h"

#include <limits>

#include "runtime/core/Clock.h"
#include "runtime/graphics/Camera.h"
#include "ui/controls/field/UIInput.h"
#include "ui/controls/navigation/UIKeyBinding.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/core/UIWidget.h"
#include "ui/input/UICamera.h"

// The header declares this instantiation extern, so users of the type link against the one emitted
// here.
template const runtime::Type& runtime::TypeOf<LightQz::UIKeyNavigation>();

namespace LightQz {
namespace {

const runtime::Described<UIKeyNavigation> describedUIKeyNavigation;
const runtime::Described<UIButtonKeys> describedUIButtonKeys;

/// Just below the cosine of 45 degrees.
constexpr float kLeastAlignment = 0.707f;

// The list is a local static, so it is constructed on first use and does not depend on the order
// in which static objects are initialised.
std::vector<UIKeyNavigation*>& EnabledNavigations() {
    static std::vector<UIKeyNavigation*> navigations;
    return navigations;
}

}  // namespace

void UIKeyNavigation::Describe(runtime::TypeInfo<UIKeyNavigation>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIKeyNavigation")
        .Base<StreamDataBehaviour>()
        .Field("constraint", &UIKeyNavigation::constraint)
        .Field("onUp", &UIKeyNavigation::onUp)
        .Field("onDown", &UIKeyNavigation::onDown)
        .Field("onLeft", &UIKeyNavigation::onLeft)
        .Field("onRight", &UIKeyNavigation::onRight)
        .Field("onClick", &UIKeyNavigation::onClick)
        .Field("onTab", &UIKeyNavigation::onTab)
        .Field("startsSelected", &UIKeyNavigation::startsSelected)
        .Message("OnNavigate", &UIKeyNavigation::OnNavigate)
        .Message("OnKey", &UIKeyNavigation::OnKey)
        .Message("OnClick", &UIKeyNavigation::OnClick);
}

const std::vector<UIKeyNavigation*>& UIKeyNavigation::list() {
    return EnabledNavigations();
}

UIKeyNavigation* UIKeyNavigation::current() {
    const runtime::Node* hovered = UICamera::hoveredObject();
    return hovered != nullptr ? hovered->Get<UIKeyNavigation>() : nullptr;
}

bool UIKeyNavigation::IsActive(const runtime::Node* node) {
    return node != nullptr && node->ActiveInTree() && UICamera::HasCollider(node);
}

void UIKeyNavigation::OnEnable() {
    EnabledNavigations().push_back(this);
    // False until Start has run once. A later enabling runs Start again, so a node with
    // startsSelected takes the hover each time it comes back.
    if (mStarted) {
        Start();
    }
}

void UIKeyNavigation::OnDisable() {
    std::erase(EnabledNavigations(), this);
}

void UIKeyNavigation::Start() {
    mStarted = true;
    if (startsSelected && isColliderEnabled()) {
        UICamera::SethoveredObject(&GetNode());
    }
}

// Finding neighbours.

runtime::Node* UIKeyNavigation::GetNeighbour(const runtime::Ref<runtime::Node>& named, runtime::Vec3 direction) const {
    using enum UIEnum::eConstraint;
    // A named neighbour wins even under eExplicit or a constraint on the other axis. If it is
    // inactive or has no enabled collider, the search below takes over.
    if (IsActive(named.Get())) {
        return named.Get();
    }
    const bool sideways = direction.x != 0;
    // The constraint names the axis that stays open: eVertical refuses a search to the left or
    // right, eHorizontal one up or down.
    if (constraint == eExplicit || constraint == (sideways ? eVertical : eHorizontal)) {
        return nullptr;
    }
    // An offset across the direction counts twice.
    return sideways ? Get(direction, 1, 2) : Get(direction, 2, 1);
}

runtime::Node* UIKeyNavigation::Get(runtime::Vec3 direction, float xWeight, float yWeight) const {
    // Only the rotation applies: the scale of a UI root would shrink the direction to almost nothing.
    const runtime::Quat rotation = Transform().Rotation();
    // The direction is turned with the node, so "right" means the node's own right even if it is
    // rotated.
    const runtime::Vec3 wanted = rotation * direction, center = GetCenter(GetNode());
    runtime::Node* best = nullptr;
    float bestScore = std::numeric_limits<float>::max();
    for (const UIKeyNavigation* other : list()) {
        if (other == this || other->constraint == UIEnum::eConstraint::eExplicit || !other->isColliderEnabled()) {
            continue;
        }
        // A fully transparent widget is no candidate. A node without a widget is still one.
        if (const auto* widget = other->GetNode().Get<UIWidget>(); widget != nullptr && widget->GetAlpha() == 0) {
            continue;
        }
        const runtime::Vec3 offset = GetCenter(other->GetNode()) - center;
        // For a search to the right, an offset of (10, 10) has a cosine of about 0.7071 and
        // passes, while (10, 11) has about 0.673 and is skipped.
        if (runtime::Dot(wanted, runtime::Normalize(offset)) < kLeastAlignment) {
            continue;
        }
        // The offset is turned back into local axes so that the weights apply along and across the
        // direction. With weights 1 and 2, an offset of (30, 0) scores 900 and (20, 15) scores 400
        // + 900 = 1300, so the node straight ahead wins although it is farther away.
        const runtime::Vec3 weighted = runtime::Scale(runtime::Inverse(rotation) * offset, {xWeight, yWeight, 1});
        // Squared lengths are enough for comparing. On a tie the later entry replaces the earlier
        // one, so the component enabled last wins.
        if (const float score = runtime::Dot(weighted, weighted); score <= bestScore) {
            best = &other->GetNode();
            bestScore = score;
        }
    }
    return best;
}

runtime::Vec3 UIKeyNavigation::GetCenter(const runtime::Node& node) {
    runtime::Vec3 center = node.Transform().Position();
    if (auto* widget = node.Get<UIWidget>()) {
        // The midpoint of two opposite corners is the visual centre, which the node's position
        // need not be.
        const Quad corners = widget->GetWorldCorners();
        center = (corners[0] + corners[2]) * 0.5f;
    }
    if (UICamera* events = UICamera::FindCameraForLayer(node.Layer())) {
        center = events->cachedCamera()->WorldToScreen(center);
        // Depth is dropped so that only the distance on the screen counts in the search.
        center.z = 0;
    }
    return center;
}

runtime::Node* UIKeyNavigation::GetTabTarget() const {
    if (onTab) {
        return onTab.Get();
    }
    // Shift reverses the order of preference from right, down, up, left to left, up, down, right.
    // All four neighbours are looked up before the loop picks the first that exists.
    const bool backwards = UIKeyBinding::IsModifierActive(UIEnum::eModifier::eShift);
    for (runtime::Node* node : backwards ? std::array{GetLeft(), GetUp(), GetDown(), GetRight()}
                                         : std::array{GetRight(), GetDown(), GetUp(), GetLeft()}) {
        if (node != nullptr) {
            return node;
        }
    }
    return nullptr;
}

// Events.

bool UIKeyNavigation::ClaimFrame() {
    const int32_t frame = runtime::Time::FrameNumber();
    // An open popup list returns early and leaves the frame unclaimed. Otherwise the first call in
    // frame 120 stores 120 and succeeds, and a second call finds 120 and fails. A newly hovered
    // node that gets the same key in that frame therefore does not pass the hover on.
    return !UIPopupList::isOpen() && std::exchange(mLastFrame, frame) != frame;
}

void UIKeyNavigation::OnNavigate(int32_t key) {
    if (!ClaimFrame()) {
        return;
    }
    runtime::Node* target = key == runtime::Key::Up      ? GetUp()
                            : key == runtime::Key::Down  ? GetDown()
                            : key == runtime::Key::Right ? GetRight()
                            : key == runtime::Key::Left  ? GetLeft()
                                                         : nullptr;
    if (target != nullptr) {
        UICamera::SethoveredObject(target);
    }
}

void UIKeyNavigation::OnKey(int32_t key) {
    if (!ClaimFrame() || key != runtime::Key::Tab) {
        return;
    }
    // Held as a Ref and tested again below, in case the node is gone after the scheme and the
    // hover have changed.
    const runtime::Ref<runtime::Node> target = GetTabTarget();
    if (!target) {
        return;
    }
    UICamera::SetcurrentScheme(UIEnum::eControlScheme::eController);
    UICamera::SethoveredObject(target.Get());
    if (auto* input = target ? target->Get<UIInput>() : nullptr) {
        input->SetisSelected(true);
    }
}

void UIKeyNavigation::OnClick() {
    if (onClick && onClick->ActiveInTree()) {
        UICamera::SethoveredObject(onClick.Get());
    }
}

void UIButtonKeys::Describe(runtime::TypeInfo<UIButtonKeys>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIButtonKeys")
        .Base<UIKeyNavigation>()
        .Field("selectOnClick", &UIButtonKeys::selectOnClick)
        .Field("selectOnUp", &UIButtonKeys::selectOnUp)
        .Field("selectOnDown", &UIButtonKeys::selectOnDown)
        .Field("selectOnLeft", &UIButtonKeys::selectOnLeft)
        .Field("selectOnRight", &UIButtonKeys::selectOnRight);
}

void UIButtonKeys::OnEnable() {
    // Moves an old reference over only if the new field is empty, and clears it so that the
    // conversion happens once.
    const auto upgrade = [](runtime::Ref<runtime::Node>& neighbour, runtime::Ref<UIButtonKeys>& old) {
        if (!neighbour && old) {
            neighbour = &old->GetNode();
            old = nullptr;
        }
    };
    upgrade(onClick, selectOnClick);
    upgrade(onLeft, selectOnLeft);
    upgrade(onRight, selectOnRight);
    upgrade(onUp, selectOnUp);
    upgrade(onDown, selectOnDown);
    // Comes last because the base may run Start and take the hover, and the neighbours should be
    // in place by then.
    UIKeyNavigation::OnEnable();
}

}  // namespace LightQz
