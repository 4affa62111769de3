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

/// The FreeType faces from which a `Font` rasterises: its own, the bold and italic faces of its family, and installed
/// fallback fonts for characters that these lack.
class FontFaces {
public:
    /// Opens a file or a family. A missing one is logged once and replaced by the system's default.
    static std::unique_ptr<FontFaces> Open(std::string_view fileOrFamily);
    /// Throws ParseError.
    static std::unique_ptr<FontFaces> FromBytes(std::vector<uint8_t> file);

    struct Bitmap {
        Image image;  // White, with the coverage in alpha. It is empty for a space.
        int32_t minX = 0, maxY = 0;
        int32_t advance = 0;
    };
    /// Rasterises the character with a transparent border of `border` pixels. Returns false if no font has it.
    bool Draw(char32_t character, int32_t size, FontStyle style, int32_t border, Bitmap& bitmap);
    bool Has(char32_t character) { return Find(character, FontStyle::Normal) != nullptr; }

    int32_t LineHeight(int32_t size) const;
    int32_t Ascent(int32_t size) const;

private:
    using Face = std::shared_ptr<FT_FaceRec_>;

    std::vector<Face>& Faces(FontStyle style);
    FT_FaceRec_* Find(char32_t character, FontStyle style);

    std::vector<uint8_t> file_;               // It must outlive the face that reads it.
    std::string family_;                      // Empty for a font that was loaded from a file.
    std::array<std::vector<Face>, 4> faces_;  // For each style, the font's own face and then the fallbacks.
    std::unordered_set<char32_t> missing_;
};

}  // namespace runtime
