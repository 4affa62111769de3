#include "objects/engine/DynamicObject.h"

#include <algorithm>
#include <numbers>

#include "components/collision/ECCollider.h"
#include "components/collision/world/PhysicsWorld.h"
#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/MathConsts.h"
#include "kernel/math/MathEx.h"
#include "objects/engine/SceneNodeHelper.h"
#include "runtime/core/Scope.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

using runtime::Vec3;

namespace {

constexpr float kSlowestMove = 0.1f, kSlowestWalk = 0.01f;

/// A motion without a duration is complete at once.
float MotionProgress(float elapsed, float duration) {
    return duration > 0 ? elapsed / duration : 1;
}

Vec3 PointBetween(Vec3 from, Vec3 to, float t) {
    Vec3 point;
    MathEx::LerpVector3DOut(from, to, t, point);
    return point;
}

}  // namespace

void DynamicObject::Destroy() {
    StopImp();
    ObjectWrapper::Destroy();
}

bool DynamicObject::Update(double fTime, float fDTime) {
    if (!ObjectWrapper::Update(fTime, fDTime)) {
        return false;
    }
    if (m_motion.state != 0 && m_Object) {
        _UpdateDynamicState(fDTime);
    }
    return true;
}

// The node ------------------------------------------------------------------------------------------------------------

void DynamicObject::_SyncBone() {
    if (!m_bHasBones) {
        return;
    }
    SceneNodeHelper::GetBones(m_arrBone, *m_Object);
    for (std::size_t slot = 0; slot < kBoneSlots; ++slot) {
        m_arrBoneOpt[slot] = m_arrBone[slot] ? m_arrBone[slot]->Get<SceneNodeOption>() : nullptr;
    }
}

void DynamicObject::_UpdateObjectInfo() {
    ObjectWrapper::_UpdateObjectInfo();
    ApplyPickVolume();
}

void DynamicObject::ApplyPickVolume() {
    if (m_ObjectInfo->m_bNeedCollider && m_voz) {
        m_voz->SetPhysicalBoundMinMax(m_ObjectInfo->m_physicBoundMin, m_ObjectInfo->m_physicBoundMax);
    }
}

void DynamicObject::__InnerSetPos() {
    runtime::Node* node = GetObject();
    if (node != nullptr && (IsInited() || m_nObjectState == eObjectState::eRevived)) {
        node->Transform().SetLocalPosition(GetPos() + Vec3{0, m_fHeightOffset, 0});
    }
}

void DynamicObject::_SetActive() {
    if (!m_Object) {
        return;
    }
    m_Object->SetActive(IsActive());
    if (HasParent() && IsActive()) {
        m_Object->SetParent(m_motion.parent.Get(), runtime::Keep::Local);
    }
}

void DynamicObject::_SetSleep() {
    if (runtime::Node* node = ReadyNode()) {
        if (HasParent()) {
            LDebug::Warning(name(), "对象在设置休眠的时候发现还挂在其他物体上", {}, 2);
        }
        node->SetActive(false);
        node->SetParent(nullptr, runtime::Keep::Local);
    }
    m_motion = {};
}

void DynamicObject::SetParent(runtime::Node* parent) {
    if (!m_Object) {
        return;
    }
    if (m_Object == parent) {
        LDebug::Error(parent->Name() + "不能把自己挂到自己上面--资源名字" + m_ObjectInfo->m_strResName);
        return;
    }
    if (HasParent()) {
        m_Object->SetParent(nullptr, runtime::Keep::Local);
    }
    m_motion.parent = parent;
    if (parent != nullptr && IsActive()) {
        m_Object->SetParent(parent, runtime::Keep::Local);
    }
}

bool DynamicObject::HasParent() const {
    return static_cast<bool>(m_motion.parent);
}

Vec3 DynamicObject::GetPosInWorld() const {
    const runtime::Node* node = HasParent() ? GetObject() : nullptr;
    return node != nullptr ? node->Transform().Position() : GetPos();
}

void DynamicObject::SetParentEntityHandle(uint32_t handle) {
    m_motion.followedStarts = 1;
    m_motion.parentEntity = handle;
}

bool DynamicObject::Ray(const runtime::Ray& ray) {
    if (!IsInited() || !GetPick() || !m_voz || m_voz->_op == nullptr) {
        return false;
    }
    ECCollider* collider = m_voz->_op->_collider.get();
    return collider != nullptr && collider->IsRayCast(ray.origin, ray.direction);
}

// Starting and stopping motion ----------------------------------------------------------------------------------------

