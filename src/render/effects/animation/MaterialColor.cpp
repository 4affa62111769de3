/*
 * Writes one colour into the node's own material, either through the material's `SetColor` or into
 * the property that `v_ColorName` names. `F_SetColor` stores the colour and reuses `F_Init`, so it
 * needs no earlier initialisation.
 */
#include "render/effects/animation/MaterialColor.h"

#include "render/effects/animation/DescribedAnimation.h"
#include "render/effects/control/EffectCommon.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

static const DescribedAnimation<MaterialColor> describedMaterialColor("MaterialColor");

void MaterialColor::Describe(runtime::TypeInfo<MaterialColor>& type) {
    type.Name("Talo.EffectMake.MaterialColor")
        .Base<BaseEffect>()
        .Field("v_Color", &MaterialColor::v_Color)
        .Field("v_ColorName", &MaterialColor::v_ColorName);
}

void MaterialColor::F_Init() {
    if (!m_Mat) {
        m_Mat = EffectCommon::FindOwnMaterial(GetNode());
    }
    // The colour stays in `v_Color`, and the next call looks for the material again.
    if (!m_Mat) {
        return;
    }
    if (v_ColorName.empty()) {
        m_Mat->SetColor(v_Color);
    } else {
        m_Mat->Values().SetColor(runtime::Shader::Id(v_ColorName), v_Color);
    }
}

void MaterialColor::F_SetColor(float r, float g, float b, float a) {
    v_Color = {r, g, b, a};
    F_Init();
}

}  // namespace LightQz
