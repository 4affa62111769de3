/*
 * Ties one reference to a resource, the end callback and the scene instances made from it to the
 * lifetime of one object. Request or TakeExisting fills the private Held record, and Release,
 * which the destructor and move assignment call too, undoes all of it. Held lives on the heap, so
 * its address, to which the end event is bound, survives a move of the ResourceUse.
 */
#include "resources/core/ResourceUse.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "resources/core/ResourceSingleton.h"

namespace LightQz {

struct ResourceUse::Held {
    void OnLoadEnded(bool loaded) {
        // The callback is emptied before the call, so it runs at most once, and the local copy
        // outlives this object.
        if (const OnEnded callback = std::exchange(onEnded, nullptr)) {
            callback(loaded);  // It may destroy this object.
        }
    }

    std::shared_ptr<Resource> resource;
    OnEnded onEnded;
    std::vector<runtime::Ref<runtime::Object>> instances;
};

ResourceUse::ResourceUse() noexcept = default;
ResourceUse::ResourceUse(ResourceUse&&) noexcept = default;

ResourceUse& ResourceUse::operator=(ResourceUse&& other) noexcept {
    // Without this check, a self-move would release the very resource it should keep.
    if (this != &other) {
        Release();
        m_held = std::move(other.m_held);
    }
    return *this;
}

ResourceUse::~ResourceUse() {
    Release();
}

void ResourceUse::Request(int32_t id, OnEnded onEnded, int32_t weight, int32_t extra,
                          const runtime::Value& extraObject) {
    // The new request comes before the release, so that a resource that is requested again stays loaded.
    ResourceSingleton& service = *ResourceSingleton::Inst;
    std::shared_ptr<Resource> resource = service.LoadResourceByID(id, {}, weight, extra, extraObject);
    if (resource == nullptr && service.MayComeWithExtraPack(id)) {
        // It has failed for another user, and loads for both when the pack arrives.
        resource = service.GetResource(id);
    }
    Release();
    if (resource == nullptr) {
        if (onEnded) {
            onEnded(false);
        }
        return;
    }
    m_held = std::make_unique<Held>(Held{std::move(resource), std::move(onEnded), {}});
    // A load that has already ended reports from within Request. The callback may destroy this
    // use, so nothing here touches it afterwards.
    if (HasEnded()) {
        m_held->OnLoadEnded(IsLoaded());
    } else if (m_held->onEnded) {
        m_held->resource->AddEndEvent(runtime::Bind<&Held::OnLoadEnded>(m_held.get()));
    }
}

// The previous use ends even if the id is not found; the result is then false and nothing is held.
bool ResourceUse::TakeExisting(int32_t id) {
    std::shared_ptr<Resource> resource = ResourceSingleton::Inst->GetResource(id);
    Release();
    if (resource != nullptr) {
        m_held = std::make_unique<Held>(Held{std::move(resource), {}, {}});
    }
    return m_held != nullptr;
}

void ResourceUse::Release() {
    // Emptying m_held first makes a nested Release find nothing to do.
    const std::unique_ptr<Held> held = std::move(m_held);
    if (held == nullptr) {
        return;
    }
    // The event points to the record, so it has to go before the record is destroyed on return.
    held->resource->RemoveEndEvent(runtime::Bind<&Held::OnLoadEnded>(held.get()));
    if (held->resource->IsDestroyed() || ResourceSingleton::Inst == nullptr) {
        return;
    }
    // Instances are destroyed while the reference still keeps their resource.
    for (const runtime::Ref<runtime::Object>& instance : held->instances) {
        held->resource->DestroySceneNode(instance.Get());
    }
    ResourceSingleton::Inst->UnLoadResource(held->resource);
}

const std::shared_ptr<Resource>& ResourceUse::Get() const {
    static const std::shared_ptr<Resource> none;
    return m_held != nullptr ? m_held->resource : none;
}

bool ResourceUse::IsLoaded() const {
    return m_held != nullptr && !m_held->resource->IsDestroyed() && m_held->resource->IsLoaded();
}

bool ResourceUse::HasEnded() const {
    return m_held == nullptr || m_held->resource->IsDestroyed() || m_held->resource->IsLoaded() ||
           m_held->resource->HasFailed();
}

runtime::Object* ResourceUse::Instantiate(eCullLayerDefine layer) {
    if (!IsLoaded()) {
        return nullptr;
    }
    runtime::Object* instance = m_held->resource->InstantiateSceneNodeAndCombine(layer);
    if (instance != nullptr) {
        m_held->instances.emplace_back(instance);
    }
    return instance;
}

void ResourceUse::DestroyInstance(runtime::Object* instance) {
    if (m_held == nullptr || instance == nullptr) {
        return;
    }
    // Only instances made by this use are found; a foreign object is ignored.
    const auto found = std::ranges::find(m_held->instances, instance, &runtime::Ref<runtime::Object>::Get);
    if (found != m_held->instances.end()) {
        m_held->instances.erase(found);
        if (!m_held->resource->IsDestroyed()) {
            m_held->resource->DestroySceneNode(instance);
        }
    }
}

// The first call creates the instance and later ones return it, or null while the resource is not
// loaded.
runtime::Object* ResourceUse::SharedInstance() {
    return m_held != nullptr && !m_held->instances.empty() ? m_held->instances.front().Get() : Instantiate();
}

}  // namespace LightQz
