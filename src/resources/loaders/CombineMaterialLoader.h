#pragma once

#include <memory>
#include <string>
#include <vector>

#include "resources/loaders/MaterialLoaderBase.h"
#include "resources/loaders/TextureLoader.h"

namespace LightQz {

/// Reads a material that is embedded in a combined template or a UI atlas. From version 3 on, its textures are indexes
/// into that asset's texture list. Older versions embed a texture section in each property.
class CombineMaterialLoader : public MaterialLoaderBase {
public:
    using Textures = std::vector<runtime::Ref<runtime::Texture2D>>;

    /// The texture list is not copied and must stay valid until parsing has ended.
    CombineMaterialLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce, const Textures& textures);
    CombineMaterialLoader(std::string, RuvoStream*, bool, Textures&&) = delete;
    /// Also destroys the embedded textures.
    void Destroy() override;

protected:
    bool _MaterialDataNeedBreak() const override { return m_nPropertyNum > 1; }
    runtime::Texture* LoadSingleTexture() override;

private:
    runtime::Texture* ReadListedTexture();
    runtime::Texture* ReadEmbeddedTexture();

    const Textures* m_vAllTextures;
    std::vector<std::unique_ptr<TextureLoader>> m_vTextureLoaders;
};

}  // namespace LightQz
