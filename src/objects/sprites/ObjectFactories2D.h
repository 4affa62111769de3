#pragma once

#include "objects/engine/EffectObject.h"
#include "objects/registry/ObjectFactory.h"

namespace LightQz {

class BallObject2D;
class MinDynamicObject2D;
class SkeletonObject2D;
class SpriteObject2D;

/// Creates one of the four kinds of 2D body, and caches 32 of them unless model caching is off.
template <class Body>
class BodyFactory2D final : public ObjectFactory {
public:
    BodyFactory2D(eObjectType type, std::string typeName);

private:
    ObjectWrapper* CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) override;
};

using SpriteObject2DFactory = BodyFactory2D<SpriteObject2D>;
using BallObject2DFactory = BodyFactory2D<BallObject2D>;
using SkeletonObject2DFactory = BodyFactory2D<SkeletonObject2D>;
using MinDynamicObject2DFactory = BodyFactory2D<MinDynamicObject2D>;

/// Creates 2D effects, within the same visibility quota as 3D ones.
class EffectObject2DFactory final : public EffectObjectFactory {
public:
    EffectObject2DFactory();

private:
    ObjectWrapper* CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) override;
};

}  // namespace LightQz
