/*
 * Reads a texture section in two stages. Parsing only stores the pixel bytes and the parameters in
 * members; the first `GetResult` after a complete parse builds the runtime texture from them and
 * registers it with `TextureManager` under the handle. `Destroy` undoes both stages.
 */
#include "resources/loaders/TextureLoader.h"

#include <utility>

#include "data/render/TextureManager.h"
#include "data/stream/RuvoStream.h"
#include "runtime/core/Errors.h"

namespace LightQz {

TextureLoader::TextureLoader(std::string resourceName, RuvoStream* stream, int32_t handle)
    : ResourceLoaderBase(std::move(resourceName), stream), m_nHandle(handle) {}

void TextureLoader::Destroy() {
    ResourceLoaderBase::Destroy();
    m_sTextureData.reset();
    m_tResult = nullptr;
    // Clearing the flag as it is read keeps a second `Destroy` from removing the handle again. A
    // texture that was never registered is not removed at all.
    if (std::exchange(m_registered, false)) {
        TextureManager::Inst->RemoveInnerTexture(m_nHandle);
    }
}

void TextureLoader::_Parse(int32_t token) {
    switch (token) {
        // The bytes are only kept here, since size and format come with the other token; the two
        // may arrive in either order.
        case FLAG_TEXTURE_DATA_TOKEN: m_sTextureData = m_stream->ReadStream().PopBuffer().Take(); break;
        case FLAG_TEXTURE_PARAM_TOKEN: LoadTextureParam(); break;
        default: FailOnUnknownToken(token);
    }
}

void TextureLoader::LoadTextureParam() {
    m_sTextureName = m_stream->ReadString();
    m_nWidth = m_stream->ReadInt();
    m_nHeight = m_stream->ReadInt();
    m_bHasMipmap = m_stream->ReadBool();
    m_repeat = TextureWrapModeFunc::IntToType(m_stream->ReadInt());
    m_smooth = FilterModeFunc::IntToType(m_stream->ReadInt());
    m_nFormat = static_cast<runtime::PixelFormat>(m_stream->ReadInt());
    m_nAnisoLevel = m_stream->ReadInt();
}

runtime::Texture2D* TextureLoader::GetResult() {
    if (IsComplete() && !m_registered) {
        try {
            LoadTextureData();
        } catch (const runtime::Error& error) {
            Fail(std::string("an error occur in loading texture :") + error.what());
        }
    }
    return m_tResult.Get();
}

void TextureLoader::LoadTextureData() {
    if (!m_sTextureData) {
        throw runtime::ParseError("A texture of " + m_sResourceName + " has no pixel data!");
    }
    // The pixels are moved out of the member, so they can't be used for another attempt.
    runtime::Texture2D* texture = runtime::Texture2D::FromRaw(m_nWidth, m_nHeight, m_nFormat, m_bHasMipmap,
                                                              *std::exchange(m_sTextureData, std::nullopt));
    texture->SetName(m_sTextureName);
    texture->SetAnisotropy(m_nAnisoLevel);
    texture->SetSmooth(m_smooth);
    texture->SetRepeat(m_repeat);
    TextureManager::Inst->CreateEngineTexture(texture, m_nHandle, m_sTextureName);
    // Set only after registration, so `Destroy` leaves the manager alone when a call above has
    // thrown.
    m_registered = true;
    m_tResult = texture;
}

}  // namespace LightQz
