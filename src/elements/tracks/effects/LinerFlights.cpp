#include "elements/tracks/effects/LinerFlights.h"

#include "elements/tracks/TrackMotion.h"

namespace LightQz {
namespace {

/// The distance to the end of a flight that is not meant to arrive.
constexpr float kFarAway = 1000000;

runtime::Vec3 InFlightSpace(runtime::Vec3 position) {
    return {position.x, position.y, TrackMotion::MovesInDepth() ? position.z : 0};
}

}  // namespace

LinerFlightElementTrack::LinerFlightElementTrack(const TrackContext& context)
    : FlightTypeElementTrack(context, context.As<LinerFlightRecord>()._eFlightType),
      m_linerData(context.As<LinerFlightRecord>()),
      m_curSpeed(m_linerData._fSpeed),
      m_offsetStartPos(RotateToWorld(m_linerData._pos, m_srcRotateY)),
      m_offsetEndPos(RotateToWorld(m_linerData._vOffsetTarget, m_destRotateY)) {}

bool LinerFlightElementTrack::UpdateBeginPos() {
    if (!FlightTypeElementTrack::UpdateBeginPos()) {
        return false;
    }
    m_vBeginPos = InFlightSpace(m_vBeginPos + m_offsetStartPos);
    return true;
}

bool LinerFlightElementTrack::UpdateEndPos() {
    if (m_location._UseCustomFlightDir) {
        m_vEndPos = m_vBeginPos + runtime::Normalize(m_location._FlightDir) * kFarAway;
        return true;
    }
    if (!FlightTypeElementTrack::UpdateEndPos()) {
        return false;
    }
    m_vEndPos = InFlightSpace(m_vEndPos + m_offsetEndPos);
    if (m_toClientDestination) {
        m_vEndPos = m_vBeginPos + runtime::Normalize(m_vEndPos - m_vBeginPos) * kFarAway;
    } else {
        UpdateKeyFrameRot();
    }
    return true;
}

bool LinerFlightElementTrack::TryEffectLocation() {
    m_toClientDestination = !m_linerData._bFollowDst;
    if (!CreatObject()) {
        return false;
    }
    if (m_toClientDestination) {
        m_followDestObject = false;
    }
    if (m_linerData._bAutoRotate && m_Obj) {
        m_Obj->SetDirection(m_linerData._bPosBindSource ? m_vEndPos : m_vBeginPos);
    }
    m_delayDestoryTime = m_linerData._delayDestory;
    StartSpeed();
    return true;
}

bool LinerFlightElementTrack::UpdateCustom(float fDTime) {
    if (m_isColliedTarget) {
        return Stay(fDTime);
    }
    if (IsWaitingForObject()) {
        return true;
    }
    if (m_followDestObject && !UpdateEndPos()) {
        return false;
    }
    m_curSpeed += m_linerData._fAccSpeed * fDTime;
    m_vBeginPos = InFlightSpace(TrackMotion::StepTowards(m_vBeginPos, m_vEndPos, m_curSpeed, fDTime));
    if (m_Obj) {
        if (m_linerData._bAutoRotate) {
            m_Obj->SetDirection(m_vEndPos);  // before the step, which may reach the end and leave no direction to it
        }
        m_Obj->SetPos(m_vBeginPos);
    }
    if (MathEx::FastDistanceVector3D(m_vBeginPos, InFlightSpace(m_vEndPos)) > ELEMENT_GLOBAL_DATA::s_colliderMinDis) {
        return true;
    }
    return ArriveAtEnd();
}

void LinerFlightVarySpeedElementTrack::StartSpeed() {
    if (m_speedCurve.Start(m_vKeys.offsetFrame)) {
        m_curSpeed = m_speedCurve.FirstValue().x;
    }
}

void LinerFlightVarySpeedElementTrack::OnUpdateKeyframe(float fCurTime, float /*fDTime*/) {
    if (m_speedCurve.IsMoving()) {
        m_curSpeed = m_speedCurve.Advance(fCurTime).x;
    }
}

Liner3DFlightElementTrack::Liner3DFlightElementTrack(const TrackContext& context)
    : FlightTypeElementTrack(context, context.As<Liner3DFlightRecord>()._eFlightType),
      m_linerData(context.As<Liner3DFlightRecord>()) {}

bool Liner3DFlightElementTrack::UpdateBeginPos() {
    if (!FlightTypeElementTrack::UpdateBeginPos()) {
        return false;
    }
    runtime::Vec3 offset = m_linerData._vOffsetSrc;
    if (m_linerData._bRandomSrc) {
        offset += TrackMotion::RandomBetween(m_linerData._vOffsetRandSrc1, m_linerData._vOffsetRandSrc2);
    }
    m_vBeginPos += RotateToWorld(offset, m_srcRotateY);
    return true;
}

bool Liner3DFlightElementTrack::UpdateOffsetEndPos(runtime::Vec3 extraOffset) {
    if (!FlightTypeElementTrack::UpdateEndPos()) {
        return false;
    }
    if (!m_offsetDest) {
        runtime::Vec3 offset = m_linerData._vOffsetDest;
        if (m_linerData._bRandomDest) {
            offset += TrackMotion::RandomBetween(m_linerData._vOffsetRandDest1, m_linerData._vOffsetRandDest2);
        }
        m_offsetDest = RotateToWorld(offset + extraOffset, m_srcRotateY);  // as seen from the source
    }
    m_vEndPos += *m_offsetDest;
    return true;
}

bool Liner3DFlightElementTrack::UpdateEndPos() {
    if (!UpdateOffsetEndPos(m_location._vLine3DTargetPosOffet)) {
        return false;
    }
    UpdateKeyFrameRot();
    return true;
}

bool Liner3DFlightElementTrack::Start(bool useFixedRotation) {
    if (!CreatObject()) {
        return false;
    }
    if (useFixedRotation && m_Obj) {
        m_Obj->SetEuler(m_linerData._vDefalutRotate);
    }
    m_delayDestoryTime = m_linerData._delayDestory;
    m_curSpeed = m_linerData._fSpeed;
    return true;
}

void Liner3DFlightElementTrack::OnObjectCreated() {
    if (m_linerData._bAutoRotate) {
        LookAt(m_vEndPos);
    }
}

bool Liner3DFlightElementTrack::UpdateCustom(float fDTime) {
    if (m_isColliedTarget) {
        return Stay(fDTime);
    }
    if (IsWaitingForObject()) {
        return true;
    }
    if (m_followDestObject && !UpdateEndPos()) {
        return false;
    }
    m_curSpeed += m_linerData._fAccSpeed;
    m_vBeginPos = TrackMotion::StepTowards(m_vBeginPos, m_vEndPos, m_curSpeed, fDTime);
    if (m_Obj) {
        if (m_linerData._bAutoRotate) {
            LookAt(m_vEndPos);
        }
        m_Obj->SetPos(m_vBeginPos);
    }
    if (MathEx::FastDistanceVector3D(m_vBeginPos, m_vEndPos) > ELEMENT_GLOBAL_DATA::s_colliderMinDis || NextTarget()) {
        return true;
    }
    return ArriveAtEnd();
}

ThroughFlightElementTrack::ThroughFlightElementTrack(const TrackContext& context)
    : Liner3DFlightElementTrack(context), m_destObjects(m_location._uOthers.begin(), m_location._uOthers.end()) {}

bool ThroughFlightElementTrack::TryEffectLocation() {
    if (m_destObjects.empty()) {
        LogOnce("元素-传入飞行穿透目标对象，数量为零，无法播放元素!");
        return false;
    }
    m_curThroughIndex = 0;
    return Start(!m_linerData._bAutoRotate && m_linerData._bUseDefalutRotate);
}

bool ThroughFlightElementTrack::UpdateEndPos() {
    return !m_destObjects.empty() && UpdateOffsetEndPos({});
}

bool ThroughFlightElementTrack::NextTarget() {
    if (m_curThroughIndex + 1 >= m_destObjects.size()) {
        return false;
    }
    ++m_curThroughIndex;
    return true;
}

}  // namespace LightQz
