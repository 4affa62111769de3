#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "runtime/graphics/Image.h"
#include "runtime/text/Font.h"

struct FT_FaceRec_;

namespace runtime {

/// The font files that a font draws with: its own, the bold and italic ones of its family, and others of the system for
/// characters that these lack.
class FontFaces {
public:
    /// A file or a family; what is missing is logged once and replaced by the system's default.
    static std::unique_ptr<FontFaces> Open(std::string_view fileOrFamily);
    /// Throws ParseError.
    static std::unique_ptr<FontFaces> FromBytes(std::vector<uint8_t> file);
    static std::vector<std::string> SystemFamilies();

    struct Bitmap {
        Image image;  // white with the character as alpha; empty for a space
        int32_t minX = 0, maxY = 0;
        int32_t advance = 0;
    };
    /// The character with a clear border of `border` pixels; false when no font has it.
    bool Draw(char32_t character, int32_t size, FontStyle style, int32_t border, Bitmap& bitmap);
    bool Has(char32_t character) { return Find(character, FontStyle::Normal) != nullptr; }

    int32_t LineHeight(int32_t size) const;
    int32_t Ascent(int32_t size) const;

private:
    using Face = std::shared_ptr<FT_FaceRec_>;

    std::vector<Face>& Faces(FontStyle style);
    FT_FaceRec_* Find(char32_t character, FontStyle style);

    std::vector<uint8_t> file_;               // must outlive the face that reads it
    std::string family_;                      // empty for a font from a file
    std::array<std::vector<Face>, 4> faces_;  // by style, the font's own first
    std::unordered_set<char32_t> missing_;
};

}  // namespace runtime
