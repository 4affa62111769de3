#pragma once

#include "objects/engine/AnimationObject.h"
#include "objects/registry/ObjectFactory.h"

namespace LightQz {

/// A character or prop with a skeleton and clip animation. It is the body of a 3D display.
class ModelObject : public AnimationObject {
public:
    ModelObject(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify);

    bool Update(double fTime, float fDTime) override;

protected:
    void RealRevive() override { RestoreMaterials(); }
    void __PlayAnim(int32_t nameid, float fFade, double offset) override;
    void __PlayAnimQueued(const AnimationList& names, float fFade) override;
    void _StartPlay() override;
    void _StopPlay() override;
};

class ModelObjectFactory : public ObjectFactory {
public:
    ModelObjectFactory();

protected:
    ObjectWrapper* CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) override;
};

}  // namespace LightQz
