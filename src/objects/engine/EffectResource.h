#pragma once

#include "kernel/config/GlobalConfig.h"
#include "resources/core/ResourceManager.h"
#include "resources/loaders/templates/IEngineSceneNodeResource.h"

namespace LightQz {

/// The template of a special effect. Skills, maps and UI screens create their effects from it.
class EffectResource final : public IEngineSceneNodeResource {
public:
    using IEngineSceneNodeResource::IEngineSceneNodeResource;
};

class EffectResourceManager : public ResourceManagerOf<EffectResource> {
public:
    EffectResourceManager()
        : ResourceManagerOf(eResType::eEffect, "effect", AutoUnload::Yes,
                            GlobalConfig::s_CacheEffect ? kDefaultCacheTime : 0) {}
};

}  // namespace LightQz
