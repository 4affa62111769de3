#pragma once

#include <memory>

namespace LightQz {

class SceneSingleton;

/// Chooses the scene service for the game type. The engine facade calls it at start-up.
struct SceneSingletonLoader {
    static std::unique_ptr<SceneSingleton> CreateSceneSingleton();
};

}  // namespace LightQz
