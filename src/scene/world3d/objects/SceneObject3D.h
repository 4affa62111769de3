#pragma once

#include "objects/engine/StaticObject.h"

namespace LightQz {

/// A model that is placed on a 3D map. Its node is active while the object is active and shown.
class SceneObject3D : public StaticObject {
public:
    using StaticObject::StaticObject;

    void UpdateCollider() override {}

protected:
    void _GetSceneNodeByRes(Resource& resource) override;
    void _UpdateObjectInfo() override;
    void __InnerSetPos() override;
    void _Show() override { _SetActive(); }
    void _SetActive() override;
    void _SetSleep() override;
};

}  // namespace LightQz
