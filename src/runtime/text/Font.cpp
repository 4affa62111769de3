/*
 * Turns characters into glyphs with metrics and an area in an atlas texture. Request draws each
 * new combination of character, size, style and reduction once and stores it in `cells_`, where
 * the lookups find it. If the atlas has no room, the cell stays blank and the font joins a shared
 * list, which RebuildFullAtlases works through: it removes unused glyphs, then enlarges or clears
 * the atlas, and raises Rebuilt so that texts request their glyphs again. A bitmap font has
 * neither faces nor atlas and gets its cells when it is made. `recent_` points into `cells_`, so
 * whatever erases cells must empty it too.
 */
#include "runtime/text/Font.h"

#include <algorithm>

#include "runtime/core/Clock.h"
#include "runtime/core/Text.h"
#include "runtime/text/FontFaces.h"
#include "runtime/text/GlyphAtlas.h"

namespace runtime {

static const Described<Font> describedFont;
static const Described<FontStyle> describedStyle;

namespace {

constexpr int32_t kBorder = 1;         // clear pixels around each character, for smooth sampling
constexpr int32_t kReducedBorder = 2;  // One of them is drawn with the character.
constexpr int32_t kLargestSize = 1000;
// The atlas is cleared at most this often. The texts of one frame may need more than the largest atlas holds, and it
// would then be cleared and filled again in every frame.
constexpr double kRestSeconds = 1;

// The character takes bits 0 to 23, the size 24 to 39, the style 40 to 43 and the reduction the
// rest. An 'A' of size 16 in normal style gives 0x100010000041. `kLargestSize` keeps the size
// within its 16 bits.
uint64_t Key(char32_t character, int32_t size, FontStyle style, int32_t reduction = 1) {
    return uint64_t(character) | uint64_t(size) << 24 | uint64_t(style) << 40 | uint64_t(reduction) << 44;
}

/// Averages the coverage of each square of `factor` by `factor` pixels.
Image Reduced(const Image& image, int32_t factor) {
    // Rounded up, so that a last, partial square is kept: 10 pixels reduced by 4 become 3.
    Image reduced((image.width + factor - 1) / factor, (image.height + factor - 1) / factor);
    std::vector<int32_t> sums(std::size_t(reduced.width) * reduced.height);
    for (int32_t y = 0; y < image.height; ++y) {
        for (int32_t x = 0; x < image.width; ++x) {
            sums[std::size_t(y / factor) * reduced.width + x / factor] += image.At(x, y)[3];
        }
    }
    std::ranges::fill(reduced.pixels, uint8_t(255));
    for (std::size_t i = 0; i < sums.size(); ++i) {
        // Divides by the full square even at the edge, so pixels beyond the image count as clear.
        reduced.pixels[i * 4 + 3] = uint8_t(sums[i] / (factor * factor));
    }
    return reduced;
}

// Drops unknown bits, so that the style stays within 0 to 3, fits its place in the key and can
// serve as an index into the lists of faces.
FontStyle Known(FontStyle style) {
    return FontStyle(int32_t(style) & int32_t(FontStyle::BoldAndItalic));
}

/// Joiners, direction marks and variants: a font without them draws nothing, not a missing character.
bool Unseen(char32_t character) {
    return (character >= 0x200B && character <= 0x200F) || (character >= 0x2060 && character <= 0x2064) ||
           (character >= 0xFE00 && character <= 0xFE0F) || character == 0xFEFF;
}

/// The fonts whose atlas needs room at the end of the frame.
std::vector<Ref<Font>>& CrowdedFonts() {
    static std::vector<Ref<Font>> fonts;
    return fonts;
}

}  // namespace

Font::Font() = default;
Font::~Font() = default;

Font* Font::Load(std::string_view fileOrFamily) {
    return From(FontFaces::Open(fileOrFamily), fileOrFamily);
}

Font* Font::FromBytes(std::vector<uint8_t> file, std::string_view name) {
    return From(FontFaces::FromBytes(std::move(file)), name);
}

Font* Font::From(std::unique_ptr<FontFaces> faces, std::string_view name) {
    Font* font = Make<Font>();
    font->SetName(name);
    font->names_ = {std::string(name)};
    font->faces_ = std::move(faces);
    font->atlas_ = std::make_unique<GlyphAtlas>();
    font->material_ = Make<runtime::Material>(Shader::FindOrStandIn("GUI/Text Shader"));
    font->material_->SetMainTexture(font->atlas_->Texture());
    return font;
}

Font* Font::FromGlyphs(std::string_view name, runtime::Material* material, std::vector<Glyph> glyphs, int32_t size,
                       int32_t lineHeight) {
    Font* font = Make<Font>();
    font->SetName(name);
    font->material_ = material;
    font->size_ = size;
    font->lineHeight_ = lineHeight;
    for (const Glyph& glyph : glyphs) {
        // Filed under size 0 and normal style whatever the glyph itself says, because Stored looks
        // up a bitmap font in that way. If a character occurs twice, the last glyph wins.
        font->cells_[Key(glyph.character, 0, FontStyle::Normal)].glyph = glyph;
        font->ascent_ = std::max(font->ascent_, glyph.maxY);
    }
    return font;
}

// A size of 0 or less means the default size, and 5000 becomes 1000.
int32_t Font::UsedSize(int32_t size) const {
    return size > 0 ? std::min(size, kLargestSize) : size_;
}

void Font::Request(std::string_view text, int32_t size, FontStyle style, int32_t reduction) {
    if (!Dynamic()) {
        return;
    }
    size = UsedSize(size);
    style = Known(style);
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = text::Next(text, position);
        // A known character is not drawn again, even if it is missing or blank. A blank one gets
        // its next chance after its cell was erased at the end of the frame.
        const auto [found, isNew] = cells_.try_emplace(Key(character, size, style, reduction));
        Cell& cell = found->second;
        if (isNew) {
            cell.glyph.character = char16_t(character);
            cell.glyph.size = size;
            cell.glyph.style = style;
            cell.glyph.reduction = reduction;
            Draw(cell, character);
        }
        // Done for known characters too, because another character with the same low surrogate may
        // have replaced the half since. The cells that this adds do not move `cell`, as an
        // unordered_map keeps its elements in place.
        if (character > 0xFFFF && cell.state != CellState::Missing) {
            SetHalves(cell.glyph, character);
        }
    }
}

