#pragma once

#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace runtime {
class Material;
}

namespace LightQz {

class TweenColor;
class TweenPosition;

/// Makes the rim of a monster flash for as long as the component exists. Its node must be a child of the monster's
/// model.
class MonsterWarnEffect final : public runtime::Behaviour {
public:
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<MonsterWarnEffect>& type);

    runtime::Ref<TweenColor> m_tc;     // Its value is the colour of the rim.
    runtime::Ref<TweenPosition> m_tp;  // The x of its value is the duration of `m_tc`, so the flashing can speed up.

private:
    void OnNodeDestroyed() override { SetRim(m_preColor, m_preRim); }
    void SetRim(runtime::Color color, float strength);

    // The rim of the material before the effect started.
    runtime::Color m_preColor;
    float m_preRim = 0;
    runtime::Ref<runtime::Material> mt;
};

}  // namespace LightQz