void DynamicObject::SetListener(OnMoveEnd moveEnd, OnScaleEnd scaleEnd, OnRotateEnd rotateEnd) {
    m_motion.moveEnd = std::move(moveEnd);
    m_motion.scaleEnd = std::move(scaleEnd);
    m_motion.rotateEnd = std::move(rotateEnd);
}

bool DynamicObject::MoveTo(float x, float y, float speed) {
    return StartMove(WithoutHeight(GetPos()), {x, 0, y}, speed);
}

bool DynamicObject::StartMove(Vec3 from, Vec3 to, float speed) {
    if ((m_motion.state & STATE_MOVING) != 0) {
        if (GlobalConfig::UseDebug()) {
            LDebug::Error("object is moving，stop it ");
        }
        return false;
    }
    m_motion.state |= STATE_MOVING;
    m_motion.from = m_motion.reached = from;
    m_motion.to = to;
    m_motion.speed = std::max(kSlowestMove, speed);
    m_motion.elapsed = 0;
    m_motion.duration = Length(to - from) / m_motion.speed;
    return true;
}

void DynamicObject::Go(const BetterList<Vec3>& path, float speed, float turnTime) {
    Go(std::span<const Vec3>(path.Count > 0 ? &path[0] : nullptr, static_cast<std::size_t>(path.Count)), speed,
       turnTime);
}

void DynamicObject::Go(std::span<const Vec3> path, float speed, float turnTime) {
    if (path.empty()) {
        if (GlobalConfig::UseDevelop()) {
            LDebug::Warning("path count is empty! ", {}, {}, 2);
        }
        return;
    }
    _MoveReset();
    // The current position is inserted last, because `path` may be the object's own list.
    for (const Vec3 point : path) {
        m_motion.path.Add(point);
    }
    m_motion.path.Insert(0, GetPos());
    m_motion.reached = WithoutHeight(GetPos());
    m_motion.turnDuration = turnTime;
    m_motion.turnElapsed = 0;
    m_motion.state = (m_motion.state & ~STATE_MOVING) | STATE_MULPOINTMOVING;
    m_motion.speed = std::max(kSlowestWalk, speed);
}

void DynamicObject::SetMoveSpeed(float speed) {
    speed = std::max(kSlowestMove, speed);
    const float factor = m_motion.speed / speed;
    m_motion.duration *= factor;
    m_motion.elapsed *= factor;
    m_motion.speed = speed;
}

void DynamicObject::RotateTo(float facing, float time) {
    float& current = m_ObjectInfo->m_vRotate.y;
    current = std::remainder(current, 360.0f);
    const float target = MathEx::GetMinRotateAngleNumber(current, facing);
    if (std::abs(target - current) < 1e-5f) {
        return;
    }
    m_motion.turnDuration = time;
    m_motion.turnElapsed = 0;
    m_motion.turnFrom = current;
    m_motion.turnTo = target;
    m_motion.state |= STATE_ROTATING;
}

void DynamicObject::RotateToPos(Vec3 point, float time) {
    if (WithoutHeight(point) != WithoutHeight(GetPos())) {
        RotateByDir(point - GetPos(), time);
    }
}

void DynamicObject::RotateByDir(Vec3 direction, float time) {
    RotateTo(MathEx::CalYRotateByVectorXZ(direction) * MathConsts::RADIANS_TO_DEGREES, time);
}

void DynamicObject::SacleTo(float size, float time) {
    m_motion.scaleFrom = GetLogicSize();
    m_motion.scaleTo = {size, size, size};
    m_motion.scaleDuration = time;
    m_motion.scaleElapsed = 0;
    m_motion.state |= STATE_SCALING;
}

void DynamicObject::_MoveReset() {
    m_motion.elapsed = 0;
    m_motion.inSegment = false;
    m_motion.path.Clear();
}

void DynamicObject::StopMove() {
    _MoveReset();
    SetMoveTransformState(STATE_MOVING);
}

void DynamicObject::StopImp() {
    _MoveReset();
    SetMoveTransformState(STATE_SCALING | STATE_ROTATING);
}

float DynamicObject::calcAngle(float x, float y, float targetX, float targetY) {
    const float length = std::hypot(targetX - x, targetY - y);
    if (length <= 1e-6f) {
        return std::numbers::pi_v<float> / 2;
    }
    const float angle = std::acos(std::clamp((y - targetY) / length, -1.0f, 1.0f));
    return targetX > x ? -angle : angle;
}

// The motion step -----------------------------------------------------------------------------------------------------

