#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "scene/world3d/merge/MergeDataManager.h"
#include "scene/world3d/merge/MergePool.h"

namespace runtime {
class Texture;
}

namespace LightQz {

struct GroupGeometry;
struct MergeObjectData;

using OnSceneModelMerged = std::function<void(std::unique_ptr<MergeRefrences>)>;

/// Builds the merged objects of the current 3D map from its merge data, and pools those that are not in use.
/// `SceneMergedObject` calls it once the object's texture has loaded. Main thread only.
class DynamicMergeManager : public std::enable_shared_from_this<DynamicMergeManager> {
public:
    /// Replaces the current manager. Null gives an empty one.
    static void Initialization(std::shared_ptr<const MergeDataManager> data);
    /// Destroys the current manager with its pool. Groups that are still being merged are dropped when they arrive.
    static void Release() { Inst().reset(); }
    /// The current manager, or null. Everybody else refers to it weakly.
    static std::shared_ptr<DynamicMergeManager>& Inst();

    /// The resource id of the merged object's texture, or 0. In development mode it is looked up by name.
    static int32_t GetResourceID(const MergeObjectData& merge);

    // These return null, or false, if the merge data lacks the object or its shader.
    std::unique_ptr<MergeRefrences> GetObject(int32_t index, runtime::Texture* texture) const;
    std::unique_ptr<MergeRefrences> GetFlashObject(int32_t index, runtime::Texture* texture) const;
    std::unique_ptr<MergeRefrences> GetGroupObject(int32_t index, runtime::Texture* texture) const;
    /// Merges the vertices on a logic worker. The callback runs in a later frame, unless the manager is gone by then.
    bool GetGroupObjectAsync(int32_t index, runtime::Texture* texture, OnSceneModelMerged callback);

    MergePool& Pool() { return m_pool; }

private:
    bool HasShader(const MergeSurface* surface) const;
    /// Creates the node, with an empty mesh.
    std::unique_ptr<MergeRefrences> CreateObject(const MergeSurface& surface, runtime::Texture* texture) const;
    std::unique_ptr<MergeRefrences> CreateGroupObject(const MergeGroupBase& group, GroupGeometry& geometry,
                                                      runtime::Texture* texture) const;
    std::unique_ptr<MergeRefrences> CreateLitGroupObject(const MergeGroup& group, GroupGeometry& geometry,
                                                         runtime::Texture* texture) const;

    std::shared_ptr<const MergeDataManager> m_manager;  // Never null.
    MergePool m_pool;
};

}  // namespace LightQz
