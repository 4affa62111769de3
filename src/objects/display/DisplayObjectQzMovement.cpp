/*
 * Places, turns, moves and measures a display by way of m_object. Before the object exists,
 * setters mostly do nothing and getters return zero, null or leave their output alone. Sink and
 * SetPos work as a pair: the first remembers the height above the ground, the second restores it
 * at the new spot, and SetPosXYZ discards it. Paths are started through the path feature, and
 * bounds are the proportions in m_display multiplied by the logic size.
 */
#include "objects/display/DisplayObjectQz.h"

#include <utility>

#include "components/collision/world/PhysicsWorld.h"
#include "objects/display/features/FindPathFeature.h"
#include "objects/display/features/PhysicsFeature.h"
#include "objects/tables/DISPLAYCONFIG.h"
#include "render/camera/CameraFrustum.h"

namespace LightQz {

float DisplayObjectQz::GroundHeight() const {
    // The caller has to make sure that m_object exists. The ground is sampled under the current x
    // and z, so a horizontal move has to be finished before this is called.
    const runtime::Vec3 position = m_object->GetPos();
    return PhysicsWorld::TryGetHeight(m_object->GetWorldType(), position.x, position.z);
}

void DisplayObjectQz::SetPos(float x, float y) {
    if (!m_object) {
        return;
    }
    // The second argument is the z coordinate of the world, not its height.
    m_object->SetPosXZ(x, y);
    // The remembered height is used up here, even if a parent prevents its use. A display that
    // stood at 5 over ground at 3 has remembered 2, and on ground at 4.5 it is put at 6.5. This
    // needs the new x and z, hence the order.
    const std::optional<float> height = std::exchange(m_heightBeforeSinking, std::nullopt);
    if (height && !m_object->HasParent()) {
        m_object->UpdateHeight(GroundHeight() + *height);
    }
}

void DisplayObjectQz::SetPosXYZ(float x, float y, float z) {
    // A full position states its own height, so the next SetPos must not bring back the one from
    // before the sinking.
    m_heightBeforeSinking.reset();
    Place({x, y, z});
}

void DisplayObjectQz::Place(runtime::Vec3 position) {
    if (PhysicsFeature* physics = GetPhysicsFeature()) {
        physics->SetPosDirty(false);
    }
    if (m_object) {
        m_object->SetPos(position);
    }
}

void DisplayObjectQz::PutAt(runtime::Vec3 position) {
    // A display that hangs on a parent keeps its place there, and the position is ignored.
    if (!HasParent()) {
        Place(position);
    }
}

void DisplayObjectQz::Sink(runtime::Vec3 position) {
    // Only the first of several calls records the height. If a display 2 above the ground is sunk
    // twice, a second reading would replace the 2 with its sunken height. For the same reason this
    // comes before PutAt.
    if (m_object && !HasParent() && !m_heightBeforeSinking) {
        m_heightBeforeSinking = m_object->GetPos().y - GroundHeight();
    }
    PutAt(position);
}

void DisplayObjectQz::GetPosValue(runtime::Vec3& position) const {
    if (m_object) {
        m_object->GetPosValue(position);
    }
}

runtime::Vec3 DisplayObjectQz::GetPosInWorld() const {
    return m_object ? m_object->GetPosInWorld() : runtime::Vec3{};
}

void DisplayObjectQz::SetHeightOffset(float offset) {
    if (m_object) {
        m_object->SetHeightOffset(offset);
    }
}

void DisplayObjectQz::SetDirection(float angle) {
    if (m_object) {
        m_object->SetRot(angle);
    }
}

float DisplayObjectQz::GetDirection() const {
    return m_object ? m_object->GetYDirection() : 0;
}

float DisplayObjectQz::GetRotation() const {
    return m_object ? m_object->GetRotate() : 0;
}

runtime::Vec3 DisplayObjectQz::GetVecRotation() const {
    return m_object ? m_object->GetVecRotate() : runtime::Vec3{};
}

runtime::Vec3 DisplayObjectQz::GetDirectionXYZ() const {
    return m_object ? m_object->GetDirectionXYZ() : runtime::Vec3{};
}

void DisplayObjectQz::SetEuler(float x, float y, float z) {
    if (m_object) {
        m_object->SetEuler({x, y, z});
    }
}

void DisplayObjectQz::MoveTo(runtime::Vec3 position, float speed) {
    if (m_object) {
        // The height of the target is dropped; only x and z are passed on.
        m_object->MoveTo(position.x, position.z, speed);
    }
}

void DisplayObjectQz::RotateTo(runtime::Vec3 position, float time) {
    if (m_object) {
        m_object->RotateToPos(position, time);
    }
}

void DisplayObjectQz::RotateByDir(runtime::Vec3 direction, float time) {
    if (m_object) {
        m_object->RotateByDir(direction, time);
    }
}

void DisplayObjectQz::RotateByAngle(float angle, float time) {
    if (m_object) {
        m_object->RotateTo(angle, time);
    }
}

void DisplayObjectQz::StopMove() {
    if (m_object) {
        m_object->StopMove();
    }
}

void DisplayObjectQz::StopRotate() {
    if (m_object) {
        m_object->SetMoveTransformState(DynamicObject::STATE_ROTATING);
    }
}

void DisplayObjectQz::SetMoveSpeed(float speed) {
    if (m_object) {
        m_object->SetMoveSpeed(speed);
    }
}

const DisplayObjectQz::Path* DisplayObjectQz::Go(runtime::Vec3 target, float speed, float turnTime) {
    auto* paths = FeatureAt<FindPathFeature>(eFeatureType::eFT_FindPath);
    // The pointer leads to a path that the feature hands out by reference, so the caller does not
    // own it. Null means that the display has no path feature.
    return paths != nullptr ? &paths->Go(target, speed, turnTime) : nullptr;
}

const DisplayObjectQz::Path* DisplayObjectQz::GotoPath(std::span<const runtime::Vec3> points, float speed,
                                                       float turnTime) {
    auto* paths = FeatureAt<FindPathFeature>(eFeatureType::eFT_FindPath);
    return paths != nullptr ? &paths->GotoPath(points, speed, turnTime) : nullptr;
}

const DisplayObjectQz::Path* DisplayObjectQz::GetMovePath() const {
    return m_object ? &m_object->GetMovePath() : nullptr;
}

bool DisplayObjectQz::IsInPathing() const {
    // The state is a set of bits, so other states may be active at the same time. A path without
    // points does not count as pathing.
    return m_object && (m_object->DynamicState() & DynamicObject::STATE_MULPOINTMOVING) != 0 &&
           m_object->GetMovePath().Count > 0;
}

void DisplayObjectQz::SetSizeXYZ(float x, float y, float z) {
    if (m_object) {
        m_object->SetLogicSize({x, y, z});
    }
}

float DisplayObjectQz::GetSize() const {
    // Only x stands for the size. After SetSizeXYZ(2, 3, 4) the result is 2, and the radii and
    // centres below are scaled by it alone.
    return m_object ? m_object->GetLogicSize().x : 0;
}

float DisplayObjectQz::GetColliderRadius() const {
    // A logic size of 2 and a configured radius of 0.5 give 1.
    return m_object ? GetSize() * m_display->_fPhysicBoundRadius : 0;
}

void DisplayObjectQz::GetColliderPos(runtime::Vec3& position) const {
    if (m_object) {
        // The centre is scaled but not turned with the display. At (10, 0, 4) with size 2, a
        // centre of (0, 1, 0) gives (10, 2, 4). Without an object the caller's value stays.
        position = m_object->GetPos() + GetSize() * m_display->_vPhysicBoundCenter;
    }
}

float DisplayObjectQz::GetBoundRadius() const {
    return m_object ? GetSize() * m_display->_fBoundRadius : 0;
}

void DisplayObjectQz::GetBoundPos(runtime::Vec3& position) const {
    if (m_object) {
        position = m_object->GetPos() + GetSize() * m_display->_vBoundCenter;
    }
}

eIntersection DisplayObjectQz::IsInFrustum() const {
    return eIntersection::None;
}

float DisplayObjectQz::GetHeadNameHeight() const {
    return m_display != nullptr ? m_display->_fNameHeight : 0;
}

void DisplayObjectQz::SetColliderSize(runtime::Vec3 center, runtime::Vec3 size) {
    if (m_object) {
        m_object->SetColliderSize(center, size);
    }
    // Checked apart from the object, so the size reaches m_display even before there is an object.
    if (m_display != nullptr) {
        m_display->SetColliderSize(center, size);
    }
}

void DisplayObjectQz::SetVisibleBoundSize(runtime::Vec3 center, runtime::Vec3 size) {
    if (m_display != nullptr) {
        m_display->SetVisibleSize(center, size);
    }
}

}  // namespace LightQz
