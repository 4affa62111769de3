#include "elements/tracks/effects/CurvedFlights.h"

#include <algorithm>
#include <cmath>

#include "elements/tracks/TrackMotion.h"
#include "kernel/config/RenderConfig.h"
#include "objects/engine/DynamicObject.h"
#include "runtime/scene/Node.h"

namespace LightQz {
namespace {

/// The squared distance at which a straight phase of a special flight ends.
constexpr float kSpecialArrival = 0.18f;

float RandomInRange(float a, float b) {
    return MathEx::RandomMinMax(std::min(a, b), std::max(a, b));
}

bool CoinToss() {
    return MathEx::RandomMinMax(0, 1) < 0.5f;
}

}  // namespace

bool TimedFlightElementTrack::TryEffectLocation() {
    if (m_Obj) {
        return true;
    }
    if (!UpdateBeginPos() || !UpdateEndPos() || !InitTrackData()) {
        return false;
    }
    m_hasRunTime = 0;
    m_delayDestoryTime = m_linerData._delayDestory;
    if (m_bIsLimitState) {
        return true;
    }
    Pooled<ObjectBaseInfo> info = NewEffectInfo(GetResID(), m_vBeginPos, GetSourceRot());
    if (info == nullptr) {
        return false;
    }
    if (const DynamicObject* body = UsesInnerScale() ? BoundBody() : nullptr) {
        info->m_vScale = body->GetScale();
    }
    SetLocationScale(info->m_vScale);
    if (CreateFrom(std::move(info)) && m_Obj.IsReady()) {
        OnObjectCreated();
    }
    return true;
}

bool TimedFlightElementTrack::UpdateCustom(float fDTime) {
    if (m_isColliedTarget) {
        return Stay(fDTime);
    }
    if (IsWaitingForObject()) {
        return true;
    }
    if (!UpdateEndPos()) {
        return false;
    }
    m_hasRunTime += fDTime;
    return !Fly(fDTime) || Arrive();
}

void TimedFlightElementTrack::Place(runtime::Vec3 position) const {
    if (runtime::Node* node = m_Obj.Node()) {
        node->Transform().SetPosition(position);
    }
}

bool SplineFlightElementTrack::InitTrackData() {
    const float length = std::sqrt(TrackMotion::SquaredDistanceXZ(m_vBeginPos, m_vEndPos));
    const float speed = m_data._fSpeed, acceleration = m_data._fAccSpeed;
    if (acceleration != 0) {
        // A flight that brakes to a stop before its target arrives where it stops.
        m_needTime = (std::sqrt(std::max(speed * speed + 2 * acceleration * length, 0.0f)) - speed) / acceleration;
    } else if (speed != 0) {
        m_needTime = length / speed;
    } else {
        LogOnce("曲线飞行轨迹，加速度为0且初始速度为0，无效飞行轨迹");
        return false;
    }
    m_curSpeed = speed;
    const float half = m_data._fRotate * 0.5f * runtime::kDegToRad;
    const runtime::Vec3 axis = runtime::Normalize(m_vEndPos - m_vBeginPos) * std::sin(half);
    m_quatertion = {axis.x, axis.y, axis.z, std::cos(half)};
    return true;
}

bool SplineFlightElementTrack::Fly(float fDTime) {
    m_curSpeed += m_data._fAccSpeed * fDTime;
    const runtime::Vec3 direction = runtime::Normalize(m_vEndPos - m_vBeginPos);
    const runtime::Vec3 moved = TrackMotion::Advance(m_vBeginPos, m_vEndPos, direction, m_curSpeed * fDTime);
    m_vBeginPos = {moved.x, m_vBeginPos.y, moved.z};

    runtime::Vec3 shown = m_vBeginPos;
    if (m_needTime != 0 && m_hasRunTime <= m_needTime) {
        const float progress = std::pow(m_hasRunTime / m_needTime, m_data._fCenterPos);
        const float wave = std::sin(progress * runtime::kPi * static_cast<float>(m_data._fCricle));
        runtime::Vec3 offset = m_quatertion * runtime::Vec3{0, m_data._fAnmplitude * wave, 0};
        RenderConfig::Pos2MapWorld(offset);
        shown += offset;
    }
    if (m_data._bAutoRotate) {
        LookAt(shown);
    }
    Place(shown);
    return MathEx::FastDistanceVector3D(m_vBeginPos, m_vEndPos) <= ELEMENT_GLOBAL_DATA::s_colliderMinDis ||
           m_hasRunTime >= m_needTime;
}

bool Spline3DFlightElementTrack::InitTrackData() {
    const runtime::Vec3 chord = m_vEndPos - m_vBeginPos;
    m_needTime = m_linerData._fSpeed != 0 ? runtime::Length(chord) / m_linerData._fSpeed : 0;
    m_startVelocity = m_needTime != 0 ? chord / m_needTime : runtime::Vec3{};
    m_startVelocity.y -= 0.5f * m_linerData._fAccSpeed * m_needTime;
    m_nextPos = m_vBeginPos;
    return true;
}

bool Spline3DFlightElementTrack::Fly(float fDTime) {
    if (m_hasRunTime >= m_needTime) {
        Place(m_vEndPos);
        return true;
    }
    Place(m_nextPos);
    m_nextPos += (m_startVelocity + runtime::Vec3{0, m_linerData._fAccSpeed * m_hasRunTime, 0}) * fDTime;
    if (m_linerData._bAutoRotate) {
        LookAt(m_nextPos);
    }
    return false;
}

SpecialFlightElementTrack::SpecialFlightElementTrack(const TrackContext& context)
    : FlightTypeElementTrack(context, context.As<FLIGHT_SPECIAL_ELEMENTDATA>()._eFlightType),
      m_spData(context.As<FLIGHT_SPECIAL_ELEMENTDATA>()) {}

bool SpecialFlightElementTrack::UpdateBeginPos() {
    if (!FlightTypeElementTrack::UpdateBeginPos()) {
        return false;
    }
    if (CirclesFirst()) {
        m_vBeginPos.y += m_sinCenterPos.y;
    }
    return true;
}

bool SpecialFlightElementTrack::UpdateEndPos() {
    if (!FlightTypeElementTrack::UpdateEndPos()) {
        return false;
    }
    if (!CirclesFirst() && !m_finishLiner) {
        m_vEndPos += m_linerOffset;
    }
    UpdateKeyFrameRot();
    return true;
}

bool SpecialFlightElementTrack::TryEffectLocation() {
    m_sinCenterPos.y = RandomInRange(m_spData._vRandomStartMin.y, m_spData._vRandomStartMax.y);
    if (!CreatObject()) {
        return false;
    }
    TurnToEnd();
    m_delayDestoryTime = m_spData._delayDestory;
    m_finishLiner = false;
    m_hasRunTime = 0;
    m_linerCurSpeed = m_spData._fLinerSpeed;
    m_sinCurSpeed = m_spData._fSinSpeed;
    m_sinRadius = m_spData._fSinRadius;

    if (CirclesFirst()) {
        const runtime::Vec3 corner1 = RotateToWorld(m_spData._vRandomStartMin, m_srcRotateY);
        const runtime::Vec3 corner2 = RotateToWorld(m_spData._vRandomStartMax, m_srcRotateY);
        m_sinCenterPos.x = m_vBeginPos.x + RandomInRange(corner1.x, corner2.x);
        m_sinCenterPos.z = m_vBeginPos.z + RandomInRange(corner1.z, corner2.z);
        m_sinStartAngle = MathEx::RandomMinMax(0, 2 * runtime::kPi);
        m_sinCurSpeed = CoinToss() ? -m_sinCurSpeed : m_sinCurSpeed;
        SinFly(0);
    } else {
        float side = (0.5f + MathEx::RandomMinMax(0, 0.5f)) * m_sinRadius;
        side = CoinToss() ? -side : side;
        m_sinCurSpeed = side > 0 ? -m_sinCurSpeed : m_sinCurSpeed;
        m_linerOffset = RotateToWorld({side, 0, 0}, m_srcRotateY);
    }
    return true;
}

bool SpecialFlightElementTrack::UpdateCustom(float fDTime) {
    if (m_isColliedTarget) {
        return Stay(fDTime);
    }
    if (IsWaitingForObject()) {
        return true;
    }
    if (!CirclesFirst() && !m_finishLiner) {
        LinerFly(fDTime, false);
        return true;
    }
    // A flight that circles at its target compares the time before this frame, so it circles one frame longer.
    const float before = m_hasRunTime;
    m_hasRunTime += fDTime;
    if ((CirclesFirst() ? m_hasRunTime : before) <= m_spData._fSinTime) {
        SinFly(fDTime);
        return true;
    }
    return LinerFly(fDTime, true);
}

bool SpecialFlightElementTrack::LinerFly(float fDTime, bool lastLeg) {
    if (!UpdateEndPos()) {
        return false;
    }
    TurnToEnd();  // before the step, which may reach the end and leave no direction to it
    m_linerCurSpeed += m_spData._fLinerAccSpeed * fDTime;
    m_vBeginPos = TrackMotion::StepTowards(m_vBeginPos, m_vEndPos, m_linerCurSpeed, fDTime);
    MoveObject();
    if (MathEx::FastDistanceVector3D(m_vBeginPos, m_vEndPos) > kSpecialArrival) {
        return true;
    }
    if (lastLeg) {
        return Arrive();
    }
    BeginCirclingAtTarget();
    return true;
}

/// The circle passes through the point that was reached, and its centre lies towards the target.
void SpecialFlightElementTrack::BeginCirclingAtTarget() {
    const runtime::Vec3 reached = m_vEndPos;
    m_finishLiner = true;
    UpdateEndPos();
    const runtime::Vec3 direction = runtime::Normalize(m_vEndPos - reached);
    m_sinCenterPos = reached + direction * m_sinRadius;
    const float angle = std::acos(std::clamp(-direction.z, -1.0f, 1.0f));
    m_sinStartAngle = direction.x > 0 ? -angle : angle;
}

void SpecialFlightElementTrack::SinFly(float fDTime) {
    m_sinStartAngle += m_sinCurSpeed * fDTime;
    m_sinCurSpeed += MathEx::Sign(m_sinCurSpeed) * m_spData._fSinAccSpeed * fDTime;
    m_sinRadius += m_spData._fSinAccRadius * fDTime;
    m_vBeginPos.x = m_sinCenterPos.x + std::sin(m_sinStartAngle) * m_sinRadius;
    m_vBeginPos.z = m_sinCenterPos.z + std::cos(m_sinStartAngle) * m_sinRadius;
    MoveObject();
    TurnToEnd();
}

void SpecialFlightElementTrack::MoveObject() const {
    if (m_Obj) {
        m_Obj->SetPos(m_vBeginPos);
    }
}

void SpecialFlightElementTrack::TurnToEnd() const {
    if (m_spData._bAutoRotate && m_Obj) {
        m_Obj->SetDirection(m_vEndPos);
    }
}

}  // namespace LightQz
