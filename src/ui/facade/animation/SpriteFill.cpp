#include "ui/facade/animation/SpriteFill.h"

#include <algorithm>

#include "runtime/scene/Node.h"
#include "ui/core/image/UISprite.h"

namespace ZUroz {

static const runtime::Described<SpriteFill> describedSpriteFill;

void SpriteFill::Describe(runtime::TypeInfo<SpriteFill>& type) {
    type.Name("ZUroz.UI.SpriteFill")
        .Base<Behaviour>()
        .Field("V_StartAmount", &SpriteFill::V_StartAmount)
        .Field("V_EndAmount", &SpriteFill::V_EndAmount)
        .Field("V_ChangeSpeed", &SpriteFill::V_ChangeSpeed);
}

void SpriteFill::Start() {
    auto* sprite = GetNode().Get<LightQz::UISprite>();
    if (sprite != nullptr && sprite->SpriteType() == LightQz::UIEnum::eUISpriteType::eFilled) {
        sprite->SetfillAmount(V_StartAmount);
        m_FilledSprite = sprite;
    }
}

void SpriteFill::Update() {
    if (!m_FilledSprite) {
        return;
    }
    const float amount = std::clamp(m_FilledSprite->fillAmount() - V_ChangeSpeed, 0.0f, 1.0f);
    const bool passedEnd = (V_ChangeSpeed > 0 && amount < V_EndAmount) || (V_ChangeSpeed < 0 && amount > V_EndAmount);
    m_FilledSprite->SetfillAmount(passedEnd ? V_EndAmount : amount);
    if (passedEnd || amount == 0 || amount == 1) {
        m_FilledSprite = nullptr;
    }
}

}  // namespace ZUroz
