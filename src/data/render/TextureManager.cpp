/*
 * Keeps engine textures in two maps, resource textures by integer id and render targets by name,
 * and borrowed temporary render textures in a list. A texture enters through a create call, which
 * returns a raw pointer while the container holds the reference, and leaves through a remove or
 * release call that unregisters it first. UnInitSingleton empties all three containers and logs
 * the textures still left in the maps. GlobalConfig::UseDevelop decides whether resource textures
 * are destroyed; render targets ignore it.
 */
#include "data/render/TextureManager.h"

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/SingletonDeclare.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

/// Removes the entry and returns its texture, or null if there is none.
template <class Key>
runtime::Ref<runtime::Texture> Take(runtime::OrderedMap<Key, runtime::Ref<runtime::Texture>>& textures,
                                    const Key& key) {
    runtime::Ref<runtime::Texture> texture;
    if (runtime::Ref<runtime::Texture>* found = textures.Find(key)) {
        // Moves the reference out before Remove erases the slot that found points into; the
        // returned reference keeps the texture alive for the caller to destroy.
        texture = std::move(*found);
        textures.Remove(key);
    }
    return texture;
}

void ReportLeftOver(const runtime::Texture& texture) {
    runtime::Log::Warning("游戏退出未释放贴图--" + texture.Name());
}

}  // namespace

TextureManager::TextureManager()
    : Singleton(false, eSingletonInitDeclare::eTextureSingleton, eSingletonDeclare::eTextureSingleton) {}

runtime::Texture* TextureManager::CreateEngineTexture(runtime::Object* data, int32_t uRenID,
                                                      std::string_view /*name*/) {
    // The cast gives null for a null or non-texture object, and the id is still registered with
    // that null, which UnInitSingleton skips.
    auto* texture = dynamic_cast<runtime::Texture*>(data);
    m_mapNormalTex.Set(uRenID, texture);
    return texture;
}

runtime::Texture* TextureManager::CreateRenderTexture(int32_t w, int32_t h, int32_t nNeedDepth, int32_t /*nFillScreen*/,
                                                      int32_t /*nFillScale*/, const std::string& _name) {
    if (m_mapRenderTex.Contains(_name)) {
        throw runtime::KeyError("The render texture \"" + _name + "\" already exists");
    }
    auto* texture = runtime::Make<runtime::RenderTexture>(w, h, nNeedDepth != 0);
    // The map key and the texture's name must stay equal, because removal by pointer looks the
    // texture up by its Name().
    texture->SetName(_name);
    m_mapRenderTex.Set(_name, texture);
    return texture;
}

void TextureManager::RemoveInnerTexture(int32_t texid) {
    if (texid == 0) {
        return;
    }
    const runtime::Ref<runtime::Texture> texture = Take(m_mapNormalTex, texid);
    if (!GlobalConfig::UseDevelop()) {
        runtime::Destroy(texture.Get());
    }
}

void TextureManager::RemoveInnerTexture(const std::string& texname) {
    if (!texname.empty()) {
        // The temporary reference lives until the end of the statement, so the texture stays valid
        // during Destroy.
        runtime::Destroy(Take(m_mapRenderTex, texname).Get());
    }
}

void TextureManager::RemoveInnerTexture(const runtime::Texture* textrue) {
    if (textrue != nullptr) {
        RemoveInnerTexture(textrue->Name());
    }
}

runtime::RenderTexture* TextureManager::CreateTempRenderTexture(int32_t w, int32_t h, int32_t d,
                                                                runtime::PixelFormat rtf) {
    runtime::RenderTexture* texture = runtime::RenderTexture::GetTemporary(w, h, d != 0, rtf);
    m_listTempRenderTex.Add(texture);
    return texture;
}

void TextureManager::ReleaseTempRenderTexture(runtime::RenderTexture* tex) {
    // Remove succeeds only for a texture that is still tracked, so a second release stops here.
    if (tex != nullptr && m_listTempRenderTex.Remove(tex)) {
        runtime::RenderTexture::ReleaseTemporary(tex);
    }
}

runtime::Texture* TextureManager::GetorCreateRenderTexture(int32_t, int32_t, int32_t, int32_t, int32_t,
                                                           std::string_view) {
    throw AbstractMethodError();
}

void TextureManager::UnInitSingleton() {
    OutputDistortionTexture = nullptr;
    for (const runtime::Ref<runtime::RenderTexture>& texture : m_listTempRenderTex) {
        runtime::RenderTexture::ReleaseTemporary(texture.Get());
    }
    m_listTempRenderTex.Release();

    for (const auto& [id, texture] : m_mapNormalTex) {
        if (!texture) {
            continue;  // registered with an object that is not a texture, or already destroyed
        }
        ReportLeftOver(*texture);
        if (!GlobalConfig::UseDevelop()) {
            runtime::Destroy(texture.Get());
        }
    }
    m_mapNormalTex.Clear();
    // Render targets are destroyed in developer mode too, unlike the resource textures above.
    for (const auto& [name, texture] : m_mapRenderTex) {
        if (texture) {
            ReportLeftOver(*texture);
            runtime::Destroy(texture.Get());
        }
    }
    m_mapRenderTex.Clear();
}

}  // namespace LightQz
