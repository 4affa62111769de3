#pragma once

#include <cstdint>

#include "kernel/pool/PoolManager.h"
#include "objects/engine/ObjectTypes.h"
#include "runtime/core/Object.h"

namespace LightQz {

class ObjectBaseInfo;
class ObjectWrapper;
class RecordArchive;

/// How the engine object of a 2D entity is registered and sorted.
struct StaticInfo2D {
    static constexpr uint32_t kMinSize = 6;
    void Fields(RecordArchive& field);

    bool m_visible = true;  // Only stored.
    eSortingLayer m_layer = eSortingLayer::eSceneEntity;
    bool m_static = true;
};

/// One placed object of a 2D map, for as long as the map is loaded. `MapStrategy2D` gives it an engine object while it
/// is in view.
class SceneEntity2D {
public:
    /// The record must outlive the entity.
    SceneEntity2D(int32_t index, const ObjectBaseInfo& info, StaticInfo2D staticInfo)
        : m_index(index), m_info(&info), m_staticInfo(staticInfo) {}

    /// Returns the record from which the entity's engine object is created.
    Pooled<ObjectBaseInfo> GetCloneInfo() const;
    /// The flag also applies to an engine object that is created later.
    void SetNeedShow(bool show);
    /// Takes a new engine object, and passes it the record's delay and the show flag.
    void SetObject(ObjectWrapper& object);

    int32_t m_index;  // Its position in the entity list, or -1 for the background.
    bool m_needShow = true;
    const ObjectBaseInfo* m_info;
    runtime::Ref<ObjectWrapper> m_entity;
    StaticInfo2D m_staticInfo;
};

}  // namespace LightQz
