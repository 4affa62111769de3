#include "objects/display/features/WarpFeature.h"

#include "kernel/config/GlobalConfig.h"
#include "kernel/math/MathEx.h"
#include "objects/engine/DynamicObject.h"

namespace LightQz {

void WarpFeature::Update(double /*fTime*/, float /*fDTime*/) {
    State& s = m_state;
    if (!s.enabled) {
        return;
    }
    s.currentTime += GlobalConfig::DTime();
    if (s.currentTime < s.accTime) {
        const float t = s.currentTime / s.accTime;
        s.currentSpeed = runtime::Lerp(s.srcSpeed, s.dstSpeed, t);
        s.currentDir = MathEx::SlerpVector3D(s.srcDir, s.dstDir, t);
    } else {
        s.currentSpeed = s.dstSpeed;
        s.currentDir = s.dstDir;
    }
    if (s.currentSpeed < 0.001f && s.dstSpeed < 0.001f) {
        s.enabled = false;
    }
    s.params = {s.currentDir.x, s.currentDir.y, s.currentSpeed, 1};
    if (m_object) {
        m_object->UpdateWarpData(s.params);
    }
}

void WarpFeature::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    Feature::CloneTo(other, bShallowCopy);
    if (auto* copy = dynamic_cast<WarpFeature*>(other)) {
        copy->m_state = m_state;
    }
}

void WarpFeature::SetWarpParams(runtime::Vec2 dir, float speed, float accTime) {
    m_state.customSpeed = speed;
    m_state.dstDir = {-dir.x, -dir.y, 0};
    m_state.srcDir = m_state.currentSpeed < 0.01f ? m_state.dstDir : m_state.currentDir;
    m_state.accTime = accTime;
    BlendSpeedTo(speed);
}

void WarpFeature::ChangeWarpState(bool on) {
    m_state.enabled = m_state.enabled || on;
    BlendSpeedTo(on ? m_state.customSpeed : 0);
}

void WarpFeature::BlendSpeedTo(float speed) {
    m_state.srcSpeed = m_state.currentSpeed;
    m_state.dstSpeed = speed;
    m_state.currentTime = 0;
}

}  // namespace LightQz
