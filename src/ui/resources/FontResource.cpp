/*
 * Supplies fonts in two forms: one runtime font handed over through SetSceneNode, or font data
 * parsed from a stream, from which InstantiateSceneNode builds runtime fonts on demand and caches
 * them by requested size. SetFontSize has to be called before the instantiation that it should
 * affect. Fonts of both forms are announced to CustomFontManager, which is also told when the
 * resource is unloaded. The platform decides at creation which subclass, and so which form, is
 * used.
 */
#include "ui/resources/FontResource.h"

#include "data/render/TextureManager.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/EnginePlatform.h"
#include "ui/language/CustomFontManager.h"
#include "ui/resources/CustomFontLoader.h"

namespace LightQz {

void FontResource::SetSceneNode(runtime::Object* obj) {
    if (auto* font = dynamic_cast<runtime::Font*>(obj); font != nullptr && !m_font) {
        m_font = font;
        CustomFontManager::Inst->AddFont(font->Name(), 0, font, *this);
    }
}

bool FontResource::LoadCustom() {
    if (!HasData()) {
        return false;
    }
    CustomFontLoader loader(Row().name(), m_Streamdata.get(), ResID());
    loader.ProceedParsing(0, 0);
    m_vFont = std::move(loader.Fonts());
    if (m_vFont.empty()) {
        LDebug::Error("font num is 0: " + GetOrgName());
    }
    return !m_vFont.empty();
}

// Takes the first entry that accepts the requested size, or else the very first entry, with a
// warning. The list must not be empty, which InstantiateSceneNode checks before it builds a font.
const FontData& FontResource::ChooseFontData() const {
    if (m_iSize != 0) {
        for (const FontData& data : m_vFont) {
            if (data.CheckSize(m_iSize)) {
                return data;
            }
        }
        LDebug::Warning(mTemplateName + " Use defualt font because can not get font: ", GetOrgName(),
                        ", size: " + std::to_string(m_iSize), 2);
    }
    return m_vFont.front();
}

runtime::Object* FontResource::InstantiateSceneNode(eCullLayerDefine layer) {
    Resource::InstantiateSceneNode(layer);
    // A font that was set by SetSceneNode takes precedence over parsed data.
    if (m_font || m_vFont.empty()) {
        return m_font.Get();
    }
    // The key is the requested size, not the size of the chosen data, so two sizes that both fall
    // back get two fonts made from the same first entry. The lookup inserts an empty reference for
    // a new size, which is then filled in place.
    runtime::Ref<runtime::Font>& font = m_mapFont[m_iSize];
    if (!font) {
        constexpr int32_t kFontShaderId = 33205;
        const FontData& data = ChooseFontData();
        auto* material = runtime::Make<runtime::Material>(ShaderManager::Inst->GetShader(kFontShaderId));
        material->SetMainTexture(data.tex.Get());
        font = runtime::Font::FromGlyphs(data.fontName, material, data.vInfo, data.fontSize, data.fontSize);
        font->SetNames(data.fontNames);
        CustomFontManager::Inst->AddFont(data.fontName, m_iSize, font.Get(), *this);
    }
    return font.Get();
}

void FontResource::_DestoryRes() {
    // Without bytes or a bundle as the source, the font is just let go below and not destroyed
    // here.
    if (IsLoadBytes() || IsLoadAssetBundle()) {
        runtime::Destroy(m_font.Get());
    }
    m_font = nullptr;
    m_mapFont.clear();
    m_vFont.clear();
    // A file that turned out to be damaged may have registered its texture too.
    TextureManager::Inst->RemoveInnerTexture(ResID());
    CustomFontManager::Inst->OnFontResUnLoad(*this);
}

bool NativeFontResource::IsLoadAssetBundle() const {
    return !GlobalConfig::UseDevelop();
}

bool NativeWebglFontResource::IsLoadBytes() const {
    return !GlobalConfig::s_FontLoadABForWebGl && !GlobalConfig::UseDevelop();
}

bool NativeWebglFontResource::IsLoadAssetBundle() const {
    return GlobalConfig::s_FontLoadABForWebGl;
}

bool LightQzFontResource::IsLoadBytes() const {
    return !GlobalConfig::UseDevelop();
}

std::shared_ptr<Resource> FontResourceManager::CreateResource(const std::shared_ptr<ResInfo>& resInfo) {
    switch (PlatformDefine::EngineRuntimePlatform()) {
        case eEnginePlatform::eFlash:
        case eEnginePlatform::eWebGLWindows:
        case eEnginePlatform::eWebGLAndroid:
        case eEnginePlatform::eWebGLIOS: return Resource::Make<LightQzFontResource>(resInfo);
        case eEnginePlatform::eWebGLNative: return Resource::Make<NativeWebglFontResource>(resInfo);
        default: return Resource::Make<NativeFontResource>(resInfo);
    }
}

}  // namespace LightQz
