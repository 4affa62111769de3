#pragma once

#include <cstdint>
#include <memory>

#include "runtime/core/Object.h"
#include "scene/core/SceneEnums.h"
#include "scene/world3d/blocks/EntityBlocks.h"

namespace LightQz {

class ObjectBaseInfo;
class ObjectWrapper;
struct MergeObjectData;

/// One placed object of a 3D map, for as long as the map is loaded. `MapStrategy3D` gives it an engine object while it
/// is in view.
class SceneEntity {
public:
    SceneEntity() { ++ms_SENums; }
    ~SceneEntity() { --ms_SENums; }
    SceneEntity(const SceneEntity&) = delete;
    SceneEntity& operator=(const SceneEntity&) = delete;

    /// It must come before `SetObjectInfo`.
    void SetStaticInfo(const SceneEntityStaticInfo& info);
    /// The record must outlive the entity. That of a merged entity gets the id of the merged object's texture.
    void SetObjectInfo(ObjectBaseInfo& info);
    const ObjectBaseInfo* GetObjectInfo() const { return m_info; }
    /// Returns the record from which the entity's engine object is created.
    Pooled<ObjectBaseInfo> GetCloneInfo() const;

    /// The wish also applies to an engine object that is created later.
    void SetNeedShow(bool show);
    /// Takes a new engine object, and passes it the record's delay and the wish to show.
    void SetObject(ObjectWrapper& object);

    static inline int32_t ms_SENums = 0;  // The number of entities that exist.

    int32_t m_index = 0;  // Its position in the near or the far list.
    eStaticEntiyFlag m_gridFlag = eStaticEntiyFlag::eDSEF_NONE;
    bool m_needShow = true;
    SceneEntityStaticInfo m_staticInfo;
    runtime::Ref<ObjectWrapper> m_entity;

private:
    const ObjectBaseInfo* m_info = nullptr;
    std::shared_ptr<MergeObjectData> m_mergeData;
};

}  // namespace LightQz
