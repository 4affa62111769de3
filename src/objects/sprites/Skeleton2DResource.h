#pragma once

#include "kernel/config/GlobalConfig.h"
#include "resources/core/ResourceManager.h"
#include "resources/loaders/templates/IEngineSceneNodeResource.h"

namespace LightQz {

/// The template of a model with a 2D skeleton on its root.
class Skeleton2DResource final : public IEngineSceneNodeResource {
public:
    using IEngineSceneNodeResource::IEngineSceneNodeResource;
};

class Skeleton2DResourceManager : public ResourceManagerOf<Skeleton2DResource> {
public:
    Skeleton2DResourceManager()
        : ResourceManagerOf(eResType::eSkeletonModel2D, "smodel2d", AutoUnload::Yes,
                            GlobalConfig::s_CacheModel ? kDefaultCacheTime : 0) {}
};

}  // namespace LightQz
