#pragma once

#include <cstdint>
#include <memory>

#include "kernel/data/WorldType.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"

namespace LightQz {

class Resource;

/// One use of one resource: the request, the reference that keeps the resource loaded, and the instances made from it.
/// The destructor gives all of them back, so no callback outlives its owner. Main thread only.
///
///     m_effect.Request(id, [this](bool loaded) {
///         if (loaded) {
///             Show(m_effect.Instantiate(layer));
///         }
///     });
class ResourceUse {
public:
    /// Receives whether the resource has loaded. It may release or destroy the use.
    using OnEnded = runtime::Delegate<void(bool loaded)>;

    ResourceUse() noexcept;
    ResourceUse(ResourceUse&&) noexcept;
    ResourceUse& operator=(ResourceUse&&) noexcept;
    ~ResourceUse();

    /// Replaces the current use. `onEnded` is called exactly once, unless the use is released before: within this call
    /// if the outcome is known already, and otherwise when the load ends. The other arguments are those of
    /// `ResourceSingleton::LoadResourceByID`.
    void Request(int32_t id, OnEnded onEnded = {}, int32_t weight = 2, int32_t extra = 0,
                 const runtime::Value& extraObject = {});
    /// Replaces the current use by one of a resource that exists already, loaded or not. False if it does not exist.
    bool TakeExisting(int32_t id);
    /// Gives back everything. The callback is no longer called.
    void Release();

    /// Whether a resource is held, loaded or not. A request that the service refused holds none.
    explicit operator bool() const { return m_held != nullptr; }
    /// The resource, or null if none is held.
    const std::shared_ptr<Resource>& Get() const;
    bool IsLoaded() const;
    /// Whether there is nothing to wait for: the resource has loaded or failed, or none is held.
    bool HasEnded() const;

    /// A new instance of the content, or null if the resource has not loaded. The use gives it back when it is
    /// released.
    runtime::Object* Instantiate(eCullLayerDefine layer = eCullLayerDefine::eCL_Default);
    /// Gives back one instance early. Null and foreign objects are ignored.
    void DestroyInstance(runtime::Object* instance);
    /// The content as a `T`, for textures, materials and others of which all users share one object. Null if the
    /// resource has not loaded or its content is of another class.
    template <class T>
    T* Content() {
        return dynamic_cast<T*>(SharedInstance());
    }

private:
    struct Held;

    runtime::Object* SharedInstance();

    std::unique_ptr<Held> m_held;  // The resource refers to it while it loads, so it has a fixed address.
};

}  // namespace LightQz
