/*
 * Links 2D objects into groups of one leader and its followers, and passes turns along these
 * links. Each link is held at both ends, so joining, leaving and disbanding have to update the
 * follower's leader and the leader's list together. Parking and destruction leave the group before
 * the base class does its part.
 */
#include "objects/sprites/AnimationObject2D.h"

#include "resources/core/AnimationCsv.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

void AnimationObject2D::Init() {
    m_ObjectInfo->m_bUseAnimTree = false;
    SetUseAnimationEventTree(false, 0);
}

void AnimationObject2D::Destroy() {
    LeaveGroup();
    PlanarObject::Destroy();
}

void AnimationObject2D::_SetSleep() {
    LeaveGroup();
    PlanarObject::_SetSleep();
}

void AnimationObject2D::LeaveGroup() {
    RemoveAllFollower();
    SetManager(nullptr);
    // This also clears the rotation flag, so an object that is used again must have it set anew.
    m_group = {};
}

void AnimationObject2D::SetManager(AnimationObject2D* leader) {
    if (m_group.leader == leader) {
        return;
    }
    if (m_group.leader) {
        std::erase(m_group.leader->m_group.followers, this);
    }
    m_group.leader = leader;
    if (leader != nullptr) {
        leader->m_group.followers.emplace_back(this);
        PlayAnimationFade(leader->GetCurrentAnimId(), 0, false, 0);
        RotateTo(leader->GetRotate(), 0);
    }
}

void AnimationObject2D::RemoveFollower(AnimationObject2D& other) {
    if (other.GetManager() == this) {
        other.SetManager(nullptr);
    }
}

void AnimationObject2D::RemoveAllFollower() {
    // The leader is cleared directly because `SetManager` would erase from the list during the
    // walk. With followers A and B, erasing A would move B to index 0 while the loop went on to
    // index 1.
    ForEachFollower([](AnimationObject2D& follower) { follower.m_group.leader = nullptr; });
    m_group.followers.clear();
}

void AnimationObject2D::RotateTo(float facing, float time) {
    if (NeedRotation()) {
        PlanarObject::RotateTo(facing, time);
    } else {
        ForEachFollower([=](AnimationObject2D& follower) { follower.RotateTo(facing, time); });
    }
}

void AnimationObject2D::SetUseAnimationEventTree(bool /*use*/, int32_t /*treeId*/) {
    m_play.defaultIndex = AnimationCsv::GetStandAnimIndex();
    m_play.defaultName = AnimationCsv::GetAnimNameByIndex(m_play.defaultIndex);
}

void AnimationObject2D::__InnerSetRot() {
    TurnNode(GetRotate());
}

void AnimationObject2D::__InnerSetEuler() {
    if (runtime::Node* node = GetObject()) {
        node->Transform().SetLocalEuler({0, 0, GetRotate()});
    }
}

}  // namespace LightQz
