#pragma once

#include "kernel/config/GlobalConfig.h"
#include "resources/core/ResourceManager.h"
#include "resources/loaders/templates/IEngineSceneNodeResource.h"

namespace LightQz {

/// The template of a character, a suit or a piece of scenery.
class ModelResource final : public IEngineSceneNodeResource {
public:
    using IEngineSceneNodeResource::IEngineSceneNodeResource;
};

class ModelResourceManager : public ResourceManagerOf<ModelResource> {
public:
    ModelResourceManager()
        : ResourceManagerOf(eResType::eModel, "model", AutoUnload::Yes,
                            GlobalConfig::s_CacheModel ? kDefaultCacheTime : 0) {}
};

}  // namespace LightQz
