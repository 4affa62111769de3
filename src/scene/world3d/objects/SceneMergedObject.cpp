/*
 * Gives a merged entity its node once its texture has loaded, and parks that node for reuse when
 * the entity goes. `ResourceLoaded` leads to `Build`, which asks the pool first and the manager
 * second, and both ways end in `Adopt`. `_DestroyInnerObject` takes the way back into the pool.
 * The factory creates these objects for records with merge data and drives the pool's deferred
 * destruction.
 */
#include "scene/world3d/objects/SceneMergedObject.h"

#include <array>
#include <string>
#include <utility>

#include "kernel/core/LDebug.h"
#include "resources/core/Resource.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Renderer.h"
#include "scene/world3d/merge/DynamicMergeManager.h"

namespace LightQz {

namespace {

constexpr std::array<const char*, 3> kMergedNameEndings{"_msm", "_ngm", "_fgm"};  // by `eMergeKind`

/// Without a manager the map is gone, and the merged object is destroyed instead.
void ParkMerged(std::unique_ptr<MergeRefrences> merged, int32_t key, const std::weak_ptr<DynamicMergeManager>& owner) {
    const auto manager = owner.lock();
    if (manager != nullptr && merged != nullptr && merged->m_scenenode) {
        // Hidden before it is parked, or the node would go on being drawn from the pool.
        merged->m_scenenode->SetActive(false);
        merged->m_index = key;
        manager->Pool().Push(std::move(merged));
    }
}

}  // namespace

// The merge data is read through `m_ObjectInfo` because `info` has already been moved into the
// base. The manager is fixed here, so an object from an earlier map never takes from, or returns
// to, the pool of a later one.
SceneMergedObject::SceneMergedObject(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify)
    : SceneObject3D(handle, std::move(info), std::move(notify)),
      m_mergeData(runtime::Required(m_ObjectInfo->m_mergeData.get())),
      m_manager(DynamicMergeManager::Inst()) {}

// Index 5 gives 15, 16 or 17 for the three kinds, so kinds 0 to 2 with the same index never
// collide.
int32_t SceneMergedObject::PoolKey() const {
    return m_mergeData.m_dataIndex * static_cast<int32_t>(kMergedNameEndings.size()) + m_mergeData.m_mergedGroup;
}

void SceneMergedObject::ResourceLoaded(Resource& /*resource*/) {
    if (m_nObjectState != eObjectState::eNotInstantiated) {
        LDebug::Error("can not be here!");
        return;
    }
    m_texture = m_res.Content<runtime::Texture>();
    const auto manager = m_manager.lock();
    // Makes `HasLoadFailed` report true, so that an object that can't be built does not look as if
    // it were still loading.
    m_unbuildable = !m_texture || manager == nullptr || DynamicMergeManager::GetResourceID(m_mergeData) == 0;
    if (!m_unbuildable) {
        Build(*manager);
    }
}

void SceneMergedObject::Build(DynamicMergeManager& manager) {
    const int32_t index = m_mergeData.m_dataIndex;
    const auto kind = static_cast<eMergeKind>(m_mergeData.m_mergedGroup);
    if (std::unique_ptr<MergeRefrences> pooled = manager.Pool().GetBuffer(PoolKey())) {
        Adopt(std::move(pooled));
    } else if (kind == eMergeKind::eStaticMesh) {
        Adopt(manager.GetObject(index, m_texture.Get()));
    } else if (kind == eMergeKind::eFlashGroup) {
        Adopt(manager.GetFlashObject(index, m_texture.Get()));
    } else {
        // The object may be destroyed before the merge ends. The key and the manager are therefore
        // captured separately, and the finished result can still be parked for the next object
        // that needs it.
        const auto onMerged = [self = runtime::Ref(this), key = PoolKey(),
                               owner = m_manager](std::unique_ptr<MergeRefrences> merged) {
            if (self) {
                self->Adopt(std::move(merged));
            } else {
                ParkMerged(std::move(merged), key, owner);
            }
        };
        // False means that no callback will come, so the failure is recorded at once. Otherwise
        // the object stays pending until `Adopt` runs.
        m_unbuildable = !manager.GetGroupObjectAsync(index, m_texture.Get(), onMerged);
    }
}

// Takes pooled and new objects alike, so whatever differs between users is set again here:
// texture, name and layer. Null marks the object as failed and leaves its state alone.
void SceneMergedObject::Adopt(std::unique_ptr<MergeRefrences> merged) {
    m_unbuildable = merged == nullptr;
    if (m_unbuildable) {
        return;
    }
    m_refrence = std::move(merged);
    // Binding a light map replaces the material by the renderer's own copy, which a pooled object keeps.
    m_refrence->m_renderer->SharedMaterial()->SetMainTexture(m_texture.Get());
    m_strOrigName = std::to_string(m_ObjectInfo->m_nUseID) + kMergedNameEndings[m_mergeData.m_mergedGroup];
    m_Object = m_refrence->m_scenenode;
    m_Object->SetName(m_strOrigName);
    m_Object->SetLayer(static_cast<int32_t>(eCullLayerDefine::eCL_SceneModel));
    m_fObjectInitProcess = 0.7f;
    m_nObjectState = eObjectState::eReady;
    _SetActive();
    OnInited();
}

// Does not call the base version. The node belongs to `m_refrence` and has to survive in the pool,
// so only the pointer to it is dropped here.
void SceneMergedObject::_DestroyInnerObject() {
    m_nObjectState = eObjectState::eReleased;
    m_Object = nullptr;
    if (m_refrence != nullptr) {
        ParkMerged(std::move(m_refrence), PoolKey(), m_manager);
    }
}

SceneObjectFactory3D::SceneObjectFactory3D() : ObjectFactory(eObjectType::eSceneObject3D, "sceneobj3d") {
    SetcacheMax(128);
}

ObjectWrapper* SceneObjectFactory3D::CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) {
    if (info->m_mergeData != nullptr) {
        return runtime::Make<SceneMergedObject>(handle, std::move(info), std::move(notify));
    }
    return runtime::Make<SceneObject3D>(handle, std::move(info), std::move(notify));
}

// Merged objects are refused, since their costly part is already kept by the merge pool, and
// holding the wrapper as well would keep its node out of that pool.
bool SceneObjectFactory3D::PushToPool(ObjectWrapper& object) {
    return object.GetObjectBaseInfo()->m_mergeData == nullptr && ObjectFactory::PushToPool(object);
}

// Evicted merged objects are freed here, one for each call, as long as a manager exists.
void SceneObjectFactory3D::LateUpdateObjects(double fTime, float fDTime) {
    if (const auto& manager = DynamicMergeManager::Inst()) {
        manager->Pool().Update();
    }
    ObjectFactory::LateUpdateObjects(fTime, fDTime);
}

}  // namespace LightQz
