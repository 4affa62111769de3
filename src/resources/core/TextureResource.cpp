#include "resources/core/TextureResource.h"

#include "data/render/TextureManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/EnginePlatform.h"
#include "resources/core/ErrorTextures.h"

namespace LightQz {
namespace {

float TextureCacheTime() {
    return GlobalConfig::s_CacheTexture ? 60 : 0;
}

}  // namespace

bool TextureResource::Compress() const {
    return Resource::Compress() && PlatformDefine::EngineRuntimePlatform() != eEnginePlatform::eFlash;
}

bool TextureResource::IsLoadAssetBundle() const {
    return !PlatformDefine::IsFlashOrWebGL() &&
           PlatformDefine::EngineRuntimePlatform() != eEnginePlatform::eErrorPlatform;
}

bool TextureResource::IsLoaded() const {
    return static_cast<bool>(m_tex2);
}

void TextureResource::SetSceneNode(runtime::Object* obj) {
    if (!m_tex2 && obj != nullptr) {
        m_tex2 = dynamic_cast<runtime::Texture2D*>(obj);
        TextureManager::Inst->CreateEngineTexture(m_tex2.Get(), ResID(), GetOrgName());
    }
}

void TextureResource::UseError() {
    if (m_tex2) {
        return;
    }
    if (GetResInfo() != nullptr) {
        LDebug::Warning("纹理 " + GetOrgName() + "(", ResID(), ")原纹理加载失败, 使用容错纹理", 2);
    }
    m_tex2 = dynamic_cast<runtime::Texture2D*>(ErrorTextures::GetErrorTex(GlobalConfig::s_PINKERROR));
}

bool TextureResource::LoadCustom() {
    return IsLoaded();
}

runtime::Object* TextureResource::InstantiateSceneNode(eCullLayerDefine layer) {
    Resource::InstantiateSceneNode(layer);
    return m_tex2.Get();
}

void TextureResource::_DestoryRes() {
    m_tex2 = nullptr;
    TextureManager::Inst->RemoveInnerTexture(ResID());  // The error texture is not registered under this id.
}

TextureResourceManager::TextureResourceManager()
    : ResourceManagerOf(eResType::eTex, "tex", AutoUnload::Yes, TextureCacheTime()) {}

UITextureResourceManager::UITextureResourceManager()
    : ResourceManagerOf(eResType::eUITex, "uitex", AutoUnload::Yes, TextureCacheTime()) {}

}  // namespace LightQz
