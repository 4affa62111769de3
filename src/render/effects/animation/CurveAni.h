#pragma once

#include <span>

#include "runtime/animation/Curve.h"

namespace LightQz {

/// Plays a float curve for the component that holds it.
class CurveAni {
public:
    void F_Init();
    void F_Start() { m_Time = 0; }
    /// Advances by the current step's time. Returns false once a curve that does not loop has ended.
    bool F_Update();
    float V_Value() const { return m_Value; }

    void F_SetKeyFrame(std::span<const runtime::CurveKey> keys);
    /// Scales the values so that they span `v_ValueLen` above the smallest one.
    void F_ReSize();
    /// Flips the values within their range.
    void F_Reversion();

    static void Describe(runtime::TypeInfo<CurveAni>& type);

    bool v_Enable = false;
    runtime::AnimationCurve v_Curve;
    float v_Speed = 1;
    float v_ValueLen = 0;
    bool v_Loop = true;
    float m_fSpeedZoom = 1;

private:
    float m_Value = 0, m_Time = 0, m_fStartTime = 0, m_KeyLen = 0;
};

}  // namespace LightQz
