/*
 * Registers a Lua module through which scripts switch components and their colliders on or off and
 * test addresses. The switching functions receive a component that is already resolved. The two
 * existence checks take the raw address and resolve it themselves, so that a missing target gives
 * false and not an error.
 */
#include "components/collision/Collider2DQuick.h"
#include "lua_api/ui/WidgetBridge.h"
#include "runtime/scene/Node.h"
#include "ui/facade/UIResFacade.h"

namespace luaBridge {

namespace {

/// Lets scripts enable and disable any component of a UI instance, and ask whether an address exists.
struct ComponentBridge {
    static void SetColliderEnable(runtime::Switchable& component, bool value) {
        if (auto* collider = component.GetNode().Get<LightQz::Collider2DQuick>()) {
            collider->SetEnabled(value);
        }
    }
    // With `isSetCollider` false, the collider on the same node keeps its state. A node without a
    // collider is left alone either way.
    static void enabledSet(runtime::Switchable& component, bool value, bool isSetCollider) {
        component.SetEnabled(value);
        if (isSetCollider) {
            SetColliderEnable(component, value);
        }
    }
    static bool IsObjectExist(IdPair address) {
        // Index 0 or -1 asks for the root, which needs no binder.
        return address.FindNode(RootIndex::ZeroAndMinusOne, Checked::Fully) != nullptr;
    }
    // Looks at the handle alone: true says nothing about whether `componentId` is bound.
    static bool IsTemplateBinderExist(IdPair address) {
        return UIResFacade::GetBinderByFindId(address.fatherId) != nullptr;
    }
};

const auto kComponentBridge = WidgetBridge<runtime::Switchable>("ComponentBridge")
                                  // `enabledSet(id, part, value, setsCollider)`: the last flag also switches the node's
                                  // collider.
                                  .Property("enabled", &runtime::Switchable::Enabled, &ComponentBridge::enabledSet)
                                  .Function("isActiveAndEnabled", &runtime::Switchable::ActiveAndEnabled)
                                  .Function("SetColliderEnable", &ComponentBridge::SetColliderEnable)
                                  .Static("IsObjectExist", &ComponentBridge::IsObjectExist)
                                  .Static("IsTemplateBinderExist", &ComponentBridge::IsTemplateBinderExist);

}  // namespace

}  // namespace luaBridge
