/*
 * Creates the scene service as a `SceneSingleton3D` and passes its ownership to the caller.
 */
#include "scene/core/SceneSingletonLoader.h"

#include "scene/world3d/SceneSingleton3D.h"

namespace LightQz {

std::unique_ptr<SceneSingleton> SceneSingletonLoader::CreateSceneSingleton() {
    return std::make_unique<SceneSingleton3D>();
}

}  // namespace LightQz
