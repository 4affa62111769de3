#include "render/effects/animation/MonsterWarnEffect.h"

#include "render/effects/animation/DescribedAnimation.h"
#include "runtime/graphics/Renderer.h"
#include "ui/controls/tween/TweenColor.h"
#include "ui/controls/tween/TweenPosition.h"

namespace LightQz {
namespace {

struct RimIds {
    int32_t color = runtime::Shader::Id("_RimColor");
    int32_t value = runtime::Shader::Id("_RimValue");
};

}  // namespace

static const DescribedAnimation<MonsterWarnEffect> describedMonsterWarnEffect("MonsterWarnEffect");

void MonsterWarnEffect::Describe(runtime::TypeInfo<MonsterWarnEffect>& type) {
    type.Name("Talo.EffectMake.MonsterWarnEffect")
        .Base<Behaviour>()
        .Field("m_tc", &MonsterWarnEffect::m_tc)
        .Field("m_tp", &MonsterWarnEffect::m_tp);
}

void MonsterWarnEffect::Start() {
    const runtime::Node* model = GetNode().Parent();
    if (auto* renderer = model != nullptr ? model->GetBelow<runtime::SkinnedRenderer>() : nullptr) {
        mt = renderer->OwnMaterial();
    }
    if (mt) {
        const RimIds ids;
        m_preColor = mt->GetColor(ids.color);
        m_preRim = mt->Float(ids.value);
    }
}

void MonsterWarnEffect::Update() {
    if (mt && m_tc && m_tp) {
        m_tc->duration = m_tp->value().x;
        SetRim(m_tc->value(), 2);
    }
}

void MonsterWarnEffect::SetRim(runtime::Color color, float strength) {
    static const RimIds ids;
    if (mt && mt->Has(ids.color)) {
        mt->Values().SetColor(ids.color, color);
    }
    if (mt && mt->Has(ids.value)) {
        mt->Values().SetFloat(ids.value, strength);
    }
}

}  // namespace LightQz
