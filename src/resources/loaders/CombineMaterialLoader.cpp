/*
 * Supplies the textures of a material that is read out of a larger asset. LoadSingleTexture picks
 * the format by version: an index into the list passed to the constructor, or a texture section
 * stored inline. Both forms are read from the shared m_stream and fall back to ErrorTexture.
 */
#include "resources/loaders/CombineMaterialLoader.h"

#include <utility>

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {

CombineMaterialLoader::CombineMaterialLoader(std::string resourceName, RuvoStream* stream, bool parseAtOnce,
                                             const Textures& textures)
    : MaterialLoaderBase(std::move(resourceName), stream, parseAtOnce), m_vAllTextures(&textures) {}

void CombineMaterialLoader::Destroy() {
    m_vAllTextures = nullptr;
    for (const auto& loader : m_vTextureLoaders) {
        loader->Destroy();
    }
    m_vTextureLoaders.clear();
    MaterialLoaderBase::Destroy();
}

runtime::Texture* CombineMaterialLoader::LoadSingleTexture() {
    return m_version >= 3 ? ReadListedTexture() : ReadEmbeddedTexture();
}

runtime::Texture* CombineMaterialLoader::ReadListedTexture() {
    const int32_t index = m_stream->ReadInt();
    // With four textures, 0 to 3 are valid. An index of -1 gives the error texture without a log
    // entry, while 4 or -2 is logged as well.
    if (index >= 0 && index < std::ssize(*m_vAllTextures)) {
        return (*m_vAllTextures)[index].Get();
    }
    if (index != -1) {
        LDebug::Error("资源加载出现逻辑错误，合并资源" + m_sResourceName + "的纹理" + std::to_string(index) + "找不到");
    }
    return ErrorTexture();
}

runtime::Texture* CombineMaterialLoader::ReadEmbeddedTexture() {
    if (!m_stream->ReadBool()) {
        return ErrorTexture();
    }
    auto loader = std::make_unique<TextureLoader>(m_sResourceName, m_stream, ResourceSingleton::Inst->s_nTextureId++);
    // The texture loader works on the same stream, so parsing it here also moves the material past
    // the embedded section.
    loader->ProceedParsing(0, 0);
    runtime::Texture* texture = loader->GetResult();
    if (texture == nullptr) {
        m_bIsVaild = false;  // The texture loader has logged the reason.
        return ErrorTexture();
    }
    // Only a loader that produced a texture is kept, so that Destroy can reach it later.
    m_vTextureLoaders.push_back(std::move(loader));
    return texture;
}

}  // namespace LightQz
