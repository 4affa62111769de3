#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "runtime/core/Object.h"
#include "runtime/core/OrderedMap.h"

namespace runtime {
class Material;
class Mesh;
class Node;
class Renderer;
}  // namespace runtime

namespace LightQz {

/// A built merged object. It owns its node, mesh and material, and destroys them with itself.
struct MergeRefrences {
    MergeRefrences() = default;
    MergeRefrences(const MergeRefrences&) = delete;
    MergeRefrences& operator=(const MergeRefrences&) = delete;
    ~MergeRefrences();

    int32_t m_size = 0;
    int32_t m_index = -1;  // Its key in the pool.
    runtime::Ref<runtime::Node> m_scenenode;
    runtime::Ref<runtime::Mesh> m_mesh;
    runtime::Ref<runtime::Material> m_material;
    runtime::Ref<runtime::Renderer> m_renderer;
};

/// Keeps the merged objects that have left the view, within a budget, so that they need not be built again.
class MergePool {
public:
    /// The budget for the device's level: 16, 64 or 128 MiB.
    static int64_t DeviceBudget();

    explicit MergePool(int64_t maxSize = DeviceBudget()) : m_maxSize(maxSize) {}

    /// Evicts the object with the same index, and then the oldest ones until the rest fits. That may be the new one.
    void Push(std::unique_ptr<MergeRefrences> merged);
    /// Takes the object out of the pool, or returns null.
    std::unique_ptr<MergeRefrences> GetBuffer(int32_t index);
    /// Destroys one evicted object.
    void Update();
    /// Destroys the objects that are held. The evicted ones are left to `Update`.
    void Clear();

    int64_t CurrentSize() const { return m_currentSize; }

private:
    void Evict(int32_t index);

    int64_t m_maxSize;
    int64_t m_currentSize = 0;
    runtime::OrderedMap<int32_t, std::unique_ptr<MergeRefrences>> m_map;  // The oldest comes first.
    std::vector<std::unique_ptr<MergeRefrences>> m_deleteBuffer;
};

}  // namespace LightQz
