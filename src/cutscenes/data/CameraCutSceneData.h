#pragma once

#include <optional>

#include "cutscenes/data/CutSceneCtrlData.h"
#include "cutscenes/data/CutSceneItemBaseData.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// The record of a cut's camera: its keys and the camera properties that the cut sets.
class CameraCutSceneData : public CutSceneItemBaseData {
public:
    /// The field of view, in degrees, of a cut that sets none.
    static constexpr float cFieldOfView = 60;

    explicit CameraCutSceneData(CutSceneData& owner);

    void GetResList(CutSceneResList& list, CutSceneResCount* count) const override;
    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    void CloneTo(CutSceneItemBaseData& other) const override;
    void Modify(const CutSceneCtrlData& ctrlData) override;

    /// Sets the field of view, and those other properties whose bits are set.
    void ApplyProperties(runtime::Camera& camera) const;

    /// The `eCameraProperty` bits of the properties that the cut sets.
    int32_t CamProperty() const { return mCamProperty; }
    bool HasProperty(int32_t flags) const { return (mCamProperty & flags) != 0; }
    bool bOrthographic() const { return m_bOrthographic; }
    float Fov() const { return m_Fov; }
    float OrthSize() const { return m_OrthSize; }
    float FarClip() const { return m_FarClip; }
    float NearClip() const { return m_NearClip; }
    runtime::Color color() const { return m_Color; }
    /// The control data that `Modify` applied, or null.
    const CutSceneCtrlData* CtrlData() const { return mCtrlData ? &*mCtrlData : nullptr; }

    // Each setter also sets the property's bit. A field of view or size that is not positive is logged and clears it.
    void SetbOrthographic(bool value);
    void SetFov(float value);
    void SetOrthSize(float value);
    void SetFarClip(float value);
    void SetNearClip(float value);
    void Setcolor(runtime::Color value);

private:
    void LinkClips(eCutSceneKeyType type);

    int32_t mCamProperty = eCameraProperty::eNone;
    bool m_bOrthographic = false;
    float m_Fov = 45, m_OrthSize = 5, m_FarClip = 150, m_NearClip = 0.3f;
    runtime::Color m_Color{0, 0, 0, 1};
    std::optional<CutSceneCtrlData> mCtrlData;
};

}  // namespace LightQz
