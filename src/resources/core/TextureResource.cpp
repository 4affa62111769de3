#include "resources/core/TextureResource.h"

#include "data/render/TextureManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/EnginePlatform.h"
#include "resources/core/ErrorTextures.h"
#include "resources/loaders/TextureLoader.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

float TextureCacheTime() {
    return GlobalConfig::s_CacheTexture ? 60 : 0;
}

}  // namespace

TextureResource::TextureResource(std::shared_ptr<ResInfo> row) : Resource(std::move(row)) {}

TextureResource::~TextureResource() = default;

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
    return IsLoadBytes() ? HasData() && ParseSection() : IsLoaded();
}

void TextureResource::LoadCustomByParallel(const runtime::Value& /*state*/) {
    if (!HasData()) {
        runtime::Log::Error("纹理资源数据空，请检查资源" + Row().name());
    }
    if (!LoadCustom()) {
        LogDamaged();
    }
}

bool TextureResource::ParseSection() {
    m_textureLoader = std::make_unique<TextureLoader>(GetOrgName(), m_Streamdata.get(), ResID());
    try {
        m_textureLoader->ProceedParsing(0, 0);
    } catch (...) {
        runtime::Log::Caught("Parsing " + name());
    }
    return m_textureLoader->IsComplete();
}

void TextureResource::OnLoaded(int32_t nUseData) {
    // The loader is not needed afterwards, because `_DestoryRes` removes the texture that it registers.
    const std::unique_ptr<TextureLoader> loader = std::move(m_textureLoader);
    if (loader != nullptr && !m_tex2 && PlatformDefine::IsFlashOrWebGL() && !GlobalConfig::UseDevelop()) {
        m_tex2 = loader->GetResult();
    }
    Resource::OnLoaded(nUseData);
}

runtime::Object* TextureResource::InstantiateSceneNode(eCullLayerDefine layer) {
    Resource::InstantiateSceneNode(layer);
    return m_tex2.Get();
}

void TextureResource::_DestoryRes() {
    m_tex2 = nullptr;
    m_textureLoader = nullptr;
    TextureManager::Inst->RemoveInnerTexture(ResID());  // The error texture is not registered under this id.
}

TextureResourceManager::TextureResourceManager()
    : ResourceManagerOf(eResType::eTex, "tex", AutoUnload::Yes, TextureCacheTime()) {}

UITextureResourceManager::UITextureResourceManager()
    : ResourceManagerOf(eResType::eUITex, "uitex", AutoUnload::Yes, TextureCacheTime()) {}

}  // namespace LightQz
