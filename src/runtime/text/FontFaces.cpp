/*
 * Finds fonts through fontconfig and draws single characters with FreeType. Open and FromBytes put
 * one face into the list for the normal style, and the rest of the class relies on it being there.
 * Faces fills the list of another style on first use, and Find searches that list and appends a
 * system font for a character that it lacks. Draw renders with the face that Find returns and
 * imitates bold or italic where that face has none.
 */
#include "runtime/text/FontFaces.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_SYNTHESIS_H

#include <algorithm>
#include <cmath>

#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace runtime {

namespace {

constexpr const char* kLanguage = "zh-cn";  // whose forms of shared characters are drawn

FT_Library Library() {
    // Made on first use and kept until the process ends, so a face can be closed at any time. If
    // the start throws, the next call tries again.
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made) != 0) {
            throw ApplicationError("FreeType does not start.");
        }
        return made;
    }();
    return library;
}

std::shared_ptr<FT_FaceRec_> Own(FT_Face face) {
    // Shared, because one face may stand in the lists of several styles; the last owner closes it.
    return {face, [](FT_Face last) { FT_Done_Face(last); }};
}

/// Null when the file is no font that can be drawn at any size.
std::shared_ptr<FT_FaceRec_> OpenFace(const std::string& file, int index) {
    FT_Face opened = nullptr;
    if (FT_New_Face(Library(), file.c_str(), index, &opened) != 0) {
        return nullptr;
    }
    // Owned before the test, so that a face without outlines is closed on return.
    const auto face = Own(opened);
    return FT_IS_SCALABLE(face) ? face : nullptr;
}

using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;

/// A font of the system.
struct Match {
    std::string file;
    int index = 0;
    std::vector<std::string> families;  // its names, the main one first

    bool Is(std::string_view family) const {
        return std::ranges::any_of(families, [&](const std::string& own) { return text::EqualNoCase(own, family); });
    }
};

bool IsBold(FontStyle style) {
    return (int(style) & int(FontStyle::Bold)) != 0;
}

bool IsItalic(FontStyle style) {
    return (int(style) & int(FontStyle::Italic)) != 0;
}

/// The nearest font there is. An empty family is any, a character of 0 none in particular.
Match FindMatch(const std::string& family, FontStyle style, char32_t character) {
    const Pattern wanted(FcPatternCreate(), &FcPatternDestroy);
    if (!family.empty()) {
        FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
    }
    FcPatternAddString(wanted.get(), FC_LANG, reinterpret_cast<const FcChar8*>(kLanguage));
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, IsBold(style) ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcPatternAddInteger(wanted.get(), FC_SLANT, IsItalic(style) ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    // Draw keeps only coverage, so colour fonts are of no use here.
    FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
    if (character != 0) {
        const std::unique_ptr<FcCharSet, decltype(&FcCharSetDestroy)> set(FcCharSetCreate(), &FcCharSetDestroy);
        FcCharSetAddChar(set.get(), character);
        FcPatternAddCharSet(wanted.get(), FC_CHARSET, set.get());
    }
    // Both substitutions have to come before FcFontMatch, which expects a pattern completed by the
    // configuration and the defaults.
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());

    Match match;
    FcResult result = FcResultNoMatch;
    const Pattern found(FcFontMatch(nullptr, wanted.get(), &result), &FcPatternDestroy);
    FcChar8* text = nullptr;
    if (found == nullptr || FcPatternGetString(found.get(), FC_FILE, 0, &text) != FcResultMatch) {
        return match;
    }
    // The text belongs to the pattern `found`, so it is copied before that is released.
    match.file = reinterpret_cast<const char*>(text);
    // A collection holds several fonts in one file, and this tells which one is meant. It stays 0
    // if the pattern has none.
    FcPatternGetInteger(found.get(), FC_INDEX, 0, &match.index);
    for (int i = 0; FcPatternGetString(found.get(), FC_FAMILY, i, &text) == FcResultMatch; ++i) {
        match.families.emplace_back(reinterpret_cast<const char*>(text));
    }
    return match;
}

}  // namespace

std::unique_ptr<FontFaces> FontFaces::Open(std::string_view fileOrFamily) {
    auto faces = std::make_unique<FontFaces>();
    const std::string name(fileOrFamily);
    // A file that exists but cannot be opened as a scalable font is not an error yet: its name is
    // then tried as a family.
    if (Files::Exists(name)) {
        if (auto face = OpenFace(name, 0)) {
            faces->faces_[0].push_back(std::move(face));
            return faces;
        }
    }
    const Match match = FindMatch(name, FontStyle::Normal, 0);
    auto face = OpenFace(match.file, match.index);
    if (face == nullptr) {
        throw ApplicationError("The system has no font. Install one, such as fonts-wqy-microhei.");
    }
    // The name of the font actually found, not the requested one, so that Faces looks for bold and
    // italic in the family that is drawn. It is not set for a font from a file or from memory,
    // whose other styles then use the normal face.
    faces->family_ = match.families.empty() ? "" : match.families[0];
    if (!name.empty() && !match.Is(name)) {
        Log::ErrorOnce("The font \"" + name + "\" is missing; \"" + faces->family_ + "\" takes its place.");
    }
    faces->faces_[0].push_back(std::move(face));
    return faces;
}

