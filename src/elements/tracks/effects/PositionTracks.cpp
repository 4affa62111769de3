#include "elements/tracks/effects/PositionTracks.h"

#include <cmath>

#include "elements/tracks/TrackMotion.h"
#include "objects/display/DisplayObjectQz.h"

namespace LightQz {

PositionElementTrack::PositionElementTrack(const TrackContext& context)
    : ResourceTrack(context), m_positionData(context.As<BIND_POSITION_ELEMENTDATA>()) {
    m_bShowsEffect = true;
}

void PositionElementTrack::OnPrepareStart() {
    if (GlobalConfig::GameType() == GlobalConfig::s_GameBolobo) {
        m_location._SetPostition.Add(runtime::Bind<&PositionElementTrack::_SetPosition>(this));
    }
}

bool PositionElementTrack::GetLocationPostion(runtime::Vec3& position) {
    position = SidePosition(m_positionData._bPosBindSource);
    return true;
}

bool PositionElementTrack::TryEffectLocation() {
    if (m_Obj) {
        return true;
    }
    runtime::Vec3 position;
    if (!GetLocationPostion(position)) {
        return false;
    }
    m_vOffset = m_positionData._vOffsetCenter;
    if (m_positionData._bRandomRadius) {
        m_vOffset += TrackMotion::RandomBetween(m_positionData._vOffsetCenterR1, m_positionData._vOffsetCenterR2);
    }
    if (!TryCreatEffect(position, m_vOffset, m_positionData._bUseCustomRotate ? GetSourceRot() : 0, &m_keyFrameLerp)) {
        return false;
    }
    if (m_Obj.IsReady()) {
        OnObjectCreated();
    }
    return true;
}

void PositionElementTrack::OnUpdateKeyframe(float /*fCurTime*/, float fDTime) {
    if (m_Obj.IsReady()) {
        m_keyFrameLerp.Update(fDTime);
    }
}

void PositionElementTrack::_SetPosition(runtime::Vec3 position) {
    if (m_Obj) {
        m_Obj->SetPos(position);
    }
}

void PositionElementTrack::OnDestroy(bool toTargetState) {
    m_keyFrameLerp.Destroy();
    m_location._SetPostition.Remove(runtime::Bind<&PositionElementTrack::_SetPosition>(this));
    ResourceTrack::OnDestroy(toTargetState);
}

bool FollowObjectElementTrack::GetBonePosition(runtime::Vec3& position) const {
    return m_bound.WasSet() && GetObjPostion(m_bound, true, position, m_followData._eFollowBone);
}

bool FollowObjectElementTrack::GetLocationPostion(runtime::Vec3& position) {
    // Whichever side it follows, the effect ends with the request's source.
    return GetBonePosition(position) &&
           (m_followData._bPosBindSource ? AddDependSrcObjectDestory() : AddDependDestObjectDestory());
}

bool FollowObjectElementTrack::UpdateCustom(float /*fDTime*/) {
    if (!m_Obj.IsReady()) {
        return true;
    }
    runtime::Vec3 position;
    if (!GetBonePosition(position)) {
        return !m_followData._bFollowObjDestory;
    }
    m_Obj->SetPos(position + m_vOffset);
    return true;
}

float WeaponRotateElementTrack::Turn::Advance(float fDTime) {
    speed += acceleration * fDTime;
    return angle = std::fmod(angle + speed * fDTime, 360.0f);
}

bool WeaponRotateElementTrack::TryEffectLocation() {
    if (m_Obj) {
        return true;
    }
    if (Ready(m_bound) == nullptr) {
        return false;
    }
    const DynamicObject& body = *BoundBody();
    m_spin = {body.GetRotate(), m_data._fsRotateSpeed * 360, m_data._fsRotateAcc * 2 * 360};
    m_revolution = {body.GetRotate(), m_data._fsRevolutionSpeed * 360, m_data._fsRevolutionAcc * 2 * 360};
    m_revolutionRadius = m_data._fsRevolutionRadius * (UsesInnerScale() ? body.GetScale().x : 1);
    m_centre = SidePosition(m_data._bPosBindSource);
    return PositionElementTrack::TryEffectLocation();
}

void WeaponRotateElementTrack::OnObjectCreated() {
    if (m_data._fsAutoRotZ) {
        m_Obj->SetEuler({0, 0, 90});
    }
    m_centre += m_vOffset;
    m_Obj->SetScaleXYZ(m_data._fsObjectScale, m_data._fsObjectScale, m_data._fsObjectScale);
    UpdateCustom(0);
}

bool WeaponRotateElementTrack::UpdateCustom(float fDTime) {
    if (Ready(m_bound) == nullptr) {
        return false;
    }
    const float spin = m_spin.Advance(fDTime);
    const float revolution = m_revolution.Advance(fDTime) * runtime::kDegToRad;
    if (m_Obj) {
        m_Obj->SetRot(spin);
        m_Obj->SetPosXZ(m_centre.x + m_revolutionRadius * std::sin(revolution),
                        m_centre.z + m_revolutionRadius * std::cos(revolution));
    }
    return true;
}

SpiralElementTrack::SpiralElementTrack(const TrackContext& context)
    : ResourceTrack(context), m_data(context.As<SPIRAL_ELEMENTDATA>()) {
    m_bShowsEffect = true;
}

void SpiralElementTrack::OnPrepareStart() {
    if (m_data._eSpiralType == eLinkTargetType::eLink2Obj) {
        AddDependSrcObjectDestory();
    }
}

bool SpiralElementTrack::UpdateCentre() {
    if (m_data._eSpiralType == eLinkTargetType::eLink2Pos) {
        m_lifePoint = SidePosition(m_data._bPosBindSource);
        return true;
    }
    const DisplayObjectQz* display = Ready(m_bound);
    if (display != nullptr) {
        m_lifePoint = display->GetPosInWorld();
    }
    return display != nullptr;
}

bool SpiralElementTrack::TryEffectLocation() {
    if (!UpdateCentre()) {
        return false;
    }
    m_angle = m_data._fAngleDefault;
    m_radius = m_data._fRadiusDefault;
    m_YUp = m_data._fYUpDefault;
    Pooled<ObjectBaseInfo> info = NewEffectInfo(m_data._uResID, m_lifePoint, GetSourceRot());
    if (info == nullptr) {
        return false;
    }
    info->m_uROV = m_location._uROVMask;
    if (m_Obj.Create(std::move(info), nullptr, GetEffectUpdateScaleFactor())) {
        OnVisibleChange();
    }
    return true;
}

bool SpiralElementTrack::UpdateCustom(float fDTime) {
    if (!UpdateCentre()) {
        return false;
    }
    m_angle = std::fmod(m_angle + m_data._fAngelSpeed * fDTime, 2 * runtime::kPi);
    m_radius += m_data._fRadiusSpeed * fDTime;
    m_YUp += m_data._fYUpSpeed * fDTime;
    if (m_Obj) {
        m_Obj->SetPos(
            {m_lifePoint.x + m_radius * std::cos(m_angle), m_YUp, m_lifePoint.z + m_radius * std::sin(m_angle)});
    }
    return true;
}

void SpiralElementTrack::OnVisibleChange() {
    if (m_Obj) {
        m_Obj->SetVisible(m_bVisible);
    }
}

}  // namespace LightQz
