#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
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

/// The metrics of a character, in pixels from the pen position on the baseline with y up, and its area in the texture.
struct Glyph {
    char16_t character = 0;
    int32_t size = 0;
    FontStyle style = FontStyle::Normal;
    int32_t reduction = 1;
    int32_t minX = 0, maxX = 0, minY = 0, maxY = 0;
    int32_t advance = 0;
    Vec2 bottomLeft, bottomRight, topLeft, topRight;  // Texture coordinates.
};

/// A font for labels and other text, whose glyphs are rasterised on demand into one atlas. Glyphs never move until the
/// atlas is full. New glyphs then stay blank until the end of the frame, when room is made for them and `Rebuilt` is
/// raised, so that labels request their glyphs again.
///
/// To keep this rare, glyphs that nobody shows are removed before the atlas is full. Code that keeps texture
/// coordinates beyond a frame must therefore answer `Collecting`.
///
/// Text that is drawn much smaller than its size loses thin strokes, because not every pixel of its glyphs is sampled.
/// It requests them with a `reduction`: their images are then smaller by that factor, with the same metrics. One pixel
/// around such an image is clear, and should be drawn with it.
///
/// A character beyond 16 bits is looked up as a surrogate pair. The high surrogate has an empty glyph, and the low one
/// has the glyph of the most recently requested character with that low surrogate.
class Font final : public Object {
public:
    /// Loads a TrueType or OpenType file, or an installed font family. A missing font is logged once and replaced by
    /// the system's default font.
    static Font* Load(std::string_view fileOrFamily);
    /// Loads a font file from memory. Throws ParseError for invalid data.
    static Font* FromBytes(std::vector<uint8_t> file, std::string_view name);
    /// Makes a bitmap font from stored glyphs, whose image is the main texture of the material.
    static Font* FromGlyphs(std::string_view name, Material* material, std::vector<Glyph> glyphs, int32_t size,
                            int32_t lineHeight);

    /// Rasterises the characters of the text. Those that the font lacks are taken from other installed fonts. A size of
    /// 0 means the font's default size.
    void Request(std::string_view text, int32_t size = 0, FontStyle style = FontStyle::Normal, int32_t reduction = 1);
    /// Returns false if the character is missing or was not requested.
    bool GetGlyph(char16_t character, Glyph& glyph, int32_t size = 0, FontStyle style = FontStyle::Normal) const;
    /// Requests one character and returns its glyph, or null if it is missing. The result is valid until the end of the
    /// frame. Surrogates are found only after their pair was passed to `Request`.
    const Glyph* Find(char16_t character, int32_t size, FontStyle style, int32_t reduction = 1) {
        const uint64_t key =
            uint64_t{uint32_t(size)} << 32 | uint32_t(reduction) << 24 | uint32_t(style) << 16 | character;
        Recent& recent = recent_[(character + uint32_t(size) * 97 + uint32_t(style) * 389) % recent_.size()];
        if (recent.key != key || recent.glyph == nullptr) [[unlikely]] {
            recent = {key, RequestOne(character, size, style, reduction)};
        }
        return recent.glyph;
    }
    bool Has(char16_t character) const;

    /// False for a bitmap font, which has one size and style for all requests.
    bool Dynamic() const { return faces_ != nullptr; }
    /// The names of the typeface, the main one first. Renaming the object does not change them.
    const std::vector<std::string>& Names() const { return names_; }
    void SetNames(std::vector<std::string> names) { names_ = std::move(names); }
    int32_t Size() const { return size_; }
    int32_t LineHeight(int32_t size = 0) const;
    int32_t Ascent(int32_t size = 0) const;
    /// The material's texture object stays the same for the lifetime of the font.
    runtime::Material* Material() const { return material_.Get(); }
    void SetMaterial(runtime::Material* material) { material_ = material; }

    static DelegateList<void(Font&)>& Rebuilt();
    /// Raised before unused glyphs are removed. Handlers pass the texture coordinates that they draw with to `Keep`.
    static DelegateList<void(Font&)>& Collecting();
    void Keep(std::span<const Vec2> coordinates);
    /// Makes room in the atlases that are crowded or full. The frame loop calls it before the cameras render.
    static void RebuildFullAtlases();

    static void Describe(TypeInfo<Font>& type);

    Font();
    ~Font() override;

private:
    enum class CellState : uint8_t { Ready, Blank, Missing };  // Blank means that the atlas was full.
    struct Cell {
        Glyph glyph;
        CellState state = CellState::Ready;
    };

    struct Recent {
        uint64_t key = 0;
        const Glyph* glyph = nullptr;
    };

    static Font* From(std::unique_ptr<FontFaces> faces, std::string_view name);
    int32_t UsedSize(int32_t size) const;
    const Glyph* Stored(char16_t character, int32_t size, FontStyle style, int32_t reduction) const;
    const Glyph* RequestOne(char16_t character, int32_t size, FontStyle style, int32_t reduction);
    void Draw(Cell& cell, char32_t character);
    void SetHalves(const Glyph& whole, char32_t character);
    bool MakeRoom();
    void RemoveUnusedGlyphs();

    std::unique_ptr<FontFaces> faces_;
    std::unique_ptr<GlyphAtlas> atlas_;
    std::unordered_map<uint64_t, Cell> cells_;  // The key combines character, size, style and reduction.
    std::vector<std::string> names_;
    std::array<Recent, 1024> recent_;  // A direct-mapped cache of pointers into `cells_`, for `Find`.
    Ref<runtime::Material> material_;
    int32_t size_ = 16;
    int32_t lineHeight_ = 0;  // Only for bitmap fonts.
    int32_t ascent_ = 0;
    bool full_ = false;
    double nextClearTime_ = 0;  // The atlas is not cleared again before this time.
};

}  // namespace runtime
