#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "kernel/core/Singleton.h"
#include "resources/core/ResourceUse.h"
#include "runtime/graphics/Camera.h"
#include "scene/environment/terrain/TerrainElementObject.h"

namespace LightQz {

/// Places objects from the table of terrain elements in the world, for game logic that addresses them by handle. Each
/// frame it renders the layer `eCL_CustomWorld1` into a mask, which the elements of the fog type receive as a texture.
///
/// The engine facade does not create this service. A game that wants it sets `Inst`, adds the service to the facade
/// before the engine starts, and clears `DataConfig::s_bStopPreLoadTerrainElementRes`.
class TerrainElementManagerSingleton final : public Singleton {
public:
    static inline TerrainElementManagerSingleton* Inst = nullptr;

    TerrainElementManagerSingleton();

    void InitSingleton() override;
    void UnInitSingleton() override;
    void PrepareRender() override;
    void OnReSize(float w, float h) override;

    /// Logs an error and returns 0 for an unknown definition. Handles are never used again.
    uint32_t CreateTerrainElementObject(const TerrainElementRuntimeConfig& config);
    /// Null for an unknown handle. The element is valid until it is deleted.
    TerrainElementObject* GetTerrainElementObject(uint32_t handle);
    void DeleteTerrainElementObject(uint32_t handle);
    void ClearAllElement();

private:
    void CreateMaskTexture();

    std::map<uint32_t, TerrainElementObject> m_MapAllTerrainElementObject;
    uint32_t m_CurrentTerrainElementID = 0;
    runtime::Ref<runtime::Camera> m_Camera;
    runtime::Ref<runtime::RenderTexture> m_RenderTarget;
    ResourceUse m_TerrainElementResource;
};

}  // namespace LightQz
