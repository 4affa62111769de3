#pragma once

#include <memory>
#include <string>
#include <vector>

#include "resources/loaders/CombineMaterialLoader.h"

namespace runtime {
class Node;
}

namespace LightQz {

class UIAtlas;

/// Reads an atlas from the token-stream format: its sprites, its textures and its material. Whoever creates the loader
/// owns the resulting node. The textures and the material stay with the loader.
class UIAtlasLoader : public ResourceLoaderBase {
public:
    /// Creates the node below the resource service's atlas root.
    UIAtlasLoader(std::string resourceName, RuvoStream* stream);
    /// Also destroys the textures and the material.
    void Destroy() override;

    runtime::Node* GetResult() const;

protected:
    int32_t EndToken() const override { return FLAG_SINGLE_UI_END_TOKEN; }
    bool ParseAtOnce() const override { return true; }
    void _Parse(int32_t token) override;

private:
    // These return false if the data is damaged.
    bool ReadSprites(UIAtlas& atlas);
    bool ReadTextures();
    bool ReadMaterial(UIAtlas& atlas);

    runtime::Ref<runtime::Node> m_gAtlasObject;
    CombineMaterialLoader::Textures m_vTextures;
    /// The loaders that own the textures and the material.
    std::vector<std::shared_ptr<ResourceLoaderBase>> m_owners;
};

}  // namespace LightQz
