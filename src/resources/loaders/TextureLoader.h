#pragma once

#include <optional>
#include <string>
#include <vector>

#include "resources/loaders/ResourceLoaderBase.h"
#include "runtime/graphics/Texture.h"

namespace LightQz {

/// Reads a texture section for a texture resource, or for an asset that embeds textures. Reading may run on a worker
/// thread; `GetResult` and `Destroy` belong to the main thread.
class TextureLoader : public ResourceLoaderBase {
public:
    /// `handle` is the id under which `TextureManager` will own the texture: the id of the resource, or the next
    /// `ResourceSingleton::s_nTextureId` for an embedded texture.
    TextureLoader(std::string resourceName, RuvoStream* stream, int32_t handle);
    /// Also removes the texture from `TextureManager`.
    void Destroy() override;

    /// Creates the texture on the first call. Returns null unless the section was read completely. If the pixels do not
    /// fit the size and format, it logs that, makes the loader invalid and returns null.
    runtime::Texture2D* GetResult();

protected:
    int32_t EndToken() const override { return FLAG_TEXTURE_END_TOKEN; }
    bool ParseAtOnce() const override { return true; }
    void _Parse(int32_t token) override;

private:
    void LoadTextureParam();
    void LoadTextureData();

    int32_t m_nHandle;
    std::string m_sTextureName;
    std::optional<std::vector<uint8_t>> m_sTextureData;  // The texture takes the pixels over.
    int32_t m_nWidth = 0, m_nHeight = 0;
    runtime::PixelFormat m_nFormat{};
    bool m_bHasMipmap = false;
    bool m_repeat = false;
    bool m_smooth = true;
    int32_t m_nAnisoLevel = 0;
    bool m_registered = false;
    runtime::Ref<runtime::Texture2D> m_tResult;
};

}  // namespace LightQz
