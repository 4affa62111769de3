#include "render/effects/trails/SmokeTrailBehaviour.h"

#include <algorithm>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/CloneTarget.h"
#include "kernel/data/ObjectTypes.h"
#include "runtime/core/Random.h"

namespace LightQz {

static const runtime::Described<SmokeTrailBehaviour> describedSmokeTrailBehaviour;

RibbonBehaviour::Limits SmokeTrailBehaviour::s_limits{
    .maxSegments = 20, .s_MaxDrawNumSceneNode = 5, .refusal = "Smoke条带拖尾超过使用上限！！"};

void SmokeTrailBehaviour::Describe(runtime::TypeInfo<SmokeTrailBehaviour>& type) {
    type.Name("LightQz.RenderSystem.SpeEffect.SmokeTrailBehaviour")
        .Base<RibbonBehaviour>()
        .Field("WidthDecline", &SmokeTrailBehaviour::WidthDecline)
        .Field("GlobalAlphaDecline", &SmokeTrailBehaviour::GlobalAlphaDecline)
        .Field("SegmentAlphaDecline", &SmokeTrailBehaviour::SegmentAlphaDecline)
        .Field("WidthShakeStrong", &SmokeTrailBehaviour::WidthShakeStrong)
        .Field("WidthShakeSpeed", &SmokeTrailBehaviour::WidthShakeSpeed)
        .Field("WidthSinCycle", &SmokeTrailBehaviour::WidthSinCycle)
        .Field("WidthSinShake", &SmokeTrailBehaviour::WidthSinShake)
        .Field("WidthShakeIngoreY", &SmokeTrailBehaviour::WidthShakeIngoreY)
        .Field("StartRandomAngle", &SmokeTrailBehaviour::StartRandomAngle);
}

int SmokeTrailBehaviour::GetTrueType() const {
    return static_cast<int>(eOutterBehaviour::eSmokeTrailBehaviour);
}

void SmokeTrailBehaviour::CloneTo(RuvoBehaviour* other) const {
    auto& copy = CloneTarget<SmokeTrailBehaviour>(other);
    RibbonBehaviour::CloneTo(other);
    copy.WidthDecline = WidthDecline;
    copy.GlobalAlphaDecline = GlobalAlphaDecline;
    copy.SegmentAlphaDecline = SegmentAlphaDecline;
    copy.WidthShakeStrong = WidthShakeStrong;
    copy.WidthShakeSpeed = WidthShakeSpeed;
    copy.WidthSinCycle = WidthSinCycle;
    copy.WidthSinShake = WidthSinShake;
    copy.WidthShakeIngoreY = WidthShakeIngoreY;
    copy.StartRandomAngle = StartRandomAngle;
}

RuvoBehaviour* SmokeTrailBehaviour::NewEmpty() const {
    return runtime::Make<SmokeTrailBehaviour>();
}

void SmokeTrailBehaviour::Start() {
    RibbonBehaviour::Start();
    if (WidthSinCycle < 1) {
        WidthSinCycle = 4;
    }
    m_shakeSinCycle = runtime::kPi / static_cast<float>(WidthSinCycle);
    m_alphaDeclineEnable = SegmentAlphaDecline != 0 || GlobalAlphaDecline != 0;
}

void SmokeTrailBehaviour::Update() {
    m_curTime = GlobalConfig::Time();
    if (!PrepareUpdate() || !(m_widthDeclineValue > 0) || !StepIsDue(m_curTime)) {
        return;
    }
    const auto runTime = static_cast<float>(m_curTime - m_startRunTime);
    m_widthDeclineValue = std::max(m_widthDeclineValue - runTime * WidthDecline, 0.0f);
    if (m_alphaDeclineEnable) {
        m_globalDeclineAlpha += runTime * GlobalAlphaDecline;
    }
    Step(m_curTime);
}

void SmokeTrailBehaviour::TryShakeWidth(TronTrailSection& section) {
    using runtime::Random;
    if (m_shakeSinPosIndex < 1) {
        m_shakeSinPosIndex = StartRandomAngle ? static_cast<int32_t>(Random::Range(0.0f, 5.0f) * 5) : 1;
        return;
    }
    const runtime::Vec3 direction = AcrossMotion(FixedWidthDir(), {1, 0, 0});
    if (WidthSinShake) {
        const float sine = std::sin(m_shakeSinCycle * static_cast<float>(m_shakeSinPosIndex++));
        section.point += direction * (sine * WidthShakeStrong);
        section.moveWidthDir = direction * sine;
    } else {
        section.point += direction * Random::Range(-WidthShakeStrong, WidthShakeStrong);
        section.moveWidthDir = direction * Random::Range(-1.0f, 1.0f);
    }
    if (WidthShakeIngoreY) {
        section.moveWidthDir.y = 0;
        if (WidthSinShake) {
            section.moveWidthDir = Normalize(section.moveWidthDir);
        }
    }
}

void SmokeTrailBehaviour::AdjustStrip(std::vector<runtime::Color>& stripColors, std::vector<runtime::Vec4>& widthDirs) {
    for (runtime::Vec4& widthDir : widthDirs) {
        widthDir.w *= m_widthDeclineValue;
    }
    m_moveWidthDir.assign(widthDirs.size(), {});
    for (std::size_t vertex = 0; vertex < 2 * sections.size(); ++vertex) {
        const TronTrailSection& section = sections[vertex / 2];
        const auto age = static_cast<float>(m_curTime - section.time);
        const runtime::Vec3 drift = section.moveWidthDir;
        m_moveWidthDir[vertex] = {drift.x, drift.y, drift.z, age * WidthShakeSpeed};
        if (m_alphaDeclineEnable) {
            stripColors[vertex].a *= std::max(1 - m_globalDeclineAlpha - age * SegmentAlphaDecline, 0.0f);
        }
    }
    m_mesh->SetUvs(1, m_moveWidthDir, 4);
}

void SmokeTrailBehaviour::Reset() {
    RibbonBehaviour::Reset();
    m_shakeSinPosIndex = 0;
    m_widthDeclineValue = 1;
    m_globalDeclineAlpha = 0;
}

}  // namespace LightQz
