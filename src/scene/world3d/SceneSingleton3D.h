#pragma once

#include "scene/core/SceneSingleton.h"

namespace runtime {
class Texture2D;
}

namespace LightQz {

/// The manager of the 3D maps.
class MapManager3D final : public MapManager {
public:
    // These use the active map. Without one, they return null and do nothing.
    runtime::Texture2D* GetHeightMap() const;
    void SetDisplayObjectHeadLight(uint32_t handle, bool open) const;

private:
    std::shared_ptr<Map> _CreateMap() const override;
};

/// The scene service of a 3D game. It adds the object factories of 3D maps.
class SceneSingleton3D final : public SceneSingleton {
public:
    /// Null in a 2D game.
    static SceneSingleton3D* Inst3D() { return dynamic_cast<SceneSingleton3D*>(Inst); }

    void UnInitSingleton() override;
    void OnEngineInitedAndProLoadResLoaded() override;
    /// Throws NullReferenceError while the service is not initialised.
    MapManager3D& Maps3D() const { return static_cast<MapManager3D&>(Maps()); }

private:
    std::unique_ptr<MapManager> _CreateMapManager() override { return std::make_unique<MapManager3D>(); }
    void InitPhysicsWorld() override;
    void InitObjectFactroy() override;
};

}  // namespace LightQz
