#pragma once

#include <string>

#include "render/effects/control/BaseEffect.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Material;
}

namespace LightQz {

/// Sets the offset of one texture of its node's own material in its first frame.
class MaterialUv final : public BaseEffect {
public:
    /// Writes the offset to the material.
    void F_Init();
    void F_SetUv(float x, float y);

    void Start() override { F_Init(); }
    static void Describe(runtime::TypeInfo<MaterialUv>& type);

    runtime::Vec2 v_UVOffset;
    std::string v_TexName;  // An empty name selects "_MainTex".

private:
    runtime::Ref<runtime::Material> m_Mat;
};

}  // namespace LightQz
