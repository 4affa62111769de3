/*
 * Creates the 3D or the 2D scene service, as GlobalConfig::Is3DGame decides, and gives the caller
 * ownership of it.
 */
#include "bridge/SceneSingletonLoader.h"

#include "kernel/config/GlobalConfig.h"
#include "scene/world2d/SceneSingleton2D.h"
#include "scene/world3d/SceneSingleton3D.h"

namespace LightQz {

std::unique_ptr<SceneSingleton> SceneSingletonLoader::CreateSceneSingleton() {
    if (GlobalConfig::Is3DGame()) {
        return std::make_unique<SceneSingleton3D>();
    }
    return std::make_unique<SceneSingleton2D>();
}

}  // namespace LightQz
