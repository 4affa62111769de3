#pragma once

#include <optional>

#include "kernel/data/CameraShakeData.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// One running camera shake: a sine wave whose amplitudes decay. `CameraWorld` steps it and applies its offsets.
class CameraShake {
public:
    CameraShake(const CameraShakeData& data, float timeScale);

    /// Advances by this time, which is scaled first and may be negative. Returns the new offset, or nothing if the
    /// duration is over or an amplitude has fallen below 0.
    std::optional<runtime::Vec3> Step(float seconds);

    float Elapsed() const { return m_elapsed; }
    bool IsPastDuration() const { return m_elapsed > m_data._fDuration; }
    bool ShakesFocus() const { return m_data._bIsShakeFocus; }

private:
    CameraShakeData m_data;
    float m_timeScale;
    runtime::Vec3 m_amplitudes;
    float m_elapsed = 0;
    float m_phase = 0;
};

}  // namespace LightQz
