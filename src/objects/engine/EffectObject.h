#pragma once

#include "objects/engine/DynamicObject.h"
#include "objects/registry/ObjectFactory.h"

namespace LightQz {

/// A special effect made of particles, animators or clips.
class EffectObject : public DynamicObject {
public:
    using DynamicObject::DynamicObject;

    /// Waking restarts the effect's animations.
    void SetDeepSleep(bool sleep) override;

    /// Sets the speed of all animations, particle systems and combined effects that the option component has cached.
    static void UpdateAnimatorSpeed(SceneNodeOption& option, float speed);

protected:
    void RealRevive() override { RestoreMaterials(); }
    void ApplyUpdateScale() override;
};

/// Creates effects, and limits how many of each render-visibility group are shown and updated.
class EffectObjectFactory : public ObjectFactory {
public:
    EffectObjectFactory();

    void UpdateObjects(double fTime, float fDTime) override;
    /// Counts a ready object into its group and switches its renderers. Returns whether it may be shown.
    static bool CheckROV(ObjectWrapper& object);

protected:
    EffectObjectFactory(eObjectType type, std::string typeName) : ObjectFactory(type, std::move(typeName)) {}

    ObjectWrapper* CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) override;
};

}  // namespace LightQz
