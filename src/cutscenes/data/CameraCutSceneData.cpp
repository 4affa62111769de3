/*
 * Stores the camera settings of a cut, reads them from the stream and applies them to a runtime
 * camera. A bit mask records which settings the cut defines; loading reads only those, and the
 * setters keep the mask up to date. Position and rotation keys are also linked with the camera
 * clips around them, which has to be redone whenever the keys are loaded or copied.
 */
#include "cutscenes/data/CameraCutSceneData.h"

#include "cutscenes/data/CutSceneCameraKeys.h"
#include "cutscenes/data/CutSceneLog.h"
#include "data/stream/RuvoStream.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

CameraCutSceneData::CameraCutSceneData(CutSceneData& owner)
    : CutSceneItemBaseData(owner, eCutSceneItemsType::eCSI_Camera,
                           {eCutSceneKeyType::ePosition, eCutSceneKeyType::eRotation, eCutSceneKeyType::eCamClip}) {}

void CameraCutSceneData::GetResList(CutSceneResList& list, CutSceneResCount* count) const {
    for (const auto& key : GetKeys(eCutSceneKeyType::eCamClip)) {
        if (const int32_t id = static_cast<const CutSceneCamAnimClipKey&>(*key).AnimClipID(); id > 0) {
            AddResource(list, count, id, true);
        }
    }
}

void CameraCutSceneData::Load(RuvoStream& lf, eCutSceneVersion version) {
    // Older data holds a string and an integer here. They are read and dropped so that the
    // following reads start at the right place.
    if (version < eCutSceneVersion::eCutVer2_CamAnimClip) {
        lf.ReadString();
        lf.ReadInt();
    }
    // The base class loads the keys, so linking can only follow it.
    CutSceneItemBaseData::Load(lf, version);
    LinkClips(eCutSceneKeyType::ePosition);
    LinkClips(eCutSceneKeyType::eRotation);

    mCamProperty = lf.ReadShort();
    if (HasProperty(eCameraProperty::ebOrthographic)) {
        m_bOrthographic = lf.ReadBool();
    }
    // The size is stored before the field of view, although its bit is the higher one.
    if (HasProperty(eCameraProperty::ebOrthSize)) {
        m_OrthSize = lf.ReadFloat();
    }
    if (HasProperty(eCameraProperty::ebFOV)) {
        m_Fov = lf.ReadFloat();
    }
    if (HasProperty(eCameraProperty::eFarClip)) {
        m_FarClip = lf.ReadFloat();
    }
    if (HasProperty(eCameraProperty::eNearClip)) {
        m_NearClip = lf.ReadFloat();
    }
    if (HasProperty(eCameraProperty::eColor)) {
        m_Color = lf.ReadNativeColor();
    }
}

void CameraCutSceneData::CloneTo(CutSceneItemBaseData& other) const {
    // The cast throws std::bad_cast if the target is not a camera record.
    CameraCutSceneData& copy = dynamic_cast<CameraCutSceneData&>(other) = *this;
    // Applied control data is not passed on, so the copy reports none until its own Modify is
    // called.
    copy.mCtrlData.reset();
    // Links are pointers between the keys of one record, so the copy needs links to its own keys.
    copy.LinkClips(eCutSceneKeyType::ePosition);
    copy.LinkClips(eCutSceneKeyType::eRotation);
}

// Walks the keys and clips once, side by side, which requires both lists to be in ascending time.
// With keys at 0 and 20 and clips at 5 and 10, key 0 gets clip 5, clip 5 gets no key because clip
// 10 comes first, and clip 10 gets key 20. Old links are overwritten, with null where nothing
// follows.
void CameraCutSceneData::LinkClips(eCutSceneKeyType type) {
    const Keys& keys = GetKeys(type);
    for (const auto& key : keys) {
        key->SetNextClip(nullptr);
    }
    CutSceneKeyBase* before = nullptr;
    CutSceneKeyBase* after = keys.empty() ? nullptr : keys.front().get();
    for (const auto& clip : GetKeys(eCutSceneKeyType::eCamClip)) {
        // The comparison is strict, so a key at the same time as the clip counts as following it.
        while (after != nullptr && after->KeyTime() < clip->KeyTime()) {
            before = after;
            after = after->Next();
        }
        // Only the first clip after a key is kept; later clips before the next key must not
        // replace it.
        if (before != nullptr && before->GetNextClip() == nullptr) {
            before->SetNextClip(clip.get());
        }
        const bool keyFollows =
            after != nullptr && (clip->Next() == nullptr || after->KeyTime() < clip->Next()->KeyTime());
        static_cast<CutSceneCamAnimClipKey&>(*clip).SetNextPRKey(type, keyFollows ? after : nullptr);
    }
}

