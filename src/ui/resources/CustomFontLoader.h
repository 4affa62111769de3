#pragma once

#include <string>
#include <vector>

#include "resources/loaders/ResourceLoaderBase.h"
#include "ui/language/FontData.h"

namespace LightQz {

/// Reads the pre-rendered fonts of a font resource, and the one texture that they share.
class CustomFontLoader : public ResourceLoaderBase {
public:
    /// `TextureManager` will own the texture under `handle`, the id of the resource.
    CustomFontLoader(std::string resourceName, RuvoStream* stream, int32_t handle)
        : ResourceLoaderBase(std::move(resourceName), stream), m_nHandle(handle) {}

    std::vector<FontData>& Fonts() { return m_vFont; }

protected:
    int32_t EndToken() const override { return FLAG_CUSTOMFONT_END_TOKETN; }
    bool ParseAtOnce() const override { return true; }
    /// Any token starts a data record, whose fonts are appended.
    void _Parse(int32_t token) override;

private:
    FontData _ReadFont();
    static runtime::Glyph ReadCharacterInfo(RuvoStream& stream);

    int32_t m_nHandle;
    std::vector<FontData> m_vFont;
};

/// Reads the entries of a font configuration resource.
class FontConfigLoader : public ResourceLoaderBase {
public:
    using ResourceLoaderBase::ResourceLoaderBase;

    std::vector<FontConfigData>& GetConfigDatas() { return m_vConfigData; }

protected:
    int32_t EndToken() const override { return FLAG_CUSTOMFONT_END_TOKETN; }
    bool ParseAtOnce() const override { return true; }
    /// Any token starts a data record, which replaces the entries read so far.
    void _Parse(int32_t token) override;

private:
    std::vector<FontConfigData> m_vConfigData;
};

}  // namespace LightQz
