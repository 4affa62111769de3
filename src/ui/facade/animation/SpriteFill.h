#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {
class UISprite;
}

namespace ZUroz {

/// Runs the fill amount of its node's filled sprite once from a start to an end value. Templates carry it.
class SpriteFill : public runtime::Behaviour {
public:
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<SpriteFill>& type);

    float V_StartAmount = 1, V_EndAmount = 0;
    /// It is subtracted in every frame, however long the frame takes.
    float V_ChangeSpeed = 0.01f;

private:
    /// It is set only while the amount runs.
    runtime::Ref<LightQz::UISprite> m_FilledSprite;
};

}  // namespace ZUroz
