#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

namespace runtime {
class Object;
}

namespace LightQz {

class Resource;

/// The resources that an asset refers to by id. The resource that owns the asset fills it, and loaders and component
/// constructors look their references up in it. It does not keep the resources loaded; the owner's dependency list
/// does.
class RelatedResources {
public:
    /// Replaces an earlier resource with the same id. Null is ignored.
    void Add(const std::shared_ptr<Resource>& resource);
    /// Adds every dependency that `owner` holds.
    void AddDependenciesOf(Resource& owner);
    /// Returns null for an unknown id, and for a resource that has failed or has been destroyed.
    std::shared_ptr<Resource> Find(int32_t id) const;

private:
    std::unordered_map<int32_t, std::weak_ptr<Resource>> m_resources;
};

/// Returns the texture, material, mesh or clip that all users of a dependency share. It does not count as an instance
/// of the resource, because its user never gives it back.
runtime::Object* SharedContentOf(Resource& dependency);

}  // namespace LightQz
