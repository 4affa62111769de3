#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "runtime/core/Value.h"
#include "scene/core/MapStrategy.h"
#include "scene/world2d/SceneCuller2D.h"
#include "scene/world2d/SceneEntity2D.h"

namespace LightQz {

class EngineObject;
class SceneCfg2D;
class SceneLayer2D;

/// Builds the scene of a 2D map from its configuration, and then streams it: the entities near the camera get an engine
/// object, and the others lose theirs.
class MapStrategy2D final : public MapStrategy {
public:
    explicit MapStrategy2D(MapRow row);

    /// A damaged configuration is used as far as it was read.
    bool BuildTerrain(SceneCfgBase* config) override;
    /// Creates the background.
    void BuildExtentedData();
    // These return false until the terrain is built.
    bool Update(runtime::Vec3 focus, float fDTime) override;
    /// Keeps the background in front of the camera.
    bool LateUpdate() override;
    void Destroy() override;

    // An object whose load has failed counts as loaded.
    bool EntityLoaded() const { return m_nLoadedEntity >= m_nTotalEntity; }
    /// It is 1 while no object exists.
    float LoadPercent() const;

    /// Null after `Destroy`. Whoever keeps a copy finds its nodes destroyed from then on.
    const std::shared_ptr<SceneLayer2D>& Layer() const { return m_layer; }
    std::span<SceneEntity2D> Entities() { return m_Entitys; }

private:
    void CreateSceneEntity(SceneEntity2D& entity);
    void DestroySceneEntity(SceneEntity2D& entity);
    void _OnModelLoaded(EngineObject& object, uint32_t userValue, const runtime::Value& userObject);
    void CountArrivedEntities();
    void CenterBackground();

    runtime::Ref<runtime::Camera> m_camera;
    std::shared_ptr<SceneLayer2D> m_layer;
    std::vector<SceneEntity2D> m_Entitys;
    std::unique_ptr<SceneEntity2D> m_backgroundEntity;  // Null if the map has none.
    std::vector<SceneEntity2D*> m_loadingEntities;      // Their objects exist, but are not counted as loaded yet.
    std::optional<SceneCuller2D> m_culler;
};

}  // namespace LightQz
