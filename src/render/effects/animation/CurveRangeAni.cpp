/*
 * Drives one shader property, either a float or a single component of a vector, from a curve.
 * `F_Init` measures the curve, `F_Start` takes the material and rewinds, and `FixedUpdate` then
 * writes a value at each step. When the curve ends, the property is set to 0 and the stop flag is
 * raised, the same flag that `F_Stop` uses for pausing.
 */
#include "render/effects/animation/CurveRangeAni.h"

#include "render/effects/animation/DescribedAnimation.h"
#include "render/effects/control/EffectCommon.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

static const DescribedAnimation<CurveRangeAni> describedCurveRangeAni("CurveRangeAni");

void CurveRangeAni::Describe(runtime::TypeInfo<CurveRangeAni>& type) {
    type.Name("Talo.EffectMake.CurveRangeAni")
        .Base<BaseEffect>()
        .Field("v_CurveRange", &CurveRangeAni::v_CurveRange)
        .Property("v_RangeName", &CurveRangeAni::RangeName, &CurveRangeAni::F_SetRangeName)
        .Field("v_RangeIndex", &CurveRangeAni::v_RangeIndex);
}

void CurveRangeAni::F_Init() {
    // A curve that is disabled at this point stays unmeasured. `F_Enable` only sets the flag, so
    // call this again after enabling it.
    if (v_CurveRange.v_Enable) {
        v_CurveRange.F_Init();
    }
}

void CurveRangeAni::F_SetSpeedZoom(float fZoom) {
    m_fSpeedZoom = fZoom;
    if (v_CurveRange.v_Enable) {
        v_CurveRange.SetV_SpeedZoom(fZoom);
    }
}

void CurveRangeAni::InitMat() {
    if (!m_Mat) {
        m_Mat = EffectCommon::FindOwnMaterial(GetNode());
    }
    if (m_Mat && AnimatesVector()) {
        m_RangeVector = m_Mat->Vector(rangeId_);
    }
}

void CurveRangeAni::F_Start() {
    InitMat();
    if (v_CurveRange.v_Enable) {
        v_CurveRange.F_Start();
    }
    m_bStop = false;
}

void CurveRangeAni::FixedUpdate() {
    if (m_bStop) {
        return;
    }
    // The order matters: without a material or an enabled curve, the curve's time does not
    // advance. Any failed condition stops the playback until `F_Start` or `F_Stop(false)`.
    if (m_Mat && v_CurveRange.v_Enable && v_CurveRange.F_Update()) {
        WriteValue(v_CurveRange.V_Value());
    } else {
        m_bStop = true;
        F_Reset();
    }
}

void CurveRangeAni::F_Reset() {
    if (m_Mat) {
        WriteValue(0);
    }
}

void CurveRangeAni::WriteValue(float value) {
    if (AnimatesVector()) {
        // `AnimatesVector` has limited the index to 1 to 4, so an index of 3 picks the third
        // entry, z. The whole stored vector is written back, which overwrites changes made
        // elsewhere to the other components since `InitMat`.
        float* const components[] = {&m_RangeVector.x, &m_RangeVector.y, &m_RangeVector.z, &m_RangeVector.w};
        *components[v_RangeIndex - 1] = value;
        m_Mat->Values().SetVector(rangeId_, m_RangeVector);
    } else {
        m_Mat->Values().SetFloat(rangeId_, value);
    }
}

// The described property is also set through here, so the id stays in step with the name.
void CurveRangeAni::F_SetRangeName(std::string name) {
    v_RangeName = std::move(name);
    rangeId_ = runtime::Shader::Id(v_RangeName);
}

void CurveRangeAni::F_SetKeyFrame(const std::vector<runtime::CurveKey>* keys) {
    if (keys != nullptr) {
        v_CurveRange.F_SetKeyFrame(*keys);
    }
}

void CurveRangeAni::F_Loop(bool loop) {
    if (v_CurveRange.v_Enable) {
        v_CurveRange.SetV_Loop(loop);
    }
}

void CurveRangeAni::F_ReSize() {
    if (v_CurveRange.v_Enable) {
        v_CurveRange.F_ReSize();
    }
}

void CurveRangeAni::F_Reversion() {
    if (v_CurveRange.v_Enable) {
        v_CurveRange.F_Reversion();
    }
}

void CurveRangeAni::F_AddDefault() {
    if (!v_CurveRange.v_Enable) {
        return;
    }
    // Keys that are already present are kept.
    if (v_CurveRange.v_Curve.Keys().empty()) {
        v_CurveRange.v_Curve.SetKeys({{0, 1, 0, -10.75f}, {0.0926f, 0.0042f, 0, 0}, {1, 1, 0, 0}});
    }
    const runtime::Renderer* renderer = GetNode().Get<runtime::SkinnedRenderer>();
    if (renderer == nullptr) {
        renderer = GetNode().Get<runtime::MeshRenderer>();
    }
    const runtime::Material* material = renderer != nullptr ? renderer->SharedMaterial() : nullptr;
    // Without a shader to judge by, the property name and index stay as they were, though the
    // default keys may already be in place.
    if (material == nullptr || material->Shader() == nullptr) {
        return;
    }
    const bool packed = material->Shader()->Name() == "Custom/ModelBase/NormalViewFlashAlphaTest_Specular";
    F_SetRangeName(packed ? "_Parameter" : "_RimValue");
    // Index 3 animates z of `_Parameter`, and index 0 treats `_RimValue` as a float.
    F_SetRangeIndex(packed ? 3 : 0);
}

}  // namespace LightQz