std::unique_ptr<FontFaces> FontFaces::FromBytes(std::vector<uint8_t> file) {
    auto faces = std::make_unique<FontFaces>();
    // FreeType does not copy the bytes but reads them as long as the face is open, so they move
    // into the object before the face is made.
    faces->file_ = std::move(file);
    FT_Face opened = nullptr;
    if (FT_New_Memory_Face(Library(), faces->file_.data(), FT_Long(faces->file_.size()), 0, &opened) != 0) {
        throw ParseError("These bytes are no font.");
    }
    faces->faces_[0].push_back(Own(opened));
    if (!FT_IS_SCALABLE(opened)) {
        throw ParseError("This font has no outlines.");
    }
    return faces;
}

std::vector<FontFaces::Face>& FontFaces::Faces(FontStyle style) {
    std::vector<Face>& faces = faces_[std::size_t(style)];
    if (faces.empty() && !family_.empty()) {
        const Match match = FindMatch(family_, style, 0);
        // The closest match for a style may come from another family. It is then refused, and the
        // normal face serves instead, with Draw imitating the style.
        if (match.Is(family_)) {
            if (Face face = OpenFace(match.file, match.index)) {
                faces.push_back(std::move(face));
            }
        }
    }
    if (faces.empty()) {
        faces.push_back(faces_[0][0]);
    }
    return faces;
}

FT_Face FontFaces::Find(char32_t character, FontStyle style) {
    const bool half = character >= 0xD800 && character < 0xE000;
    // Control characters and lone surrogates have no glyph. A character that was not found before
    // is not searched for again, in whatever style.
    if (character < ' ' || half || missing_.contains(character)) {
        return nullptr;
    }
    std::vector<Face>& faces = Faces(style);
    // The font's own face comes first and the fallbacks follow in the order in which they were
    // needed, so an earlier fallback is reused before the system is searched.
    for (const Face& face : faces) {
        if (FT_Get_Char_Index(face.get(), character) != 0) {
            return face.get();
        }
    }
    const Match match = FindMatch({}, style, character);
    Face face = OpenFace(match.file, match.index);
    if (face == nullptr || FT_Get_Char_Index(face.get(), character) == 0) {
        missing_.insert(character);
        return nullptr;
    }
    faces.push_back(std::move(face));
    return faces.back().get();
}

bool FontFaces::Draw(char32_t character, int32_t size, FontStyle style, int32_t border, Bitmap& bitmap) {
    const FT_Face face = Find(character, style);
    // Hinted in height only: stems stay sharp on the baseline and characters keep their width.
    if (face == nullptr || FT_Set_Pixel_Sizes(face, 0, FT_UInt(size)) != 0 ||
        FT_Load_Char(face, character, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0) {
        return false;
    }
    const FT_GlyphSlot slot = face->glyph;
    // Both changes work on the outline and must precede the rendering. A face that is already bold
    // or italic is left as it is.
    if (IsBold(style) && (face->style_flags & FT_STYLE_FLAG_BOLD) == 0) {
        FT_GlyphSlot_Embolden(slot);
    }
    if (IsItalic(style) && (face->style_flags & FT_STYLE_FLAG_ITALIC) == 0) {
        FT_GlyphSlot_Oblique(slot);
    }
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) {
        return false;
    }
    // The advance is in 64ths of a pixel, and adding 32 rounds it to the nearest: 620 is 9.69
    // pixels and becomes 10.
    bitmap.advance = int32_t((slot->advance.x + 32) >> 6);
    bitmap.minX = slot->bitmap_left;
    bitmap.maxY = slot->bitmap_top;
    bitmap.image = {};
    const int32_t width = int32_t(slot->bitmap.width), height = int32_t(slot->bitmap.rows);
    if (width == 0 || height == 0) {
        // A space has no pixels but a valid advance, so this counts as drawn, with an empty image.
        return true;
    }
    bitmap.image = Image(width + 2 * border, height + 2 * border);
    std::ranges::fill(bitmap.image.pixels, uint8_t(255));
    for (int32_t y = 0; y < bitmap.image.height; ++y) {
        // FreeType's rows run from the top and the image's from the bottom. With a height of 10
        // and a border of 1, y = 1 reads row 9, the lowest, while y = 0 gives 10, which is outside
        // and stays clear.
        const int32_t row = height - 1 - (y - border);  // from the top
        for (int32_t x = 0; x < bitmap.image.width; ++x) {
            const int32_t column = x - border;
            const bool inside = row >= 0 && row < height && column >= 0 && column < width;
            bitmap.image.At(x, y)[3] = inside ? slot->bitmap.buffer[row * slot->bitmap.pitch + column] : 0;
        }
    }
    return true;
}

int32_t FontFaces::LineHeight(int32_t size) const {
    const FT_Face face = faces_[0][0].get();
    return int32_t(std::ceil(float(face->height) * float(size) / float(face->units_per_EM)));
}

// Measured from the same face and rounded in the same way as the line height, for every style.
int32_t FontFaces::Ascent(int32_t size) const {
    const FT_Face face = faces_[0][0].get();
    return int32_t(std::ceil(float(face->ascender) * float(size) / float(face->units_per_EM)));
}

}  // namespace runtime
