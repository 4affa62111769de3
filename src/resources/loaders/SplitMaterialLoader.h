#pragma once

#include <memory>
#include <string>

#include "resources/loaders/MaterialLoaderBase.h"
#include "resources/loaders/RelatedResources.h"

namespace LightQz {

/// Reads the file of a material resource at once. Its textures are the ids of resources that the material depends on.
class SplitMaterialLoader : public MaterialLoaderBase {
public:
    SplitMaterialLoader(std::string resourceName, RuvoStream* stream);

    /// Makes a loaded dependency known under its id, without counting a reference. Null is ignored.
    void SetRelatedResource(const std::shared_ptr<Resource>& resource) { m_dResourcesNeeded.Add(resource); }
    /// An unknown id is logged and gives null.
    std::shared_ptr<Resource> GetResourceFromList(int32_t id) const;

protected:
    runtime::Texture* LoadSingleTexture() override;

private:
    RelatedResources m_dResourcesNeeded;
};

}  // namespace LightQz
