#pragma once

#include "kernel/core/RuvoBehaviour.h"

namespace LightQz {

/// Keeps its node unrotated in world space, whatever the parents do. The object system adds it to an effect slot.
class IgnoreRotation : public RuvoBehaviour {
public:
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<IgnoreRotation>& type);
};

}  // namespace LightQz
