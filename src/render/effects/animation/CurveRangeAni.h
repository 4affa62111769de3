#pragma once

#include <string>
#include <vector>

#include "render/effects/animation/CurveAni.h"
#include "render/effects/control/BaseEffect.h"
#include "runtime/graphics/Shader.h"

namespace runtime {
class Material;
}

namespace LightQz {

/// Writes the value of a curve into a property of its node's own material, at every fixed step from `F_Start` until the
/// curve ends. A `MeshEffect` controls several of them together.
class CurveRangeAni final : public BaseEffect {
public:
    void F_Init();
    /// Unlike other effects, it accepts a factor of 0 or below.
    void F_SetSpeedZoom(float fZoom) override;
    /// Takes the material, and reads the components of a vector property that the curve leaves unchanged.
    void InitMat();

    /// Plays the curve from its start.
    void F_Start();
    /// Pauses or resumes.
    void F_Stop(bool stop) { m_bStop = stop; }
    /// Sets the animated value to 0.
    void F_Reset();

    const std::string& RangeName() const { return v_RangeName; }
    void F_SetRangeName(std::string name);
    void F_SetRangeIndex(int32_t index) { v_RangeIndex = index; }
    void F_Enable(bool enable) { v_CurveRange.v_Enable = enable; }
    void F_SetSpeed(float fSpeed) { v_CurveRange.F_SetSpeed(fSpeed); }
    /// Null is ignored.
    void F_SetKeyFrame(const std::vector<runtime::CurveKey>* keys);

    // These do nothing unless the curve is enabled.
    void F_Loop(bool loop);
    void F_ReSize();
    void F_Reversion();
    /// Sets up a rim flash: gives an empty curve the default keys, and selects the property that suits the shader.
    void F_AddDefault();

    void Start() override { F_Init(); }
    void FixedUpdate() override;
    static void Describe(runtime::TypeInfo<CurveRangeAni>& type);

    CurveAni v_CurveRange;
    int32_t v_RangeIndex = 0;  // 1 to 4 select x to w of a vector property; otherwise the property is a float.

private:
    bool AnimatesVector() const { return v_RangeIndex >= 1 && v_RangeIndex <= 4; }
    void WriteValue(float value);

    std::string v_RangeName = "_Range";
    int32_t rangeId_ = runtime::Shader::Id(v_RangeName);
    runtime::Vec4 m_RangeVector;
    runtime::Ref<runtime::Material> m_Mat;
    bool m_bStop = false;
};

}  // namespace LightQz
