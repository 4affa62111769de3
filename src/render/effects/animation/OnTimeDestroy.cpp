#include "render/effects/animation/OnTimeDestroy.h"

#include "render/effects/animation/DescribedAnimation.h"
#include "runtime/scene/Node.h"

namespace LightQz {

static const DescribedAnimation<OnTimeDestroy> describedOnTimeDestroy("OnTimeDestroy");

void OnTimeDestroy::Describe(runtime::TypeInfo<OnTimeDestroy>& type) {
    type.Name("Talo.EffectMake.OnTimeDestroy").Base<Behaviour>().Field("v_DestroyTime", &OnTimeDestroy::v_DestroyTime);
}

void OnTimeDestroy::OnEnable() {
    m_timer = runtime::CallLater(this, v_DestroyTime, [this] { runtime::DestroyLater(&GetNode()); });
}

}  // namespace LightQz
