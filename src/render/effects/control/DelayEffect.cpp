#include "render/effects/control/DelayEffect.h"

#include "runtime/scene/Node.h"

namespace LightQz {

static const runtime::Described<DelayEffect> describedDelayEffect;

void DelayEffect::Describe(runtime::TypeInfo<DelayEffect>& type) {
    type.Name("Talo.EffectMake.DelayEffect")
        .Base<BaseEffect>()
        .Field("v_ShowTime", &DelayEffect::v_ShowTime)
        .Field("v_ShowTimeLen", &DelayEffect::v_ShowTimeLen);
}

void DelayEffect::F_Update(float fTime) {
    const bool shown = v_ShowTime / m_fSpeedZoom <= fTime && fTime <= (v_ShowTime + v_ShowTimeLen) / m_fSpeedZoom;
    if (GetNode().Active() != shown) {
        GetNode().SetActive(shown);
    }
}

}  // namespace LightQz
