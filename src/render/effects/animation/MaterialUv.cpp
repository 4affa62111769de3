#include "render/effects/animation/MaterialUv.h"

#include "render/effects/animation/DescribedAnimation.h"
#include "render/effects/control/EffectCommon.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

static const DescribedAnimation<MaterialUv> describedMaterialUv("MaterialUv");

void MaterialUv::Describe(runtime::TypeInfo<MaterialUv>& type) {
    type.Name("Talo.EffectMake.MaterialUv")
        .Base<BaseEffect>()
        .Field("v_UVOffset", &MaterialUv::v_UVOffset)
        .Field("v_TexName", &MaterialUv::v_TexName);
}

void MaterialUv::F_Init() {
    if (!m_Mat) {
        m_Mat = EffectCommon::FindOwnMaterial(GetNode());
    }
    if (m_Mat) {
        m_Mat->Values().SetTextureOffset(runtime::Shader::Id(v_TexName.empty() ? "_MainTex" : v_TexName), v_UVOffset);
    }
}

void MaterialUv::F_SetUv(float x, float y) {
    v_UVOffset = {x, y};
    F_Init();
}

}  // namespace LightQz
