#pragma once

#include <span>

#include "runtime/animation/Curve.h"

namespace LightQz {

/// Plays a float curve for the component that holds it.
class CurveAni {
public:
    /// Measures the curve and rewinds. Call it before playing, and again after changing the times of the keys.
    void F_Init();
    void F_Start() { m_Time = 0; }
    /// Advances by the current step's time. Returns false once a curve that does not loop has ended.
    bool F_Update();
    float V_Value() const { return m_Value; }

    void F_SetSpeed(float fSpeed) { v_Speed = fSpeed; }
    /// The speed factor of the owning effect. It multiplies `v_Speed`.
    float V_SpeedZoom() const { return m_fSpeedZoom; }
    void SetV_SpeedZoom(float fZoom) { m_fSpeedZoom = fZoom; }
    bool V_Loop() const { return v_Loop; }
    void SetV_Loop(bool loop) { v_Loop = loop; }

    /// Replaces all keys. Of several keys with the same time, the first is kept.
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

private:
    template <class Map>
    void MapValues(Map map);

    float m_fSpeedZoom = 1;
    float m_Value = 0;
    double m_Time = 0;       // Counted from the first key.
    float m_fStartTime = 0;  // The time of the first key.
    float m_KeyLen = 0;      // The time from the first key to the last.
};

}  // namespace LightQz