void CameraCutSceneData::Modify(const CutSceneCtrlData& ctrlData) {
    CutSceneItemBaseData::Modify(ctrlData);
    mCtrlData = ctrlData;
}

void CameraCutSceneData::ApplyProperties(runtime::Camera& camera) const {
    if (HasProperty(eCameraProperty::ebOrthographic)) {
        camera.orthographic = m_bOrthographic;
    }
    // The field of view is always written, so a value left by an earlier cut cannot persist. The
    // other settings keep the camera's value if their bit is clear.
    camera.fieldOfView = HasProperty(eCameraProperty::ebFOV) ? m_Fov : cFieldOfView;
    if (HasProperty(eCameraProperty::ebOrthSize)) {
        camera.orthographicSize = m_OrthSize;
    }
    if (HasProperty(eCameraProperty::eFarClip)) {
        camera.farClip = m_FarClip;
    }
    if (HasProperty(eCameraProperty::eNearClip)) {
        camera.nearClip = m_NearClip;
    }
    if (HasProperty(eCameraProperty::eColor)) {
        camera.background = m_Color;
    }
}

void CameraCutSceneData::SetbOrthographic(bool value) {
    m_bOrthographic = value;
    // The bit is set for false as well, so a cut can explicitly demand a perspective camera.
    mCamProperty |= eCameraProperty::ebOrthographic;
}

void CameraCutSceneData::SetFov(float value) {
    // SetFov(-1) stores 0 and clears the bit, so ApplyProperties falls back to 60 and never
    // applies the 0.
    if (value <= 0) {
        LDebug::Error("CameraCutSceneData.Fov.set 无效的数值 " + runtime::ToText(value));
        m_Fov = 0;
        mCamProperty &= ~eCameraProperty::ebFOV;
        return;
    }
    // This only warns and the value is still stored. Setting the projection first avoids a
    // needless warning.
    if (m_bOrthographic) {
        CutSceneWarning("CameraCutSceneData.Fov.set 当前摄像机已被设置为正交投影，不需要设置Fov，应该设置 OrthSize");
    }
    m_Fov = value;
    mCamProperty |= eCameraProperty::ebFOV;
}

void CameraCutSceneData::SetOrthSize(float value) {
    if (value <= 0) {
        LDebug::Error("CameraCutSceneData.OrthSize.set 无效的数值 " + runtime::ToText(value));
        m_OrthSize = 0;
        // With the bit cleared, ApplyProperties leaves the camera's own size alone; there is no
        // default as for the field of view.
        mCamProperty &= ~eCameraProperty::ebOrthSize;
        return;
    }
    if (!m_bOrthographic) {
        CutSceneWarning("CameraCutSceneData.Fov.set 当前摄像机不是正交投影，不需要设置OrthSize，应该设置Fov ");
    }
    m_OrthSize = value;
    mCamProperty |= eCameraProperty::ebOrthSize;
}

void CameraCutSceneData::SetFarClip(float value) {
    m_FarClip = value;
    mCamProperty |= eCameraProperty::eFarClip;
}

void CameraCutSceneData::SetNearClip(float value) {
    m_NearClip = value;
    mCamProperty |= eCameraProperty::eNearClip;
}

void CameraCutSceneData::Setcolor(runtime::Color value) {
    m_Color = value;
    mCamProperty |= eCameraProperty::eColor;
}

}  // namespace LightQz
