#include "objects/sprites/SkeletonObject2D.h"

#include <utility>

#include "resources/core/AnimationCsv.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/skeleton/SkeletonAnimation.h"
#include "runtime/skeleton/SkeletonRenderer.h"

namespace LightQz {

SkeletonObject2D::SkeletonObject2D(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify)
    : BallObject2D(handle, std::move(info), std::move(notify)) {
    m_bHasBones = true;
}

void SkeletonObject2D::_SetSleep() {
    BallObject2D::_SetSleep();
    m_lastTE = nullptr;
    m_WarpData = {};
}

bool SkeletonObject2D::_CheckAnimation() {
    if (!m_bAnimChecked && m_Object) {
        m_bAnimChecked = true;
        m_skAnim = m_Object->Get<runtime::SkeletonAnimation>();
        if (auto* renderer = m_Object->Get<runtime::SkeletonRenderer>()) {
            renderer->afterLateUpdate = runtime::Bind<&SkeletonObject2D::_UpdateWarpData>(this);
        }
        m_bAnimInited = static_cast<bool>(m_skAnim);
    }
    return m_bAnimInited;
}

void SkeletonObject2D::__PlayAnim(int32_t nameid, float fFade, double offset) {
    constexpr float kLongestCut = 0.01f;
    if (!m_skAnim || std::exchange(m_play.playing, nameid) == nameid) {
        return;
    }
    runtime::SkeletonState& state = m_skAnim->State();
    const std::string& name = AnimationCsv::GetAnimNameByIndex(nameid);
    if (fFade > kLongestCut) {
        m_lastTE = state.AddAnimation(0, name, AnimationCsv::IsLoop(nameid), 0);
        m_lastTE->mixDuration = fFade;
        m_skAnim->Step(0);
    } else {
        m_lastTE = state.SetAnimation(0, name, AnimationCsv::IsLoop(nameid));
    }
    m_lastTE->trackTime = offset;
    InnerSetAnimationRate(m_play.rate);
}

void SkeletonObject2D::SetAnimationRate(float rate) {
    m_play.rate = rate;
    InnerSetAnimationRate(rate);
}

void SkeletonObject2D::InnerSetAnimationRate(float /*rate*/) {
    if (m_lastTE != nullptr) {
        m_lastTE->timeScale = m_play.rate;
    }
}

void SkeletonObject2D::_UpdateWarpData(runtime::MeshRenderer& renderer) {
    static const int32_t params = runtime::Shader::Id("_Params"), worldPos = runtime::Shader::Id("_WorldPos");
    if (runtime::Material* material = renderer.OwnMaterial()) {
        const runtime::Vec3 position = renderer.Transform().Position();
        material->Values().SetVector(params, m_WarpData);
        material->Values().SetVector(worldPos, {position.x, position.y, position.z, 0});
    }
}

}  // namespace LightQz
