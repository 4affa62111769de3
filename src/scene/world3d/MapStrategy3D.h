#pragma once

#include <optional>
#include <span>
#include <vector>

#include "resources/core/ResourceUse.h"
#include "runtime/core/Value.h"
#include "scene/core/MapStrategy.h"
#include "scene/world3d/SceneEntity.h"
#include "scene/world3d/SceneQuadTreeCuller.h"
#include "scene/world3d/lighting/SceneLightInnerChecker.h"

namespace runtime {
class Material;
}

namespace LightQz {

class EngineObject;
class SceneCfg3D;

/// Builds the scene of a 3D map from its configuration and keeps it alive. The far entities get their objects at once.
/// When they, the light maps and the grass are in, the culler starts to stream the near entities.
///
/// The load percentage is 1 when these steps and the objects of the entities in view have loaded or failed.
class MapStrategy3D final : public MapStrategy {
public:
    using MapStrategy::MapStrategy;

    /// Returns false, and builds nothing, if the configuration is missing or damaged.
    bool BuildTerrain(SceneCfgBase* config) override;
    /// Returns false until streaming has started.
    bool Update(runtime::Vec3 focus, float fDTime) override;
    /// Once it has returned 1, only one object is created in each frame.
    float GetLoadPercent() override;
    void Destroy() override;

    std::vector<runtime::Node*> GetAllActiveObj() const override;
    int32_t GetActiveObjectCount() const override { return static_cast<int32_t>(GetAllActiveObj().size()); }
    bool IsContainsObject() const override { return !GetAllActiveObj().empty(); }

private:
    // Lights and sky.
    void _AddLights();
    void _SetLight();
    void _UseSkybox();
    void UpdateSkybox();
    void RemoveLightsAndSky();

    // Entities.
    std::vector<SceneEntity> _ToEntityList(const EntityInfoList& list, std::span<const SceneEntityStaticInfo> infos);
    void _BuildEntityData();
    bool _CreateSceneEntity(SceneEntity& entity, bool isFar);
    void _DeleteSceneEntity(SceneEntity& entity);
    void _OnModelLoaded(EngineObject& object, uint32_t userValue, const runtime::Value& userObject);
    void CountArrivedEntities();

    // The steps before streaming starts.
    void _OnLightMapLoaded();
    void _UpdateExtendedResource();

    SceneCfg3D* m_scenecfg = nullptr;  // Null unless the scene is built.
    std::vector<SceneEntity> m_listentitys, m_listFarEntitys;
    std::vector<SceneEntity*> m_loadingEntities;  // Their objects exist, but are not counted as loaded yet.
    std::optional<SceneQuadTreeCuller> m_culler;
    SceneLightProcess m_lightProcess;

    int32_t m_nPointLightNum = 0;
    ResourceUse m_skyResource;
    runtime::Ref<runtime::Material> m_sky;  // Set once it is the sky box.
    int64_t m_grassTextures = -1;           // How many the grass has been built with.
    bool m_lightMapLoaded = false, m_plantLoaded = false, m_culledOnce = false;
};

}  // namespace LightQz
