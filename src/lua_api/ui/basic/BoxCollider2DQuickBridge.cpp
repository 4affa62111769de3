#include "components/collision/Collider2DQuick.h"
#include "components/collision/ColliderManager.h"
#include "lua_api/ui/WidgetBridge.h"

namespace luaBridge {

namespace {

using LightQz::BoxCollider2DQuick;

/// Adds the collider to the hit tests or takes it out. Its enabled flag stays as it is.
void SetColliderIsEnabled(BoxCollider2DQuick& collider, bool isEnabled) {
    LightQz::ColliderManager::Remove(collider);
    if (isEnabled) {
        LightQz::ColliderManager::Add(collider);
    }
}

/// Gives scripts the box with which a UI node is hit.
const auto kBoxCollider2DQuickBridge = WidgetBridge<BoxCollider2DQuick>("BoxCollider2DQuickBridge")
                                           .Property("offset", &BoxCollider2DQuick::offset)
                                           .Property("size", &BoxCollider2DQuick::size)
                                           // (x, y)
                                           .Function("OverlapPoint", &BoxCollider2DQuick::OverlapPoint)
                                           // (isThrough): whether a click also reaches what lies below.
                                           .Setter("SetThrough", &BoxCollider2DQuick::isThrough)
                                           // (isEnabled)
                                           .Function("SetIsEnabled", &SetColliderIsEnabled);

}  // namespace

}  // namespace luaBridge
