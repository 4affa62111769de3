#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "resources/core/ResourceManager.h"
#include "ui/language/FontData.h"

namespace LightQz {

/// A font file: either a dynamic font in a bundle, or pre-rendered fonts of several sizes in the token-stream format.
/// Its content is a `runtime::Font`, which it also registers with `CustomFontManager`. The subclasses choose the form.
class FontResource : public Resource {
public:
    using Resource::Resource;

    void SetSceneNode(runtime::Object* obj) override;
    /// Reads pre-rendered fonts from the stream.
    bool LoadCustom() override;

    /// Selects the pre-rendered font that the next instantiation returns. 0 stands for the first one.
    void SetFontSize(int size) { m_iSize = size; }
    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;
    void ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) override {}
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

    /// The name of the template that asks for the font, for warnings.
    std::string mTemplateName;

protected:
    void _DestoryRes() override;

    runtime::Ref<runtime::Font> m_font;
    std::vector<FontData> m_vFont;

private:
    const FontData& ChooseFontData() const;

    int m_iSize = 0;
    /// The fonts that were built from `m_vFont`, by the size that was asked for.
    std::unordered_map<int, runtime::Ref<runtime::Font>> m_mapFont;
};

/// A dynamic font in a bundle. The bundle stays open, because templates refer to the font by name.
class NativeFontResource : public FontResource {
public:
    using FontResource::FontResource;

    bool IsLoadAssetBundle() const override;
    bool Compress() const override { return false; }
    bool IsLoaded() const override { return bool(m_font); }
    void OnIOEnd() override {}
    bool LoadCustom() override { return true; }
};

/// The font of the native WebGL platform, whose form `GlobalConfig::s_FontLoadABForWebGl` selects.
class NativeWebglFontResource : public FontResource {
public:
    using FontResource::FontResource;

    bool IsLoadBytes() const override;
    bool IsLoadAssetBundle() const override;
    bool Compress() const override { return !IsLoadAssetBundle(); }
    bool IsLoaded() const override { return IsLoadAssetBundle() ? bool(m_font) : !m_vFont.empty(); }
    bool LoadCustom() override { return IsLoadAssetBundle() || FontResource::LoadCustom(); }
};

/// Pre-rendered fonts, for the platforms without a font rasteriser.
class LightQzFontResource : public FontResource {
public:
    using FontResource::FontResource;

    bool IsLoadBytes() const override;
    bool Compress() const override { return true; }
    bool IsLoaded() const override { return !m_vFont.empty(); }
};

/// The manager of fonts, which are never unloaded. It chooses their class by the platform.
class FontResourceManager : public ResourceManager {
public:
    FontResourceManager() : ResourceManager(eResType::eFont, "font", AutoUnload::No, kCacheForever) {}

protected:
    std::shared_ptr<Resource> CreateResource(const std::shared_ptr<ResInfo>& resInfo) override;
};

}  // namespace LightQz
