#pragma once

#include <cstdint>
#include <memory>

#include "runtime/core/Object.h"

namespace LightQz {

class Resource;

/// A request for a texture or material that a map needs, and the reference that keeps it loaded. The owner polls it,
/// so no callback can outlive the map.
class HeldResource {
public:
    HeldResource() = default;
    HeldResource(HeldResource&&) noexcept = default;
    HeldResource& operator=(HeldResource&&) = delete;
    ~HeldResource() { Release(); }

    /// Replaces the current request. Returns false if the resource service has no such resource.
    bool Request(int32_t id, int32_t weight = 1);
    void Release();

    /// Whether there is nothing to wait for: the resource has loaded, has failed or is unknown, or none was requested.
    bool HasEnded() const;
    /// The resource's content, or null if it has not loaded or is not a `T`.
    template <class T>
    T* Get() {
        return dynamic_cast<T*>(Instance());
    }

private:
    runtime::Object* Instance();

    std::shared_ptr<Resource> m_resource;
    runtime::Ref<runtime::Object> m_instance;
};

}  // namespace LightQz
