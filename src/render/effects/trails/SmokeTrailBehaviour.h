#pragma once

#include "render/effects/trails/RibbonBehaviour.h"

namespace LightQz {

/// A trail whose points are shaken sideways and drift apart as they age, and which narrows and fades as it runs. Effect
/// templates create it. At most five draw at the same time, each with up to 20 segments.
class SmokeTrailBehaviour final : public RibbonBehaviour {
public:
    SmokeTrailBehaviour() : RibbonBehaviour(s_limits) {}

    int GetTrueType() const override;
    void CloneTo(RuvoBehaviour* other) const override;
    RuvoBehaviour* NewEmpty() const override;
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<SmokeTrailBehaviour>& type);

    // Each step takes these two rates times the whole run time off the width factor and the alpha. The trail stops
    // changing once its width is zero.
    float WidthDecline = 0;
    float GlobalAlphaDecline = 0;
    float SegmentAlphaDecline = 0;  // The alpha that a point loses per second of its age.
    float WidthShakeStrong = 0;     // The largest sideways offset of a new point.
    float WidthShakeSpeed = 1.3f;   // The speed at which a point drifts along its shake direction.
    int32_t WidthSinCycle = 4;      // The number of points in half a period of the sine.
    bool WidthSinShake = true;      // The offsets follow a sine. Otherwise they are random.
    bool WidthShakeIngoreY = true;  // Points drift only horizontally.
    bool StartRandomAngle = false;  // The sine starts at a random phase.

private:
    runtime::Vec3 FixedWidthDir() const override { return Cross({0, 1, 0}, m_trueDir); }
    void TryShakeWidth(TronTrailSection& section) override;
    void AdjustStrip(std::vector<runtime::Color>& stripColors, std::vector<runtime::Vec4>& widthDirs) override;
    void Reset() override;

    static Limits s_limits;

    std::vector<runtime::Vec4> m_moveWidthDir;  // The shake direction and the drifted distance of each vertex.
    int32_t m_shakeSinPosIndex = 0;             // The step of the sine, or 0 before the shake has started.
    float m_shakeSinCycle = runtime::kPi / 4;   // The phase of one step.
    float m_widthDeclineValue = 1;
    float m_globalDeclineAlpha = 0;
    double m_curTime = 0;
    bool m_alphaDeclineEnable = false;
};

}  // namespace LightQz
