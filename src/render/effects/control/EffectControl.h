#pragma once

#include <vector>

#include "render/effects/control/BaseEffect.h"

namespace LightQz {

/// Sits on the root of an effect and plays the effects in its list from the start whenever it is enabled.
class EffectControl final : public runtime::Behaviour {
public:
    void F_Play();
    void F_SetSpeed(float fSpeed);
    void AddBaseEffect(BaseEffect* effect);
    void F_ClearNull();
    /// Rebuilds the list from the nodes below, adding the effects that animations and particle systems need.
    void F_Init();
    void FindEffect(runtime::Node& node);

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<EffectControl>& type);

    int64_t V_BeLongId = 0;
    runtime::Ref<runtime::Node> V_EffRoot;
    float m_fSpeed = 1;
    std::vector<runtime::Ref<BaseEffect>> v_EffectList;  // Null entries are skipped.

private:
    void Wake() override;
    void OnEnable() override;

    template <class Call>
    void ForEachEffect(Call call);

    double m_fTime = 0;  // The frame time at which it last played.
};

}  // namespace LightQz
