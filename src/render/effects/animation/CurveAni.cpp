/*
 * Steps a time through a float curve and keeps the last sampled value for the owner to read.
 * `F_Init` measures the keys, `F_Update` then advances and samples, and the remaining methods
 * rewrite the keys themselves.
 */
#include "render/effects/animation/CurveAni.h"

#include <algorithm>

#include "runtime/core/Clock.h"

namespace LightQz {

static const runtime::Described<CurveAni> describedCurveAni;

void CurveAni::Describe(runtime::TypeInfo<CurveAni>& type) {
    type.Name("Talo.EffectMake.CurveAni")
        .Field("v_Enable", &CurveAni::v_Enable)
        .Field("v_Curve", &CurveAni::v_Curve)
        .Field("v_Speed", &CurveAni::v_Speed)
        .Field("v_ValueLen", &CurveAni::v_ValueLen)
        .Field("v_Loop", &CurveAni::v_Loop);
}

void CurveAni::F_Init() {
    m_Time = 0;
    if (const auto& keys = v_Curve.Keys(); !keys.empty()) {
        m_fStartTime = keys.front().time;
        m_KeyLen = keys.back().time - m_fStartTime;
    }
    m_Value = v_Curve.At(m_Time);
}

bool CurveAni::F_Update() {
    // The end is tested before the step. With a length of 1 and steps of 0.4 the times are 0.4,
    // 0.8 and 1.2. The fourth call then ends the curve or rewinds it, and leaves the value
    // unchanged.
    if (m_Time <= m_KeyLen) {
        m_Time += runtime::Time::Delta() * m_fSpeedZoom * v_Speed;
        m_Value = v_Curve.At(m_Time + m_fStartTime);
        return true;
    }
    if (v_Loop) {
        m_Time = 0;
    }
    return v_Loop;
}

void CurveAni::F_SetKeyFrame(std::span<const runtime::CurveKey> keys) {
    runtime::AnimationCurve added;
    for (const runtime::CurveKey& key : keys) {
        added.Add(key);
    }
    v_Curve.SetKeys(added.Keys());
}

/// Replaces the value of each key by `map(value, smallest value, largest value)`.
template <class Map>
void CurveAni::MapValues(Map map) {
    std::vector<runtime::CurveKey> keys = v_Curve.Keys();
    // `minmax` must not be given an empty range.
    if (keys.empty()) {
        return;
    }
    // The results are copies, so changing the keys in the loop does not disturb them.
    const auto [lowest, highest] = std::ranges::minmax(keys, {}, &runtime::CurveKey::value);
    for (runtime::CurveKey& key : keys) {
        key.value = map(key.value, lowest.value, highest.value);
    }
    v_Curve.SetKeys(std::move(keys));
}

void CurveAni::F_ReSize() {
    if (v_ValueLen > 0) {
        MapValues([this](float value, float min, float max) {
            // With a length of 8, the values 2, 4, 6 become 2, 6, 10. A flat curve would divide by
            // zero, so its keys all rise by the full length instead.
            return min + (max > min ? v_ValueLen * (value - min) / (max - min) : v_ValueLen);
        });
    }
}

void CurveAni::F_Reversion() {
    // The values 1, 2, 5 become 5, 4, 1.
    MapValues([](float value, float min, float max) { return min + (max - value); });
}

}  // namespace LightQz
