#pragma once

#include <cstdint>
#include <vector>

namespace runtime {

/// The device's records for textures, meshes or passes, indexed by the handle that these objects store. References to
/// records are valid until the next `Add`.
template <class T>
class GlTable {
public:
    T* Find(uint32_t handle) { return handle != 0 && handle < items_.size() ? &items_[handle] : nullptr; }
    T& Add(uint32_t& handle) {
        if (free_.empty()) {
            handle = static_cast<uint32_t>(items_.size());
            return items_.emplace_back();
        }
        handle = free_.back();
        free_.pop_back();
        return items_[handle];
    }
    /// Resets the record and makes its handle available again. The caller must have freed its OpenGL objects.
    void Remove(uint32_t handle) {
        if (T* item = Find(handle)) {
            *item = T();
            free_.push_back(handle);
        }
    }
    std::vector<T>& All() { return items_; }

private:
    std::vector<T> items_{1};  // Index 0 is unused, because a handle of 0 means none.
    std::vector<uint32_t> free_;
};

}  // namespace runtime