void Font::Draw(Cell& cell, char32_t character) {
    Glyph& glyph = cell.glyph;
    FontFaces::Bitmap bitmap;
    const int32_t reduction = glyph.reduction;
    // The border is asked for in unreduced pixels: with a reduction of 3, a border of 2 is drawn
    // as 6 and is 2 again after Reduced.
    const int32_t border = reduction > 1 ? kReducedBorder : kBorder;
    if (!faces_->Draw(character, glyph.size, glyph.style, border * reduction, bitmap)) {
        cell.state = Unseen(character) ? CellState::Ready : CellState::Missing;
        return;
    }
    glyph.advance = bitmap.advance;
    // The size of the character alone, unreduced. It is read here because the image may be moved
    // away in the next step.
    const int32_t width = bitmap.image.width - 2 * border * reduction;
    const int32_t height = bitmap.image.height - 2 * border * reduction;
    const Image image = reduction > 1 ? Reduced(bitmap.image, reduction) : std::move(bitmap.image);
    // A space ends here with its advance set. So does a character too large for any atlas: it
    // stays ready, not blank, because making room would not help it.
    if (image.width == 0 || !GlyphAtlas::CanHold(image.width, image.height)) {
        return;
    }
    glyph.minX = bitmap.minX;
    glyph.maxX = bitmap.minX + width;
    glyph.maxY = bitmap.maxY;
    glyph.minY = bitmap.maxY - height;

    int32_t x = 0, y = 0;
    const bool fits = atlas_->Allocate(image.width, image.height, x, y);
    // A font is listed once, and already when its atlas is merely crowded, so that unused glyphs
    // go before one fails to fit.
    if ((!fits || atlas_->IsCrowded()) && std::ranges::count(CrowdedFonts(), Ref<Font>(this)) == 0) {
        CrowdedFonts().push_back(this);
    }
    if (!fits) {
        cell.state = CellState::Blank;
        full_ = true;
        return;
    }
    Texture2D& texture = *atlas_->Texture();
    texture.SetPixels(x, y, image);
    // The area leaves out the border and may end within a pixel: with x = 10, a border of 2, a
    // width of 9 and a reduction of 2, it runs from 12 to 16.5 before the division by the
    // texture's width.
    const auto scale = float(reduction);
    const float left = float(x + border) / float(texture.Width());
    const float right = (float(x + border) + float(width) / scale) / float(texture.Width());
    const float bottom = float(y + border) / float(texture.Height());
    const float top = (float(y + border) + float(height) / scale) / float(texture.Height());
    glyph.bottomLeft = {left, bottom};
    glyph.bottomRight = {right, bottom};
    glyph.topLeft = {left, top};
    glyph.topRight = {right, top};
}

// U+1F600 has the offset 0xF600 and becomes 0xD83D and 0xDE00. The first half has no advance and
// no area, so the pair is drawn and measured once.
void Font::SetHalves(const Glyph& whole, char32_t character) {
    const char32_t offset = character - 0x10000;
    Glyph first;
    first.character = char16_t(0xD800 + (offset >> 10));
    first.size = whole.size;
    first.style = whole.style;
    first.reduction = whole.reduction;
    Glyph second = whole;
    second.character = char16_t(0xDC00 + (offset & 0x3FF));
    for (const Glyph& half : {first, second}) {
        cells_[Key(half.character, whole.size, whole.style, whole.reduction)].glyph = half;
    }
}

// A blank glyph is returned like a ready one: its metrics are right, so text can be laid out, but
// its texture area is empty. Null means missing or not requested.
const Glyph* Font::Stored(char16_t character, int32_t size, FontStyle style, int32_t reduction) const {
    const auto found = cells_.find(Dynamic() ? Key(character, UsedSize(size), Known(style), reduction)
                                             : Key(character, 0, FontStyle::Normal));
    return found == cells_.end() || found->second.state == CellState::Missing ? nullptr : &found->second.glyph;
}

