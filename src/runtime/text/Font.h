#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/graphics/Material.h"

namespace runtime {

class FontFaces;
class GlyphAtlas;

enum class FontStyle : int32_t { Normal = 0, Bold = 1, Italic = 2, BoldAndItalic = 3 };
void Describe(TypeInfo<FontStyle>& type);

/// Where a character stands, in pixels from the pen on the baseline with y up, and where it lies in the texture.
struct Glyph {
    char16_t character = 0;
    int32_t size = 0;
    FontStyle style = FontStyle::Normal;
    int32_t minX = 0, maxX = 0, minY = 0, maxY = 0;
    int32_t advance = 0;
    Vec2 bottomLeft, bottomRight, topLeft, topRight;  // texture coordinates
};

/// Characters drawn on demand into one sheet. Cells never move until the sheet is full; then new characters stay blank
/// until the end of the frame, when the sheet is enlarged or emptied and `Rebuilt` raised, so that labels ask again.
///
/// A character beyond 16 bits is read by its two halves, as texts count it: the first is empty, the second shows the
/// one that was requested last among those with the same second half.
class Font final : public Object {
public:
    /// A TrueType or OpenType file, or a family that the system has. Never null: a missing one is logged once and
    /// replaced by the system's default font.
    static Font* Load(std::string_view fileOrFamily);
    /// From bytes in memory; throws ParseError.
    static Font* FromBytes(std::vector<uint8_t> file, std::string_view name);
    /// A font of stored glyphs on a given image.
    static Font* FromGlyphs(std::string_view name, Material* material, std::vector<Glyph> glyphs, int32_t size,
                            int32_t lineHeight);
    static std::vector<std::string> SystemFonts();

    /// Makes the characters of the text ready; those that the font lacks come from other fonts of the system. A size of
    /// 0 is the font's own.
    void Request(std::string_view text, int32_t size = 0, FontStyle style = FontStyle::Normal);
    /// False when the character is missing or was not requested.
    bool GetGlyph(char16_t character, Glyph& glyph, int32_t size = 0, FontStyle style = FontStyle::Normal) const;
    bool Has(char16_t character) const;

    /// False for a font of stored glyphs, which has one size and style for all requests.
    bool Dynamic() const { return faces_ != nullptr; }
    int32_t Size() const { return size_; }
    int32_t LineHeight(int32_t size = 0) const;
    int32_t Ascent(int32_t size = 0) const;
    /// Its texture object stays the same as long as the font lives.
    runtime::Material* Material() const { return material_.Get(); }
    void SetMaterial(runtime::Material* material) { material_ = material; }

    static DelegateList<void(Font&)>& Rebuilt();
    /// Step 9 of the frame.
    static void RebuildFullAtlases();

    static void Describe(TypeInfo<Font>& type);

    Font();
    ~Font() override;

private:
    enum class CellState : uint8_t { Ready, Blank, Missing };  // blank: the sheet was full
    struct Cell {
        Glyph glyph;
        CellState state = CellState::Ready;
    };

    static Font* From(std::unique_ptr<FontFaces> faces, std::string_view name);
    int32_t UsedSize(int32_t size) const;
    void Draw(Cell& cell, char32_t character);
    void SetHalves(const Glyph& whole, char32_t character);
    bool MakeRoom();

    std::unique_ptr<FontFaces> faces_;
    std::unique_ptr<GlyphAtlas> atlas_;
    std::unordered_map<uint64_t, Cell> cells_;  // by character, size and style
    Ref<runtime::Material> material_;
    int32_t size_ = 16;
    int32_t lineHeight_ = 0;  // of stored glyphs
    int32_t ascent_ = 0;
    bool full_ = false;
    double nextClearTime_ = 0;  // it is not emptied again before
};

}  // namespace runtime
