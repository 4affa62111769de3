#pragma once

#include <cstdint>
#include <memory>

#include "components/collision/shapes/ColliderShapeBase.h"
#include "objects/engine/EngineObject.h"
#include "scene/environment/terrain/TerrainElementResource.h"

namespace runtime {
class Texture;
}

namespace LightQz {

class ObjectWrapper;

/// What `TerrainElementManagerSingleton` needs to create an element.
struct TerrainElementRuntimeConfig {
    eWorldType m_eWorldType = eWorldType::eTrueWorld;
    eCullLayerDefine m_CullLayer = eCullLayerDefine::eCL_Default;
    int32_t m_TerrainElementId = 0;
    bool m_bInitShow = true;
    bool m_bActive = true;
    runtime::Vec3 m_vPosition;
    float m_fDir = 0;
    int32_t m_iSortOrder = 0;
    OnCreated m_OnCreatedCallback;
    OnColliderCallBack m_OnColliderEnter, m_OnColliderStay, m_OnColliderExit;
};

/// One terrain element: an engine object with a trigger shape. If the registry could not create that object, or has
/// deleted it, the operations do nothing.
class TerrainElementObject {
public:
    TerrainElementObject(uint32_t handle, const TerrainElementData& definition,
                         const TerrainElementRuntimeConfig& config);
    /// Deletes the engine object.
    void Destroy();

    uint32_t GetHandle() const { return m_Handle; }
    eTerrainElementType Type() const { return m_Type; }
    /// The engine object, or null.
    ObjectWrapper* InnerObject() const;
    bool HasInited() const;

    void SetPosition(float x, float y) const;
    void SetActive(bool active) const;
    void SetSortingOrder(int32_t order) const;
    /// Replaces the shape of the collider, and gives it a rigid body.
    void SetColliderParameter(const std::shared_ptr<ColliderShapeParamsBase>& params);
    /// Scales the element so that its shape is that high. Without a shape the scale becomes 1.
    void SetAbsoluteSize(float size) const;
    /// Logs an error if the engine object cannot play animations.
    void PlayAnim(int32_t animID, float fadeTime, bool force, float offset) const;
    /// Sets texture slot 2 of all materials, once the object has loaded.
    void setViewMaskTexture(runtime::Texture* texture) const;
    /// Whether the element's shape covers the collider, which must be a circle.
    bool IsCoverd(const runtime::Collider2D* collider) const;

private:
    uint32_t m_Handle;
    eTerrainElementType m_Type;
    uint32_t m_objectHandle = 0;
    std::unique_ptr<ColliderShapeBase> m_ColliderShape;
};

}  // namespace LightQz