void DynamicObject::_UpdateDynamicState(float fDTime) {
    // The flags are read again for each step, because a listener may change them.
    if ((m_motion.state & STATE_ROTATING) != 0) {
        _Rotating(fDTime);
    }
    if ((m_motion.state & STATE_SCALING) != 0) {
        _Scaling(fDTime);
    }
    if ((m_motion.state & STATE_MOVING) != 0) {
        _Moving(fDTime);
    }
    if ((m_motion.state & STATE_MULPOINTMOVING) != 0) {
        _Going(fDTime);
    }
}

void DynamicObject::_Rotating(float fDTime) {
    m_motion.turnElapsed += fDTime;
    const float t = MotionProgress(m_motion.turnElapsed, m_motion.turnDuration);
    SetRot(MathEx::LerpNumber(m_motion.turnFrom, m_motion.turnTo, t));
    if (t >= 1) {
        SetMoveTransformState(STATE_ROTATING);
        if (m_motion.rotateEnd) {
            m_motion.rotateEnd(GetRotate());
        }
    }
}

void DynamicObject::_Scaling(float fDTime) {
    m_motion.scaleElapsed += fDTime;
    const float t = MotionProgress(m_motion.scaleElapsed, m_motion.scaleDuration);
    SetLogicSize(PointBetween(m_motion.scaleFrom, m_motion.scaleTo, t));
    if (t >= 1) {
        SetMoveTransformState(STATE_SCALING);
        if (m_motion.scaleEnd) {
            m_motion.scaleEnd();
        }
    }
}

void DynamicObject::_Moving(float fDTime) {
    GoOnAfterDisplacement();
    const bool ended = Advance(fDTime);
    SetPos(m_motion.reached);
    if (ended) {
        // The flag is cleared also if the listener throws, so that it is not called again in every frame.
        const runtime::ScopeExit end([this] {
            m_motion.elapsed = 0;
            SetMoveTransformState(STATE_MOVING);
        });
        RaiseMoveEnd(m_motion.to);
    }
}

void DynamicObject::_Going(float fDTime) {
    GoOnAfterDisplacement();
    if (!m_motion.inSegment) {
        if (m_motion.path.Count < 2) {
            SetMoveTransformState(STATE_MULPOINTMOVING);
            RaiseMoveEnd(GetPosInWorld());
            return;
        }
        StartSegment();
    }
    if (Advance(fDTime)) {
        m_motion.inSegment = false;
        m_motion.elapsed -= m_motion.duration;  // The surplus counts for the next segment.
    }
    SetPos(OnGround(m_motion.reached));
}

void DynamicObject::RaiseMoveEnd(Vec3 position) {
    if (m_motion.moveEnd) {
        m_motion.moveEnd(position, m_ObjectInfo->m_nUseID, m_ObjectInfo->m_userData);
    }
}

void DynamicObject::StartSegment() {
    Motion& motion = m_motion;
    motion.from = WithoutHeight(motion.path[0]);
    motion.to = WithoutHeight(motion.path[1]);
    motion.duration = Length(motion.to - motion.from) / motion.speed;
    motion.path.RemoveAt(0);
    motion.inSegment = true;
    if (motion.duration > 0) {  // A segment without length has no direction.
        RotateToPos(motion.to, motion.turnDuration);
    }
}

/// If the object was put elsewhere since the last step, the present move goes on from there at its speed.
void DynamicObject::GoOnAfterDisplacement() {
    Motion& motion = m_motion;
    const Vec3 position = WithoutHeight(GetPos());
    if (position == motion.reached) {
        return;
    }
    motion.reached = position;
    const bool walks = (motion.state & STATE_MULPOINTMOVING) != 0;
    if (walks && !motion.inSegment) {
        if (motion.path.Count > 0) {
            motion.path[0] = position;
        }
        return;
    }
    const float length = Length(motion.to - motion.from);
    const float speed = length > 0 && motion.duration > 0 ? length / motion.duration : motion.speed;
    motion.from = position;
    motion.duration = Length(motion.to - position) / speed;
    motion.elapsed = 0;
    if (walks && motion.duration > 0) {
        RotateToPos(motion.to, motion.turnDuration);
    }
}

/// Advances the straight move or the current segment, and returns whether it has ended.
bool DynamicObject::Advance(float fDTime) {
    m_motion.elapsed += fDTime;
    const float t = MotionProgress(m_motion.elapsed, m_motion.duration);
    m_motion.reached = t < 1 ? PointBetween(m_motion.from, m_motion.to, t) : m_motion.to;
    return t >= 1;
}

Vec3 DynamicObject::OnGround(Vec3 point) const {
    point.y = PhysicsWorld::TryGetHeight(m_world, point.x, point.z);
    return point;
}

}  // namespace LightQz
