#pragma once

#include <string>

#include "render/effects/control/BaseEffect.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Material;
}

namespace LightQz {

/// Sets one colour of its node's own material in its first frame, so that effects can share a material and still differ
/// in colour.
class MaterialColor final : public BaseEffect {
public:
    /// Writes the colour to the material.
    void F_Init();
    void F_SetColor(float r, float g, float b, float a);
    runtime::Color F_GetColor() const { return v_Color; }

    void Start() override { F_Init(); }
    static void Describe(runtime::TypeInfo<MaterialColor>& type);

    runtime::Color v_Color = runtime::kWhite;
    std::string v_ColorName = "_TintColor";  // An empty name selects the main colour.

private:
    runtime::Ref<runtime::Material> m_Mat;
};

}  // namespace LightQz
