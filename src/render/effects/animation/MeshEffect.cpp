#include "render/effects/animation/MeshEffect.h"

#include "render/effects/animation/CurveRangeAni.h"
#include "render/effects/animation/DescribedAnimation.h"

namespace LightQz {

static const DescribedAnimation<MeshEffect> describedMeshEffect("MeshEffect");

void MeshEffect::Describe(runtime::TypeInfo<MeshEffect>& type) {
    type.Name("Talo.EffectMake.MeshEffect")
        .Base<Behaviour>()
        .Field("v_CurveRangeAniList", &MeshEffect::v_CurveRangeAniList);
}

template <class... Arguments>
void MeshEffect::CallAll(void (CurveRangeAni::*function)(Arguments...), Arguments... arguments) {
    for (const auto& entry : v_CurveRangeAniList) {
        if (CurveRangeAni* animation = entry.Get()) {
            (animation->*function)(arguments...);
        }
    }
}

void MeshEffect::Start() {
    F_Init();
    F_Stop(true);
    F_Reset();
}

void MeshEffect::F_Init() {
    CallAll(&CurveRangeAni::F_Init);
}

void MeshEffect::F_Start() {
    CallAll(&CurveRangeAni::F_Start);
}

void MeshEffect::F_Stop(bool stop) {
    CallAll(&CurveRangeAni::F_Stop, stop);
}

void MeshEffect::F_Reset() {
    CallAll(&CurveRangeAni::F_Reset);
}

void MeshEffect::F_Loop(bool loop) {
    CallAll(&CurveRangeAni::F_Loop, loop);
}

void MeshEffect::F_Reversion() {
    CallAll(&CurveRangeAni::F_Reversion);
}

void MeshEffect::F_AddDefault() {
    CallAll(&CurveRangeAni::F_AddDefault);
}

}  // namespace LightQz
