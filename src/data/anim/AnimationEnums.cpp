/*
 * Maps stored numbers and runtime types to `eAnimMainType`, with `eNone` for a type that is
 * neither a transform nor a material.
 */
#include "data/anim/AnimationEnums.h"

#include "kernel/data/EnumTools.h"
#include "runtime/graphics/Material.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

eAnimMainType AnimMainType::IntToType(int32_t value) {
    return EnumInRange(value, eAnimMainType::eNone, eAnimMainType::eMaterial, eAnimMainType::eNone);
}

eAnimMainType AnimMainType::TransToEnumType(const runtime::Type& type) {
    // Addresses are compared, so a derived type does not match.
    if (&type == &runtime::TypeOf<runtime::Transform>()) {
        return eAnimMainType::eTransform;
    }
    return &type == &runtime::TypeOf<runtime::Material>() ? eAnimMainType::eMaterial : eAnimMainType::eNone;
}

}  // namespace LightQz
