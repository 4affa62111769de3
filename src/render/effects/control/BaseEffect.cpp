#include "render/effects/control/BaseEffect.h"

namespace LightQz {

static const runtime::Described<BaseEffect> describedBaseEffect;

void BaseEffect::Describe(runtime::TypeInfo<BaseEffect>& type) {
    type.Name("Talo.EffectMake.BaseEffect").Base<Behaviour>().Field("m_fSpeedZoom", &BaseEffect::m_fSpeedZoom);
}

void BaseEffect::F_SetSpeedZoom(float fZoom) {
    m_fSpeedZoom = fZoom > 0 ? fZoom : 0.0001f;
}

}  // namespace LightQz
