#pragma once

#include <vector>

#include "render/effects/trails/EffectMaterilBehaviour.h"
#include "runtime/animation/Curve.h"
#include "runtime/animation/Gradient.h"

namespace LightQz {

/// One recorded point of a trail.
struct TronTrailSection {
    runtime::Vec3 point;
    runtime::Vec3 drawWidthDir;  // The unit direction across the ribbon.
    runtime::Vec3 moveWidthDir;  // The shake direction, for smoke trails.
    double time = 0;
};

/// What `TrailBehaviour` and `SmokeTrailBehaviour` share: it records the positions of its node and lays them out as a
/// strip, oldest first. A vertex's normal is its world point, and its tangent the width direction and the half width.
class RibbonBehaviour : public EffectMaterilBehaviour {
public:
    void CloneTo(RuvoBehaviour* other) const override;
    void Start() override;
    static void Describe(runtime::TypeInfo<RibbonBehaviour>& type);

    bool billBoard = false;  // The ribbon faces the camera.
    float minVertexDistance = 0.1f;
    float Time = 0.5f;  // The life of a point in seconds.
    int32_t segementNum = 10;
    // These run from 0 at the newest point to 1 at the oldest.
    runtime::AnimationCurve width = runtime::AnimationCurve::Linear(0, 1, 1, 1);
    runtime::Gradient colors;
    bool AutoDestruct = false;    // The component destroys itself after `Time`. Smoke trails ignore this.
    bool UVForceExpand = true;    // The whole texture covers the recorded points, however few they are.
    float AutoResetDistance = 2;  // A jump of this length restarts the trail.

protected:
    /// The limits of one trail class. A trail that is enabled above the limit does nothing until it is enabled again.
    struct Limits {
        int32_t maxSegments;
        int32_t s_MaxDrawNumSceneNode;
        const char* refusal;  // The log text.
        int32_t s_hasDrawNumSceneNode = 0;
    };
    explicit RibbonBehaviour(Limits& limits) : m_limits(limits) {}

    void OnEnable() override;
    void OnDisable() override;

    // The parts of an update, in order.
    /// Initialises the trail if necessary. Returns false if it is above the limit or has no material.
    bool PrepareUpdate();
    bool StepIsDue(double time) const { return time - m_preAddNodeTime > m_minLifeTime; }
    void Step(double time);

    /// The direction across a ribbon that does not face the camera, or zero for the node's right axis.
    virtual runtime::Vec3 FixedWidthDir() const = 0;
    /// May move a new point sideways before it is recorded.
    virtual void TryShakeWidth(TronTrailSection& /*section*/) {}
    /// May change the colours and half widths of the strip before they are sent to the mesh.
    virtual void AdjustStrip(std::vector<runtime::Color>& /*colors*/, std::vector<runtime::Vec4>& /*widthDirs*/) {}
    virtual void Reset();

    /// The unit direction across the ribbon at the node. Unless the trail faces a camera, it is `fixed`, or `fallback`
    /// if that is zero.
    runtime::Vec3 AcrossMotion(runtime::Vec3 fixed, runtime::Vec3 fallback);

    std::vector<TronTrailSection> sections;
    runtime::Vec3 m_trueDir;  // The node's motion since the last recorded point.
    double m_startRunTime = 0;

private:
    void InitBehaviour();
    void CheckSafe();
    void InitStream();
    /// Adds a point if the node has moved far enough. Returns false if it reset the trail instead.
    bool Itterate(double time);
    /// Drops old points and rewrites the strip. Returns false if nothing changed.
    bool UpdateTrail(double time);
    void UpdateUVColor();

    Limits& m_limits;
    // These have one element for each vertex.
    std::vector<runtime::Vec3> m_points;
    std::vector<runtime::Vec4> m_drawWidthDirs;
    std::vector<runtime::Color> m_meshColors;
    runtime::Vec4 m_params;
    runtime::Vec3 m_preTruePos;
    float m_minLifeTime = 0.01f;  // The shortest time between two points.
    double m_preAddNodeTime = 0;
    float m_autoResetDistancePow2 = 4;
    float m_minVertexDistancePow2 = 0.01f;
    bool m_sectionIsChange = false;
    bool m_drawEnable = true;  // False while the limit of its class refuses it.
};

}  // namespace LightQz
