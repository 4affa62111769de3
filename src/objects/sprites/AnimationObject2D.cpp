#include "objects/sprites/AnimationObject2D.h"

#include "resources/core/AnimationCsv.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

void AnimationObject2D::Init() {
    m_ObjectInfo->m_bUseAnimTree = false;
    PlanarObject::Init();
}

void AnimationObject2D::Destroy() {
    RemoveAllFollower();
    SetManager(nullptr);
    PlanarObject::Destroy();
}

void AnimationObject2D::_SetSleep() {
    RemoveAllFollower();
    SetManager(nullptr);
    SetSortingOrders(nullptr);
    m_bNeedRotation = false;
    PlanarObject::_SetSleep();
}

void AnimationObject2D::SetManager(AnimationObject2D* leader) {
    if (m_managerObj == leader) {
        return;
    }
    if (m_managerObj) {
        std::erase(m_managerObj->m_vFollower, this);
    }
    m_managerObj = leader;
    if (leader != nullptr) {
        leader->m_vFollower.emplace_back(this);
        PlayAnimationFade(leader->m_play.playing, 0, false, 0);
        RotateTo(leader->GetRotate(), 0);
    }
}

void AnimationObject2D::RemoveFollower(AnimationObject2D& other) {
    if (other.m_managerObj == this) {
        other.SetManager(nullptr);
    }
}

void AnimationObject2D::RemoveAllFollower() {
    ForEachFollower([](AnimationObject2D& follower) { follower.m_managerObj = nullptr; });
    m_vFollower.clear();
}

void AnimationObject2D::RotateTo(float facing, float time) {
    if (NeedRotation()) {
        PlanarObject::RotateTo(facing, time);
    } else {
        ForEachFollower([=](AnimationObject2D& follower) { follower.RotateTo(facing, time); });
    }
}

void AnimationObject2D::SetUseAnimationEventTree(bool /*use*/, int32_t /*treeId*/) {
    SetDefaultAnimName(AnimationCsv::GetStandAnimIndex());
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
