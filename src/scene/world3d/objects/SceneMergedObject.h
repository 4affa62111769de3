#pragma once

#include <memory>

#include "objects/registry/ObjectFactory.h"
#include "runtime/graphics/Renderer.h"
#include "scene/world3d/merge/MergePool.h"
#include "scene/world3d/objects/SceneObject3D.h"

namespace runtime {
class Texture;
}

namespace LightQz {

class DynamicMergeManager;

/// The object of a merged entity. Its resource is a texture; its node comes from `DynamicMergeManager`, to whose pool
/// it returns afterwards. The node is placed by the merge data, not by the record.
class SceneMergedObject final : public SceneObject3D {
public:
    /// The record must have merge data.
    SceneMergedObject(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify);

    bool HasLoadFailed() const override { return m_unbuildable || SceneObject3D::HasLoadFailed(); }
    /// Null until the object is ready.
    runtime::Renderer* MergedRenderer() const { return m_refrence != nullptr ? m_refrence->m_renderer.Get() : nullptr; }

private:
    void ResourceLoaded(Resource& resource) override;
    void _DestroyInnerObject() override;
    void Build(DynamicMergeManager& manager);
    void Adopt(std::unique_ptr<MergeRefrences> merged);
    /// The merged object's key in the pool. The entity's index would not do, since near and far entities share those.
    int32_t PoolKey() const;

    const MergeObjectData m_mergeData;
    std::weak_ptr<DynamicMergeManager> m_manager;
    runtime::Ref<runtime::Texture> m_texture;
    std::unique_ptr<MergeRefrences> m_refrence;
    bool m_unbuildable = false;
};

/// The factory of the models on a 3D map. It caches the plain ones; merged ones have their own pool.
class SceneObjectFactory3D final : public ObjectFactory {
public:
    SceneObjectFactory3D();
    void LateUpdateObjects(double fTime, float fDTime) override;

private:
    ObjectWrapper* CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) override;
    bool PushToPool(ObjectWrapper& object) override;
    void HideForCache(ObjectWrapper& object) override { object.SetVisible(false); }
};

}  // namespace LightQz
