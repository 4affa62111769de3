#include "elements/tracks/characters/MotionTracks.h"

#include <cmath>
#include <utility>

#include "components/collision/world/PhysicsWorld.h"
#include "elements/tracks/TrackMotion.h"
#include "kernel/config/RenderConfig.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/tables/DISPLAYCONFIG.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

constexpr float kShakeFramesPerSecond = 60;

/// The point on which a display object stands. For a rider it is on the ground below the saddle.
runtime::Vec3 PositionOf(const DisplayObjectQz& display) {
    runtime::Vec3 position = display.GetPosInWorld();
    if (display.HasParent() && !GlobalConfig::Is2DGame()) {
        position.y = PhysicsWorld::TryGetHeight(display.worldType(), position.x, position.z);
    }
    return position;
}

/// Turns a display object, unless it hangs on another one. Its facing is relative then.
void Face(DisplayObjectQz& display, float facing) {
    if (!display.HasParent()) {
        display.SetDirection(facing);
    }
}

/// Moves a display object without changing its height, unless it hangs on another one.
void Shift(const DisplayObjectQz& display, runtime::Vec3 position) {
    DynamicObject& body = *display._GetInnerObject();
    if (!display.HasParent()) {
        GlobalConfig::Is2DGame() ? body.SetPosXY(position.x, position.y) : body.SetPosXZ(position.x, position.z);
    }
}

/// The distance that a charge or a teleport keeps from its target.
float StopDistance(float fightedRound, const DisplayObjectQz& target) {
    return fightedRound + 0.5f * target.DisplayConfig()->_fR;
}

}  // namespace

bool MotionElementTrack::UpdateCustom(float fDTime) {
    DisplayObjectQz* display = Ready(m_bound);
    return display != nullptr && (!m_started || Move(*display, fDTime));
}

void MotionElementTrack::OnDestroy(bool toTargetState) {
    DisplayObjectQz* display = Ready(m_bound);
    if (std::exchange(m_started, false) && toTargetState && display != nullptr) {
        display->PutAt(m_vEndPos);
    }
    ElementTrack::OnDestroy(toTargetState);
}

bool MoveElementTrack::TryEffectLocation() {
    const DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    m_position = PositionOf(*display);
    m_curSpeed = m_data._fStartSpeed;
    m_vMoveDir = runtime::Normalize(m_data._vMoveDir);
    m_vMoveDir.z = TrackMotion::MovesInDepth() ? m_vMoveDir.z : 0;
    m_vEndPos = m_position + m_vMoveDir * m_data.GetMoveDistence();
    m_started = true;
    return true;
}

bool MoveElementTrack::Move(DisplayObjectQz& display, float fDTime) {
    m_position += m_vMoveDir * (m_curSpeed * fDTime + m_data._fAcceSpeed * fDTime * fDTime / 2);
    m_curSpeed += m_data._fAcceSpeed * fDTime;
    display.PutAt(m_position);
    return true;
}

bool KnockBackTrack::TryEffectLocation() {
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    m_curSpeed = m_backData._fSpeed;
    m_position = PositionOf(*display);
    m_vEndPos = m_location._vDestPos;
    if (m_is2D) {
        m_vEndPos = SidePosition(!m_backData._bPosBindSource);
        m_vEndPos.z = m_position.z;
    }
    m_vDir = runtime::Normalize(m_vEndPos - m_position);
    if (const DisplayObjectQz* other = m_backData._bFaceToSrc ? Ready(m_other) : nullptr) {
        const runtime::Vec3 attacker = PositionOf(*other);
        Face(*display, m_is2D ? MathEx::CalZRotateDirectionByVector3DXY(attacker, m_position) * runtime::kRadToDeg
                              : TrackMotion::YawTowards(m_position, attacker));
    }
    m_started = true;
    return true;
}

bool KnockBackTrack::Move(DisplayObjectQz& display, float fDTime) {
    m_curSpeed += m_backData._fAcceSpeed * fDTime;
    m_position = TrackMotion::Advance(m_position, m_vEndPos, m_vDir, TrackMotion::StepLength(m_curSpeed, fDTime));
    display.PutAt(m_position);
    const float rest = m_is2D ? TrackMotion::SquaredDistanceXY(m_position, m_vEndPos)
                              : TrackMotion::SquaredDistanceXZ(m_position, m_vEndPos);
    return rest >= ELEMENT_GLOBAL_DATA::s_colliderMinDis;
}

ChargeElementTrack::ChargeElementTrack(const TrackContext& context)
    : MotionElementTrack(context), m_data(context.As<CHARGE_ELEMENTDATA>()) {
    m_bConfigTimeCollidedEnable = false;
}

bool ChargeElementTrack::TryEffectLocation() {
    if (!Start()) {
        Abort();
        return false;
    }
    m_started = true;
    return true;
}

bool ChargeElementTrack::Start() {
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    m_position = PositionOf(*display);
    m_curSpeed = m_data._fSpeed;
    if (!UpdateDestPos()) {
        return false;
    }
    if (m_data._bAutoRotate) {
        if (m_position == m_vEndPos) {
            return false;
        }
        Face(*display, TrackMotion::YawTowards(m_position, m_vEndPos));
    }
    if (m_claim.IsClaimed(*display)) {
        runtime::Log::Warning("目标已经在冲锋过程中，无法重复冲锋同一对象!");
        return false;
    }
    m_claim.Claim(*display);
    return true;
}

