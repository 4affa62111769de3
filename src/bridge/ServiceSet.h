#pragma once

#include <memory>
#include <vector>

#include "kernel/core/SingletonManager.h"

namespace LightQz {

/// Owns the services that the engine facade creates. Each one is stored in its class's static `Inst` for as long as it
/// lives. They are destroyed in the reverse order of their creation.
class ServiceSet {
public:
    explicit ServiceSet(SingletonManager& manager) : m_manager(manager) {}
    ~ServiceSet() {
        while (!m_services.empty()) {
            m_services.pop_back();
        }
    }
    ServiceSet(const ServiceSet&) = delete;
    ServiceSet& operator=(const ServiceSet&) = delete;

    /// Creates the service and registers it with the manager.
    template <class Service, class... Arguments>
    void Create(Arguments&&... arguments) {
        m_manager.RegSingleton(&Keep(std::make_unique<Service>(std::forward<Arguments>(arguments)...)));
    }

    /// Takes over an object without registering it, so the manager neither initialises nor updates it.
    template <class Service>
    Service& Keep(std::unique_ptr<Service> service) {
        Service* kept = service.release();
        m_services.emplace_back(kept, [](void* object) {
            delete static_cast<Service*>(object);
            Service::Inst = nullptr;
        });
        Service::Inst = kept;
        return *kept;
    }

private:
    SingletonManager& m_manager;
    std::vector<std::unique_ptr<void, void (*)(void*)>> m_services;
};

}  // namespace LightQz
