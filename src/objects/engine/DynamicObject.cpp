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

Vec3 WithoutHeight(Vec3 point) {
    return {point.x, 0, point.z};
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

bool DynamicObject::Update(float fTime, float fDTime) {
    if (!ObjectWrapper::Update(fTime, fDTime)) {
        return false;
    }
    if (m_DynamicState != 0 && m_Object) {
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

void DynamicObject::_UpdateObjectInfo(Resource& resource) {
    ObjectWrapper::_UpdateObjectInfo(resource);
    ApplyPickVolume();
}

void DynamicObject::_ReSetResInfo(Resource& resource) {
    ObjectWrapper::_ReSetResInfo(resource);
    ApplyPickVolume();  // The previous user may have had another one, or none as a rider.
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
    if (m_parent && IsActive()) {
        m_Object->SetParent(m_parent.Get(), runtime::Keep::Local);
    }
}

void DynamicObject::_SetSleep() {
    // The next user must inherit neither the motion, nor the listeners, nor the parent.
    StopImp();
    m_DynamicState = 0;
    RemoveListener();
    if (runtime::Node* node = ReadyNode()) {
        if (HasParent()) {
            LDebug::Warning(name(), "对象在设置休眠的时候发现还挂在其他物体上", {}, 2);
        }
        node->SetActive(false);
        node->SetParent(nullptr, runtime::Keep::Local);
    }
    m_parent = nullptr;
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
    m_parent = parent;
    if (parent != nullptr && IsActive()) {
        m_Object->SetParent(parent, runtime::Keep::Local);
    }
}

bool DynamicObject::HasParent() const {
    return static_cast<bool>(m_parent);
}

Vec3 DynamicObject::GetPosInWorld() const {
    const runtime::Node* node = HasParent() ? GetObject() : nullptr;
    return node != nullptr ? node->Transform().Position() : GetPos();
}

void DynamicObject::SetParentEntityHandle(uint32_t handle) {
    m_sysTimes = 1;
    m_uParentEntityHandle = handle;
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
    m_MoveEnd = std::move(moveEnd);
    m_ScaleEnd = std::move(scaleEnd);
    m_RotateEnd = std::move(rotateEnd);
}

bool DynamicObject::MoveTo(float x, float y, float speed) {
    return StartMove(WithoutHeight(GetPos()), {x, 0, y}, speed);
}

bool DynamicObject::StartMove(Vec3 from, Vec3 to, float speed) {
    if ((m_DynamicState & STATE_MOVING) != 0) {
        if (GlobalConfig::UseDebug()) {
            LDebug::Error("object is moving，stop it ");
        }
        return false;
    }
    m_DynamicState |= STATE_MOVING;
    m_vSrcPos = from;
    m_vDestPos = to;
    m_fRunSpeed = std::max(kSlowestMove, speed);
    m_fRunTiming = 0;
    m_fRunTime = Length(to - from) / m_fRunSpeed;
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
        m_vMovePath.Add(point);
    }
    m_vMovePath.Insert(0, GetPos());
    m_fRotateTime = turnTime;
    m_fRotateTiming = 0;
    m_DynamicState = (m_DynamicState & ~STATE_MOVING) | STATE_MULPOINTMOVING;
    m_fRunSpeed = std::max(kSlowestWalk, speed);
}

void DynamicObject::SetMoveSpeed(float speed) {
    speed = std::max(kSlowestMove, speed);
    const float factor = m_fRunSpeed / speed;
    m_fRunTime *= factor;
    m_fRunTiming *= factor;
    m_fRunSpeed = speed;
}

void DynamicObject::RotateTo(float facing, float time) {
    float& current = m_ObjectInfo->m_vRotate.y;
    current = std::remainder(current, 360.0f);
    const float target = MathEx::GetMinRotateAngleNumber(current, facing);
    if (std::abs(target - current) < 1e-5f) {
        return;
    }
    m_fRotateTime = time;
    m_fRotateTiming = 0;
    m_fSrcDir = current;
    m_fDestDir = target;
    m_DynamicState |= STATE_ROTATING;
}

void DynamicObject::RotateToPos(Vec3 point, float time) {
    RotateTo(MathEx::CalYRotateDirectionByVector3DXZ(point, GetPos()) * MathConsts::RADIANS_TO_DEGREES, time);
}

void DynamicObject::RotateByDir(Vec3 direction, float time) {
    RotateTo(MathEx::CalYRotateByVectorXZ(direction) * MathConsts::RADIANS_TO_DEGREES, time);
}

void DynamicObject::SacleTo(float size, float time) {
    m_vSrcScale = m_vLogicSize;
    m_vDestScale = {size, size, size};
    m_fSacleTime = time;
    m_fSacleTiming = 0;
    m_DynamicState |= STATE_SCALING;
}

void DynamicObject::_MoveReset() {
    m_fRunTiming = 0;
    m_bMovePathing = m_bGoEnd = false;
    m_vMovePath.Clear();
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
    if ((m_DynamicState & STATE_ROTATING) != 0) {
        _Rotating(fDTime);
    }
    if ((m_DynamicState & STATE_SCALING) != 0) {
        _Scaling(fDTime);
    }
    if ((m_DynamicState & STATE_MOVING) != 0) {
        _Moving(fDTime);
    }
    if ((m_DynamicState & STATE_MULPOINTMOVING) != 0) {
        _Going(fDTime);
    }
}

void DynamicObject::_Rotating(float fDTime) {
    m_fRotateTiming += fDTime;
    const float t = MotionProgress(m_fRotateTiming, m_fRotateTime);
    SetRot(MathEx::LerpNumber(m_fSrcDir, m_fDestDir, t));
    if (t >= 1) {
        SetMoveTransformState(STATE_ROTATING);
        if (m_RotateEnd) {
            m_RotateEnd(GetRotate());
        }
    }
}

void DynamicObject::_Scaling(float fDTime) {
    m_fSacleTiming += fDTime;
    const float t = MotionProgress(m_fSacleTiming, m_fSacleTime);
    SetLogicSize(PointBetween(m_vSrcScale, m_vDestScale, t));
    if (t >= 1) {
        SetMoveTransformState(STATE_SCALING);
        if (m_ScaleEnd) {
            m_ScaleEnd();
        }
    }
}

void DynamicObject::_Moving(float fDTime) {
    m_fRunTiming += fDTime;
    const float t = MotionProgress(m_fRunTiming, m_fRunTime);
    SetPos(PointBetween(m_vSrcPos, m_vDestPos, t));
    if (t >= 1) {
        // The flag is cleared also if the listener throws, so that it is not called again in every frame.
        const runtime::ScopeExit end([this] {
            m_fRunTiming = 0;
            SetMoveTransformState(STATE_MOVING);
        });
        RaiseMoveEnd(m_vDestPos);
    }
}

void DynamicObject::_Going(float fDTime) {
    Vec3 position;
    __AutoGoing(fDTime, position);
    if (!std::exchange(m_bGoEnd, false)) {
        SetPos(position);
        return;
    }
    SetMoveTransformState(STATE_MULPOINTMOVING);
    RaiseMoveEnd(GetPos());
}

void DynamicObject::RaiseMoveEnd(Vec3 position) {
    if (m_MoveEnd) {
        m_MoveEnd(position, m_ObjectInfo->m_nUseID, m_ObjectInfo->m_userData);
    }
}

void DynamicObject::__AutoGoing(float fDTime, Vec3& position) {
    if (!m_bMovePathing) {
        if (m_vMovePath.Count < 2) {
            m_bGoEnd = true;
            return;
        }
        StartSegment(WithoutHeight(m_vMovePath[0]), WithoutHeight(m_vMovePath[1]));
    }
    position = AdvanceSegment(fDTime);
    position.y = PhysicsWorld::TryGetHeight(m_world, position.x, position.z);
}

void DynamicObject::StartSegment(Vec3 from, Vec3 to) {
    m_vSrcPos = from;
    m_vDestPos = to;
    m_fRunTime = Length(to - from) / m_fRunSpeed;
    m_vMovePath.RemoveAt(0);
    m_bMovePathing = true;
    if (m_fRunTime > 0) {  // A segment without length has no direction.
        RotateToPos(to, m_fRotateTime);
    }
}

Vec3 DynamicObject::AdvanceSegment(float fDTime) {
    m_fRunTiming += fDTime;
    const float t = MotionProgress(m_fRunTiming, m_fRunTime);
    if (t < 1) {
        return PointBetween(m_vSrcPos, m_vDestPos, t);
    }
    m_bMovePathing = false;
    m_fRunTiming -= m_fRunTime;  // The surplus counts for the next segment.
    return m_vDestPos;
}

}  // namespace LightQz
