#pragma once

#include "kernel/core/LeakTracker.h"
#include "kernel/core/RuvoComponent.h"

namespace LightQz {

/// The layer masks of the engine's own physics interfaces.
struct PhysicsEx {
    static constexpr int32_t IgnoreRaycastLayer = 4, DefaultRaycastLayers = -5, AllLayers = -1;
};

/// The rigid body type in the interface of `ColliderEx`. It has no behaviour.
class RigidbodyEx : public RuvoComponent {
public:
    static void Describe(runtime::TypeInfo<RigidbodyEx>& type);
};

/// The material type in the interface of `ColliderEx`. It has only a name.
class PhysicMaterialEx : public LeakTracker {
public:
    explicit PhysicMaterialEx(std::string name) : LeakTracker(std::move(name)) {}
};

}  // namespace LightQz
