/*
 * Turns the texture ids in a material file into textures of resources that are already loaded.
 * `SetRelatedResource` must supply those resources before parsing reaches a texture, because
 * `LoadSingleTexture` looks up each id in that list and takes the shared content of what it finds.
 */
#include "resources/loaders/SplitMaterialLoader.h"

#include <utility>

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/WorldType.h"
#include "resources/core/TextureResource.h"

namespace LightQz {

SplitMaterialLoader::SplitMaterialLoader(std::string resourceName, RuvoStream* stream)
    : MaterialLoaderBase(std::move(resourceName), stream, true) {}

std::shared_ptr<Resource> SplitMaterialLoader::GetResourceFromList(int32_t id) const {
    if (std::shared_ptr<Resource> resource = m_dResourcesNeeded.Find(id)) {
        return resource;
    }
    if (id == -1) {
        LDebug::Error("resource has unsolved error resource ->(" + m_sResourceName + ")");
    } else {
        LDebug::Error("material has " + std::to_string(id) +
                      " resource but missing in resourcerelationship  resource ->(" + m_sResourceName + ")");
    }
    return nullptr;
}

runtime::Texture* SplitMaterialLoader::LoadSingleTexture() {
    const int32_t id = m_stream->ReadInt();
    // An id of -1 skips the lookup, and with it the log entry. An unknown id, or a resource that
    // isn't a `TextureResource`, ends in the same error texture.
    const auto resource = id != -1 ? std::dynamic_pointer_cast<TextureResource>(GetResourceFromList(id)) : nullptr;
    if (resource == nullptr) {
        return ErrorTexture();
    }
    return dynamic_cast<runtime::Texture*>(SharedContentOf(*resource));
}

}  // namespace LightQz
