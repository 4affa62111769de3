#include "render/camera/CameraShake.h"

#include <cmath>

namespace LightQz {

CameraShake::CameraShake(const CameraShakeData& data, float timeScale)
    : m_data(data), m_timeScale(timeScale), m_amplitudes{data._fXSpeed, data._fYSpeed, data._fZSpeed} {}

std::optional<runtime::Vec3> CameraShake::Step(float seconds) {
    constexpr float kRadiansPerSecond = 50;

    const float scaled = seconds * m_timeScale;
    m_elapsed += scaled;
    if (IsPastDuration()) {
        return std::nullopt;
    }
    m_amplitudes -= runtime::Vec3{m_data._fXDecay, m_data._fYDecay, m_data._fZDecay} * scaled;
    if (m_amplitudes.x < 0 || m_amplitudes.y < 0 || m_amplitudes.z < 0) {
        return std::nullopt;
    }
    m_phase = std::fmod(m_phase + scaled * kRadiansPerSecond, 2 * runtime::kPi);
    return m_amplitudes * (std::sin(m_phase) / 10);
}

}  // namespace LightQz
