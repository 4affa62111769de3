/*
 * Creates the 2D bodies and effects and sets how many of each kind are cached. All factories
 * refuse a null record or a zero handle by returning null. On success the record and the
 * notification move into the new object.
 */
#include "objects/sprites/ObjectFactories2D.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "objects/sprites/EffectObject2D.h"
#include "objects/sprites/MinDynamicObject2D.h"
#include "objects/sprites/SkeletonObject2D.h"
#include "objects/sprites/SpriteObject2D.h"
#include "runtime/core/Types.h"

namespace LightQz {
namespace {

constexpr int32_t kCachedObjects2D = 32;

}  // namespace

template <class Body>
BodyFactory2D<Body>::BodyFactory2D(eObjectType type, std::string typeName) : ObjectFactory(type, std::move(typeName)) {
    // A limit of 0 applies if model caching is off.
    SetcacheMax(GlobalConfig::s_CacheModel ? kCachedObjects2D : 0);
}

template <class Body>
ObjectWrapper* BodyFactory2D<Body>::CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) {
    return info != nullptr && handle != 0 ? runtime::Make<Body>(handle, std::move(info), std::move(notify)) : nullptr;
}

// The template's members are defined in this source file, so a further body type needs its own
// instantiation here to link.
template class BodyFactory2D<SpriteObject2D>;
template class BodyFactory2D<BallObject2D>;
template class BodyFactory2D<SkeletonObject2D>;
template class BodyFactory2D<MinDynamicObject2D>;

EffectObject2DFactory::EffectObject2DFactory() : EffectObjectFactory(eObjectType::eEffectObject2D, "eff2d") {
    SetcacheMax(GlobalConfig::s_CacheEffect ? kCachedObjects2D : 0);
}

ObjectWrapper* EffectObject2DFactory::CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) {
    if (info == nullptr || handle == 0) {
        return nullptr;
    }
    auto* effect = runtime::Make<EffectObject2D>(handle, std::move(info), std::move(notify));
    // The record has been moved into the effect, so the name must be read from there and not from
    // `info`.
    effect->SetName(effect->GetObjectBaseInfo()->m_strName);
    return effect;
}

}  // namespace LightQz
