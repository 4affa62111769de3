#include "objects/sprites/BallObject2D.h"

#include "runtime/scene/Transform.h"

namespace LightQz {

void BallObject2D::OnInited() {
    AddBone(eBoneName::eBody, GetObject());
    AnimationObject2D::OnInited();
}

void BallObject2D::RealRevive() {
    AnimationObject2D::RealRevive();
    if (runtime::Node* body = GetBone(eBoneName::eBody)) {
        body->Transform().SetLocalEuler({});  // It still shows the heading of the previous user.
    }
}

void BallObject2D::SetDirection(runtime::Vec3 destination) {
    if (!NeedRotation()) {
        ForEachFollower([destination](AnimationObject2D& follower) { follower.SetDirection(destination); });
    }
    AnimationObject2D::SetDirection(destination);
}

void BallObject2D::__InnerSetRot() {
    if (NeedRotation()) {
        TurnNode(GetRotate());
    }
    if (runtime::Node* body = m_Object ? GetBone(eBoneName::eBody) : nullptr) {
        const runtime::Vec3 root = m_Object->Transform().LocalEuler();
        body->Transform().SetLocalEuler({root.x, root.y, GetRotate()});
    }
}

}  // namespace LightQz