bool ChargeElementTrack::UpdateDestPos() {
    m_targetPos = m_location._vDestPos;
    if (ChargesAtObject()) {
        const DisplayObjectQz* other = Ready(m_other);
        if (other == nullptr) {
            return false;
        }
        m_fightedDis = StopDistance(m_data._fightedRound, *other);
        m_targetPos = PositionOf(*other) + RotateToWorld(m_data._vOffset, GetDestinationRot());
    }
    m_vMoveDir = runtime::Normalize(m_targetPos - m_position);
    m_vEndPos = m_targetPos - m_vMoveDir * m_fightedDis;
    return true;
}

bool ChargeElementTrack::Move(DisplayObjectQz& display, float fDTime) {
    if (ChargesAtObject() && (!UpdateDestPos() || runtime::Length(m_targetPos - m_position) <= m_fightedDis)) {
        return false;
    }
    m_curSpeed += m_data._fAcceSpeed * fDTime;
    if (m_data._bAutoRotate && m_position != m_vEndPos) {
        Face(display, TrackMotion::YawTowards(m_position, m_vEndPos));
    }
    m_position = TrackMotion::Advance(m_position, m_vEndPos, m_vMoveDir, TrackMotion::StepLength(m_curSpeed, fDTime));
    display.PutAt(m_position);
    const float arrival = ChargesAtObject() ? m_fightedDis : ELEMENT_GLOBAL_DATA::s_colliderMinDis;
    return TrackMotion::SquaredDistanceXZ(m_position, m_vEndPos) >= arrival;
}

void ChargeElementTrack::OnDestroy(bool toTargetState) {
    m_claim.Release();
    MotionElementTrack::OnDestroy(toTargetState);
}

bool TeleportElementTrack::TryEffectLocation() {
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    if (m_data._bHideVisible) {
        display->SetShow(false);
        m_bIsUsed = true;
    }
    const runtime::Vec3 from = PositionOf(*display);
    runtime::Vec3 to = m_location._vDestPos + m_data._vOffset;
    if (m_data._eTeleportTarType == eLinkTargetType::eLink2Obj) {
        const DisplayObjectQz* other = Ready(m_other);
        if (other == nullptr) {
            return false;
        }
        const float distance = StopDistance(m_data._fightedRound, *other);
        to = PositionOf(*other) + RotateToWorld(m_data._vOffset, GetDestinationRot());
        if (runtime::Length(to - from) <= distance) {
            return false;
        }
        to -= runtime::Normalize(to - from) * distance;
    }
    display->PutAt(to);
    if (m_data._bAutoRotate && to != from) {
        Face(*display, TrackMotion::YawTowards(from, to));
    }
    m_bIsUsed = true;
    return true;
}

void TeleportElementTrack::OnDestroy(bool toTargetState) {
    DisplayObjectQz* display = Ready(m_bound);
    if (toTargetState && m_bIsUsed && display != nullptr) {
        display->SetShow(true);
    }
    ElementTrack::OnDestroy(toTargetState);
}

bool AttackedShakeElementTrack::TryEffectLocation() {
    DisplayObjectQz* display = Ready(m_bound);
    const DisplayObjectQz* other = Ready(m_other);
    if (display == nullptr || other == nullptr || m_claim.IsClaimed(*display)) {
        return false;
    }
    m_claim.Claim(*display);
    m_position = m_start = PositionOf(*display);
    m_towardsOther = runtime::Normalize(PositionOf(*other) - m_start);
    if (m_data._bFaceTo) {
        Face(*display, TrackMotion::YawTowards(m_start, PositionOf(*other)));
    }
    m_distance = FreeDistance();
    m_frame = 0;
    m_frames = m_data._fShakeTime * kShakeFramesPerSecond;
    if (m_distance != m_data._fShakeDistance) {
        m_frames *= m_distance / m_data._fShakeDistance;
    }
    return true;
}

float AttackedShakeElementTrack::FreeDistance() const {
    const float distance = m_data._fShakeDistance;
    if (distance == 0 || m_location._WorldType != eWorldType::eTrueWorld || !PhysicsWorld::IsCurActiveSceneLoaded()) {
        return distance;
    }
    runtime::Vec3 from = m_start, to = m_start - m_towardsOther * distance;
    const bool convert = !TrackMotion::MovesInDepth();
    if (convert) {
        RenderConfig::Pos2MapWorld(from);
        RenderConfig::Pos2MapWorld(to);
    }
    runtime::Vec3 reached = to;  // 2D maps, and 3D maps for a point outside them, find no line and no obstacle.
    if (PhysicsWorld::FindLinePath(from.x, from.z, to.x, to.z, reached) ||
        (std::abs(reached.x - to.x) <= 1e-5f && std::abs(reached.z - to.z) <= 1e-5f)) {
        return distance;
    }
    if (convert) {
        RenderConfig::Pos2TrueWorld(reached);
    }
    return std::sqrt(TrackMotion::SquaredDistanceXZ(reached, m_start));
}

bool AttackedShakeElementTrack::UpdateCustom(float fDTime) {
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr || Ready(m_other) == nullptr) {
        return false;
    }
    if (!m_claim) {
        return true;
    }
    if (!(m_frame < m_frames)) {
        return false;
    }
    const runtime::Vec3 step = m_towardsOther * (m_distance * 2 * kShakeFramesPerSecond / m_frames * fDTime);
    m_frame += 1;
    m_position += m_frame <= m_frames * 0.5f ? -step : step;
    Shift(*display, m_position);
    return true;
}

void AttackedShakeElementTrack::OnDestroy(bool toTargetState) {
    DisplayObjectQz* display = Ready(m_bound);
    if (m_claim.Release() && display != nullptr) {
        Shift(*display, m_start);
    }
    ElementTrack::OnDestroy(toTargetState);
}

}  // namespace LightQz
