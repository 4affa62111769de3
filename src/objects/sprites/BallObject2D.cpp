/*
 * Shows a ball-game body's heading on its body bone, and on the object's own node only if it needs
 * rotation. Setup registers the bone before the first turn, which looks it up.
 */
#include "objects/sprites/BallObject2D.h"

#include "runtime/scene/Transform.h"

namespace LightQz {

void BallObject2D::OnInited() {
    AddBone(eBoneName::eBody, GetObject());
    __InnerSetRot();
    AnimationObject2D::OnInited();
}

void BallObject2D::SetDirection(runtime::Vec3 destination) {
    if (!NeedRotation()) {
        ForEachFollower([destination](AnimationObject2D& follower) { follower.SetDirection(destination); });
    }
    AnimationObject2D::SetDirection(destination);
}

void BallObject2D::__InnerSetEuler() {
    if (m_Object) {
        // The root is reset first because `__InnerSetRot` copies its x and y angles to the body
        // bone.
        m_Object->Transform().SetLocalEuler({});
        __InnerSetRot();
    }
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