bool Font::GetGlyph(char16_t character, Glyph& glyph, int32_t size, FontStyle style) const {
    const Glyph* stored = Stored(character, size, style, 1);
    if (stored != nullptr) {
        glyph = *stored;
    }
    return stored != nullptr;
}

const Glyph* Font::RequestOne(char16_t character, int32_t size, FontStyle style, int32_t reduction) {
    // Half of a pair is no character that could be drawn, so it is only looked up.
    if (!text::IsSurrogate(character)) {
        Request(text::ToUtf8(character), size, style, reduction);
    }
    return Stored(character, size, style, reduction);
}

bool Font::Has(char16_t character) const {
    return Dynamic() ? faces_->Has(character) : cells_.contains(Key(character, 0, FontStyle::Normal));
}

int32_t Font::LineHeight(int32_t size) const {
    return Dynamic() ? faces_->LineHeight(UsedSize(size)) : lineHeight_;
}

int32_t Font::Ascent(int32_t size) const {
    return Dynamic() ? faces_->Ascent(UsedSize(size)) : ascent_;
}

DelegateList<void(Font&)>& Font::Rebuilt() {
    static DelegateList<void(Font&)> list;
    return list;
}

DelegateList<void(Font&)>& Font::Collecting() {
    static DelegateList<void(Font&)> list;
    return list;
}

void Font::Keep(std::span<const Vec2> coordinates) {
    atlas_->Keep(coordinates);
}

void Font::RemoveUnusedGlyphs() {
    // The handlers call Keep during this notification, before FreeOthers releases the areas that
    // nobody kept.
    Collecting()(*this);
    const bool hasRoom = atlas_->FreeOthers();
    // Blank cells go only if there is room now, so that the next request draws them. Cells without
    // an area, such as spaces, take no room and stay. The others go when their area was released.
    std::erase_if(cells_, [&](const auto& entry) {
        const Cell& cell = entry.second;
        return cell.state == CellState::Blank
                   ? hasRoom
                   : cell.glyph.topRight != Vec2() && !atlas_->IsReserved(cell.glyph.bottomLeft);
    });
    recent_.fill({});
    full_ = full_ && !hasRoom;
}

bool Font::MakeRoom() {
    const int32_t height = atlas_->Texture()->Height();
    if (atlas_->Enlarge()) {
        // The pixels stay where they are while the texture grows in height, so the vertical
        // coordinates shrink: from 256 to 512 rows, 0.5 becomes 0.25.
        const float shrink = float(height) / float(atlas_->Texture()->Height());
        std::erase_if(cells_, [](const auto& entry) { return entry.second.state == CellState::Blank; });
        for (auto& [key, cell] : cells_) {
            Glyph& glyph = cell.glyph;
            for (Vec2* corner : {&glyph.bottomLeft, &glyph.bottomRight, &glyph.topLeft, &glyph.topRight}) {
                corner->y *= shrink;
            }
        }
    } else {
        if (Time::Real() < nextClearTime_) {
            // `full_` stays set, which keeps the font listed for a later frame.
            return false;
        }
        nextClearTime_ = Time::Real() + kRestSeconds;
        atlas_->Clear();
        cells_.clear();
    }
    recent_.fill({});
    full_ = false;
    return true;
}

void Font::RebuildFullAtlases() {
    std::vector<Ref<Font>>& fonts = CrowdedFonts();
    for (std::size_t i = 0; i < fonts.size(); ++i) {
        // A copy, and an index instead of an iterator, because handlers of Rebuilt may request
        // glyphs and so append to this list. Fonts added meanwhile are handled in the same pass.
        const Ref<Font> font = fonts[i];
        // An atlas that was cleared a moment ago has only what the texts of one frame need.
        if (font && Time::Real() >= font->nextClearTime_) {
            const bool wasFull = font->full_;
            font->RemoveUnusedGlyphs();
            // Other removals need no notice, because the glyphs in use have not moved.
            if (wasFull && !font->full_) {
                Rebuilt()(*font);
            }
        }
        // Labels request their glyphs again during the notification, which may fill the atlas once more.
        while (font && font->full_ && font->MakeRoom()) {
            Rebuilt()(*font);
        }
    }
    std::erase_if(fonts, [](const Ref<Font>& font) { return !font || !font->full_; });
}

void Font::Describe(TypeInfo<Font>& type) {
    type.Name("NativeEngine.Font").Property("name", &Font::Name, &Font::SetName);
}

void Describe(TypeInfo<FontStyle>& type) {
    type.Name("NativeEngine.FontStyle")
        .Value("Normal", FontStyle::Normal)
        .Value("Bold", FontStyle::Bold)
        .Value("Italic", FontStyle::Italic)
        .Value("BoldAndItalic", FontStyle::BoldAndItalic);
}

}  // namespace runtime
