#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "ui/core/Replaceable.h"
#include "ui/core/image/UISpriteData.h"
#include "ui/text/font/BMFont.h"
#include "ui/text/font/BMSymbol.h"

namespace runtime {
class Font;
enum class FontStyle : int32_t;
class Material;
class Texture;
class Texture2D;
}  // namespace runtime

namespace LightQz {

class RelatedResources;
class UIAtlas;

/// The font of labels: either a bitmap font, whose glyph image is a sprite of an atlas or the texture of a material, or
/// one of the runtime's dynamic fonts. Both kinds may have symbols. A font with a replacement reads and writes the last
/// font of that chain, unless an operation says otherwise.
class UIFont : public Replaceable<UIFont> {
public:
    // The glyphs of a bitmap font.
    /// Null for a font that dropped its own data when it was given a replacement.
    BMFont* bmFont();
    void SetbmFont(BMFont value);
    int texWidth();
    void SettexWidth(int value);
    int texHeight();
    void SettexHeight(int value);
    /// Whether this font itself, not its replacement, has a dynamic font or glyphs.
    bool isValid() const;
    int defaultSize();
    /// Only a dynamic font's size can be set.
    void SetdefaultSize(int value) { Effective().mDynamicFontSize = value; }
    int size() { return defaultSize(); }
    void Setsize(int value) { SetdefaultSize(value); }

    // The glyph image.
    UIAtlas* atlas();
    void Setatlas(UIAtlas* value);
    std::string spriteName();
    void SetspriteName(const std::string& value);
    /// Returns the atlas sprite that is the glyph image, or null.
    const UISpriteData* sprite();
    /// The area of the glyph image in its texture, including the padding.
    runtime::Rect uvRect();
    void SetuvRect(runtime::Rect value);
    /// Recomputes that area from the sprite, and trims the glyphs if the sprite has padding.
    void UpdateUVRect();
    /// Cuts the glyphs to the part of the image that the atlas has kept.
    void Trim();
    /// Whether the sprite is the glyph image or a symbol.
    bool UsesSprite(const std::string& name);

    runtime::Material* material();
    void Setmaterial(runtime::Material* value);
    runtime::Texture2D* texture();
    bool premultipliedAlphaShader();
    bool premultipliedAlpha() { return premultipliedAlphaShader(); }
    /// Whether each colour channel of the texture holds other glyphs.
    bool packedFontShader();

    // The dynamic font.
    bool isDynamic() { return dynamicFont() != nullptr; }
    runtime::Font* dynamicFont();
    void SetdynamicFont(runtime::Font* value);
    runtime::FontStyle dynamicFontStyle() { return Effective().mDynamicFontStyle; }
    void SetdynamicFontStyle(runtime::FontStyle value);
    runtime::Texture* dynamicTexture();

    // Symbols. A pointer to one is valid until a symbol is added or removed.
    bool hasSymbols() { return !symbols().empty(); }
    std::vector<BMSymbol>& symbols() { return Effective().mSymbols; }
    // The others work on this font's own list.
    BMSymbol* GetSymbol(const std::string& sequence, bool createIfMissing);
    /// Returns the first symbol whose sequence starts at `offset`, ends within `textLength` and has a sprite, or null.
    BMSymbol* MatchSymbol(std::u16string_view text, int offset, int textLength);
    void AddSymbol(const std::string& sequence, const std::string& sprite);
    void RemoveSymbol(const std::string& sequence);
    void RenameSymbolBefore(const std::string& before, const std::string& after);

    static bool CheckIfRelated(UIFont* a, UIFont* b);
    /// Drops the cached sprites and rebuilds every label that uses the font.
    void MarkAsChanged();

    /// Reads the font's record. Throws OutOfRanceError if it is damaged.
    bool UnSerializable(RuvoStream& stream);
    /// Gives `other` the atlas and the dynamic font whose resource ids this font has read.
    void ConstructRefResource(UIFont& other, const RelatedResources& resources) const;

    static void Describe(runtime::TypeInfo<UIFont>& type);

protected:
    void OnNodeDestroyed() override;

private:
    friend class Replaceable<UIFont>;

    void DropContent();
    void ReadRecord(RuvoStream& stream, UIFont& owner, int depth);
    void MarkSymbolsAsChanged();

    runtime::Ref<runtime::Material> mMat;
    runtime::Rect mUVRect{0, 0, 1, 1};
    BMFont mFont;
    bool mHasFont = true;
    runtime::Ref<UIAtlas> mAtlas;
    int nAtlasId = -1;
    /// The replacements that were read from this font's record. They have no node, so this font destroys them.
    std::vector<runtime::Ref<UIFont>> mNestedFonts;
    std::vector<BMSymbol> mSymbols;
    runtime::Ref<runtime::Font> mDynamicFont;
    int nFontId = -1;
    int mDynamicFontSize = 16;
    runtime::FontStyle mDynamicFontStyle{};

    // Caches, which are none until they are first needed.
    std::optional<UISpriteData> mSprite;
    std::optional<bool> mPMA, mPacked;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIFont>();
