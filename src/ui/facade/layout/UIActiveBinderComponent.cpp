/*
 * Ties a moved node to the place it came from. `BindAndChangeParent` leaves a binder on the old
 * parent and a reference to that binder on the node. From then on the enable, disable and destroy
 * callbacks of the old parent drive the node, while `SetValue` decides whether enabling shows it.
 * The binder keeps the distance measured at binding time and restores it whenever it places the
 * node.
 */
#include "ui/facade/layout/UIActiveBinderComponent.h"

#include "runtime/scene/Node.h"
#include "ui/core/UISpace.h"
#include "ui/facade/UIUtilsFacade.h"

namespace luaBridge {

using namespace runtime;
using LightQz::UISpace;

static const Described<UIActiveBinderComponent> describedUIActiveBinderComponent;
static const Described<UIActiveBinderComponentRef> describedUIActiveBinderComponentRef;

void UIActiveBinderComponent::BindAndChangeParent(Node& node, Node& newParent, bool isResetPos) {
    if (node.Parent() == nullptr) {
        throw NullReferenceError("The node " + node.Name() + " has no parent to be bound to.");
    }
    // Has to come before the move, after which `node.Parent()` is the new parent.
    UIActiveBinderComponent* binder = FindBinder(*node.Parent(), node);
    UIUtilsFacade::MoveContent(node, newParent, isResetPos);
    // Runs after the move, so that the stored distance includes a position reset by `isResetPos`.
    binder->SetTarget(node);
    node.GetOrAdd<UIActiveBinderComponentRef>()->binder = binder;
}

UIActiveBinderComponent* UIActiveBinderComponent::FindBinder(Node& parent, const Node& node) {
    UIActiveBinderComponent* unused = nullptr;
    for (Component* component : parent.Components()) {
        auto* binder = dynamic_cast<UIActiveBinderComponent*>(component);
        if (binder != nullptr && binder->target == &node) {
            return binder;
        }
        // The loop goes on after finding a free binder, because a later component may already be
        // bound to this very node.
        if (binder != nullptr && !binder->target) {
            unused = binder;
        }
    }
    if (unused == nullptr) {
        return parent.Add<UIActiveBinderComponent>();
    }
    unused->value = true;  // It may be false for the node that is gone.
    return unused;
}

void UIActiveBinderComponent::SetTarget(Node& node) {
    target = &node;
    // If this node is at x = 10 and the bound one at x = 4, the offset is 6. When this node has
    // moved to 20, the bound one is placed at 14.
    offsetPos = UISpace::PositionOf(Transform()) - UISpace::PositionOf(node.Transform());
}

void UIActiveBinderComponent::SetValue(bool val) {
    value = val;
    // Hiding takes effect at once. Showing waits for `OnEnable` if this node is inactive.
    if (!val || GetNode().ActiveInTree()) {
        PlaceAndShowTarget();
    }
}

void UIActiveBinderComponent::PlaceAndShowTarget() {
    UISpace::MoveTo(target->Transform(), UISpace::PositionOf(Transform()) - offsetPos);
    target->SetActive(value);
}

void UIActiveBinderComponent::OnEnable() {
    // While `value` is false the bound node is left as it is, so enabling the old parent does not
    // bring it back.
    if (target && value) {
        PlaceAndShowTarget();
    }
}

void UIActiveBinderComponent::OnDisable() {
    if (target) {
        target->SetActive(false);
    }
}

void UIActiveBinderComponent::OnNodeDestroyed() {
    Destroy(target.Get());
}

// The binding is not described, because a clone must not hide or destroy the node that is bound to the original.
void UIActiveBinderComponent::Describe(TypeInfo<UIActiveBinderComponent>& type) {
    type.Name("ZUroz.UI.UIActiveBinderComponent").Base<Behaviour>();
}

void UIActiveBinderComponentRef::Describe(TypeInfo<UIActiveBinderComponentRef>& type) {
    type.Name("ZUroz.UI.UIActiveBinderComponentRef").Base<Behaviour>();
}

}  // namespace luaBridge
