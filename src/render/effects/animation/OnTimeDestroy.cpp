#include "render/effects/animation/OnTimeDestroy.h"

#include "render/effects/animation/DescribedAnimation.h"
#include "runtime/scene/Node.h"

namespace LightQz {

static const DescribedAnimation<OnTimeDestroy> describedOnTimeDestroy("OnTimeDestroy");

void OnTimeDestroy::Describe(runtime::TypeInfo<OnTimeDestroy>& type) {
    type.Name("Talo.EffectMake.OnTimeDestroy").Base<Behaviour>().Field("v_DestroyTime", &OnTimeDestroy::v_DestroyTime);
}

void OnTimeDestroy::Start() {
    runtime::DestroyLater(&GetNode(), v_DestroyTime);
}

}  // namespace LightQz
