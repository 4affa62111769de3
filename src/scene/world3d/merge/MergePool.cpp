/*
 * Passes merged objects from the held map to a delete buffer, and from there to destruction.
 * `m_currentSize` counts only the held ones, and `GetBuffer` lowers it for evictions and for reuse
 * alike. `Update` has to be called repeatedly, since it frees one object at a time and so spreads
 * the cost.
 */
#include "scene/world3d/merge/MergePool.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

MergeRefrences::~MergeRefrences() {
    runtime::Destroy(m_scenenode.Get());
    runtime::Destroy(m_material.Get());
    runtime::Destroy(m_mesh.Get());
}

int64_t MergePool::DeviceBudget() {
    const int32_t level = GlobalConfig::GetDeviceLevel();
    return int64_t{level == 2 ? 128 : level == 1 ? 64 : 16} << 20;
}

void MergePool::Push(std::unique_ptr<MergeRefrences> merged) {
    const int32_t index = merged->m_index;
    Evict(index);
    m_currentSize += merged->m_size;
    m_map.Set(index, std::move(merged));
    // With a budget of 16 MiB, holding 10 and 5 and adding 4 makes 19, so the 10 goes and 9
    // remain.
    while (m_currentSize > m_maxSize && !m_map.Empty()) {
        Evict(m_map.begin()->first);
    }
}

void MergePool::Evict(int32_t index) {
    if (std::unique_ptr<MergeRefrences> evicted = GetBuffer(index)) {
        m_deleteBuffer.push_back(std::move(evicted));
    }
}

std::unique_ptr<MergeRefrences> MergePool::GetBuffer(int32_t index) {
    auto* held = m_map.Find(index);
    if (held == nullptr) {
        return nullptr;
    }
    std::unique_ptr<MergeRefrences> merged = std::move(*held);
    m_map.Remove(index);
    m_currentSize -= merged->m_size;
    return merged;
}

void MergePool::Update() {
    if (!m_deleteBuffer.empty()) {
        m_deleteBuffer.pop_back();
    }
}

void MergePool::Clear() {
    m_map.Clear();
    m_currentSize = 0;
}

}  // namespace LightQz
