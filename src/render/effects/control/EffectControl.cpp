#include "render/effects/control/EffectControl.h"

#include <algorithm>

#include "render/effects/control/AniEffect.h"
#include "render/effects/control/DelayEffect.h"
#include "render/effects/control/ParticleEffect.h"
#include "render/effects/control/RandTransform.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Clock.h"
#include "runtime/particles/ParticleSystem.h"
#include "runtime/scene/Node.h"

namespace LightQz {

static const runtime::Described<EffectControl> describedEffectControl;

void EffectControl::Describe(runtime::TypeInfo<EffectControl>& type) {
    type.Name("Talo.EffectMake.EffectControl")
        .Base<Behaviour>()
        .Field("V_BeLongId", &EffectControl::V_BeLongId)
        .Field("V_EffRoot", &EffectControl::V_EffRoot)
        .Field("m_fSpeed", &EffectControl::m_fSpeed)
        .Field("v_EffectList", &EffectControl::v_EffectList);
}

template <class Call>
void EffectControl::ForEachEffect(Call call) {
    // The list can grow during the loop: an effect may activate a node whose RepeatEffect calls AddBaseEffect.
    for (std::size_t i = 0; i < v_EffectList.size(); ++i) {
        if (BaseEffect* effect = v_EffectList[i].Get()) {
            call(*effect);
        }
    }
}

void EffectControl::Wake() {
    F_Play();
    ForEachEffect([](BaseEffect& effect) { effect.F_SetSpeedZoom(0); });
}

void EffectControl::OnEnable() {
    F_Play();
    F_SetSpeed(m_fSpeed);
}

void EffectControl::Start() {
    OnEnable();
}

void EffectControl::Update() {
    // The time is negative if the effect was played in a fixed step that ran ahead of the frame.
    const float time = std::max(static_cast<float>(runtime::Time::Now() - m_fTime), 0.0f);
    ForEachEffect([time](BaseEffect& effect) { effect.F_Update(time); });
}

void EffectControl::F_Play() {
    ForEachEffect([](BaseEffect& effect) { effect.F_Play(); });
    m_fTime = runtime::Time::Now();
}

void EffectControl::F_SetSpeed(float fSpeed) {
    m_fSpeed = fSpeed;
    ForEachEffect([fSpeed](BaseEffect& effect) { effect.F_SetSpeedZoom(fSpeed); });
}

void EffectControl::AddBaseEffect(BaseEffect* effect) {
    v_EffectList.emplace_back(effect);
}

void EffectControl::F_ClearNull() {
    std::erase(v_EffectList, nullptr);
}

void EffectControl::F_Init() {
    v_EffectList.clear();
    FindEffect(GetNode());
}

void EffectControl::FindEffect(runtime::Node& node) {
    const auto initAndAddOnce = [this](auto* effect) {
        effect->F_Init();
        if (std::find(v_EffectList.begin(), v_EffectList.end(), effect) == v_EffectList.end()) {
            AddBaseEffect(effect);
        }
    };
    if (auto* copies = node.Get<RandTransform>()) {
        AddBaseEffect(copies);
    }
    if (auto* delay = node.Get<DelayEffect>()) {
        AddBaseEffect(delay);
    }
    if (node.Get<runtime::ClipPlayer>() != nullptr || node.Get<runtime::Animator>() != nullptr) {
        initAndAddOnce(node.GetOrAdd<AniEffect>());
    }
    if (node.Get<runtime::ParticleSystem>() != nullptr) {
        initAndAddOnce(node.GetOrAdd<ParticleEffect>());
    }
    for (runtime::Node* child : node.Children()) {
        FindEffect(*child);
    }
}

}  // namespace LightQz
