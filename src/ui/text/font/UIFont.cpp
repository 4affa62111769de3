/*
 * Answers what a label needs to draw text in a font: sizes, the glyph image, the material and the
 * symbols. Most accessors first go to the end of the replacement chain through Effective(), while
 * symbol editing and loading work on the object itself. The sprite, its UV area and the shader
 * tests are worked out on first use and kept; MarkAsChanged drops the sprite and makes the labels
 * take the font again. Loading has two steps: UnSerializable reads the record with its resource
 * ids, and ConstructRefResource turns those ids into objects.
 */
#include "ui/text/font/UIFont.h"

#include <algorithm>

#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "resources/core/Resource.h"
#include "resources/loaders/RelatedResources.h"
#include "runtime/core/Numbers.h"
#include "runtime/scene/Node.h"
#include "runtime/text/Font.h"
#include "ui/core/WgtMath.h"
#include "ui/core/image/ShaderName.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/text/UILabel.h"

// The header declares this instantiation extern, so other files link against the definition made
// here.
template const runtime::Type& runtime::TypeOf<LightQz::UIFont>();

namespace LightQz {

static const runtime::Described<UIFont> describedUIFont;

// The glyphs of a bitmap font.

BMFont* UIFont::bmFont() {
    UIFont& font = Effective();
    // The flag decides, not the content: glyph data that is still empty gives a pointer too.
    return font.mHasFont ? &font.mFont : nullptr;
}

void UIFont::SetbmFont(BMFont value) {
    UIFont& font = Effective();
    font.mFont = std::move(value);
    font.mHasFont = true;
}

int UIFont::texWidth() {
    const BMFont* glyphs = bmFont();
    // The fallback of 1 keeps a division by the width defined when there is no glyph data.
    return glyphs != nullptr ? glyphs->texWidth() : 1;
}

void UIFont::SettexWidth(int value) {
    if (BMFont* glyphs = bmFont()) {
        glyphs->SettexWidth(value);
    }
}

int UIFont::texHeight() {
    const BMFont* glyphs = bmFont();
    return glyphs != nullptr ? glyphs->texHeight() : 1;
}

void UIFont::SettexHeight(int value) {
    if (BMFont* glyphs = bmFont()) {
        glyphs->SettexHeight(value);
    }
}

bool UIFont::isValid() const {
    return mDynamicFont || mFont.isValid();
}

int UIFont::defaultSize() {
    const UIFont& font = Effective();
    // A dynamic font takes precedence over glyph data. On a plain bitmap font, the size stored by
    // SetdefaultSize has no effect here.
    return font.mDynamicFont || !font.mHasFont ? font.mDynamicFontSize : font.mFont.charSize();
}

// The glyph image.

UIAtlas* UIFont::atlas() {
    return Effective().mAtlas.Get();
}

void UIFont::Setatlas(UIAtlas* value) {
    UIFont& font = Effective();
    if (font.mAtlas == value) {
        return;
    }
    font.mAtlas = value;
    font.mPMA.reset();
    if (value != nullptr) {
        font.mMat = value->spriteMaterial();
    }
    // This has to precede the lookup: sprite() searches only while the cache is empty, and would
    // otherwise return the old atlas's sprite and leave mUVRect as it was.
    font.MarkAsChanged();
    // Looking the sprite up sets the area of the glyph image.
    font.sprite();
}

std::string UIFont::spriteName() {
    return Effective().mFont.spriteName();
}

void UIFont::SetspriteName(const std::string& value) {
    if (BMFont* glyphs = bmFont(); glyphs != nullptr && glyphs->spriteName() != value) {
        glyphs->SetspriteName(value);
        Effective().MarkAsChanged();
    }
}

// Searches the atlas only while the cache is empty, first by the stored sprite name, then by the
// font's own name. The result points into the cached copy, so it must not be kept across
// MarkAsChanged.
const UISpriteData* UIFont::sprite() {
    UIFont& font = Effective();
    if (!font.mSprite && font.mAtlas && !font.mFont.spriteName().empty()) {
        const UISpriteData* found = font.mAtlas->GetSprite(font.mFont.spriteName());
        if (found == nullptr) {
            found = font.mAtlas->GetSprite(font.Name());
        }
        if (found != nullptr) {
            font.mSprite = *found;
            UpdateUVRect();
        } else {
            // Forgetting the name stops later calls from repeating a search that failed. The font
            // has no sprite until it is given another name.
            font.mFont.SetspriteName({});
        }
        MarkSymbolsAsChanged();
    }
    return font.mSprite ? &*font.mSprite : nullptr;
}

runtime::Rect UIFont::uvRect() {
    // The sprite() call must come before mUVRect is read, because a first lookup computes that
    // area.
    return atlas() != nullptr && sprite() != nullptr ? Effective().mUVRect : runtime::Rect{0, 0, 1, 1};
}

void UIFont::SetuvRect(runtime::Rect value) {
    UIFont& font = Effective();
    if (sprite() == nullptr && font.mUVRect != value) {
        font.mUVRect = value;
        font.MarkAsChanged();
    }
}

void UIFont::UpdateUVRect() {
    UIFont& font = Effective();
    const runtime::Texture* image = font.mAtlas ? font.mAtlas->texture() : nullptr;
    if (image == nullptr || !font.mSprite) {
        return;
    }
    const runtime::Rect kept = font.mSprite->PixelRect();
    const runtime::Vec4 padding = font.mSprite->Padding();
    const runtime::Vec2 fullSize = font.mSprite->SizeWith(padding);
    // Moves the origin back over the padding. A sprite kept at (40, 60) with padding.x 4 and
    // padding.w 6 gives an area that starts at (36, 54).
    font.mUVRect = WgtMath::ConvertToTexCoords({kept.x - padding.x, kept.y - padding.w, fullSize.x, fullSize.y},
                                               image->Width(), image->Height());
    if (font.mSprite->hasPadding()) {
        // Trim measures against mUVRect, so it can only run after the assignment above.
        Trim();
    }
}

void UIFont::Trim() {
    UIFont& font = Effective();
    const runtime::Texture* image = font.mAtlas ? font.mAtlas->texture() : nullptr;
    if (image == nullptr || !font.mSprite) {
        return;
    }
    const runtime::Rect full = WgtMath::ConvertToPixels(font.mUVRect, image->Width(), image->Height(), true);
    const runtime::Rect kept = font.mSprite->PixelRect();
    // The bounds are relative to the padded area. If that starts at (36, 54) and the kept part is
    // 100 by 50 pixels at (40, 60), the glyphs are trimmed to 4, 6, 104, 56.
    font.mFont.Trim(runtime::RoundToInt(kept.x - full.x), runtime::RoundToInt(kept.y - full.y),
                    runtime::RoundToInt(kept.Right() - full.x), runtime::RoundToInt(kept.Top() - full.y));
}

bool UIFont::UsesSprite(const std::string& name) {
    const auto shows = [&](const BMSymbol& symbol) { return symbol.spriteName == name; };
    // An empty name is refused, as it would match a font or symbol that has no sprite.
    return !name.empty() && (name == spriteName() || std::any_of(symbols().begin(), symbols().end(), shows));
}

// Material.

runtime::Material* UIFont::material() {
    const UIFont& font = Effective();
    if (font.mAtlas) {
        return font.mAtlas->spriteMaterial();
    }
    runtime::Material* dynamic = font.mDynamicFont ? font.mDynamicFont->Material() : nullptr;
    if (!font.mMat) {
        return dynamic;
    }
    // A custom material borrows the dynamic font's texture. Doing this on every call lets a
    // texture that the font has since exchanged reach the material.
    if (dynamic != nullptr && font.mMat != dynamic) {
        font.mMat->SetMainTexture(dynamic->MainTexture());
    }
    return font.mMat.Get();
}

void UIFont::Setmaterial(runtime::Material* value) {
    UIFont& font = Effective();
    if (font.mMat != value) {
        font.mMat = value;
        // Both answers were derived from the old material's shader name.
        font.mPMA.reset();
        font.mPacked.reset();
        font.MarkAsChanged();
    }
}

runtime::Texture2D* UIFont::texture() {
    const runtime::Material* current = material();
    return current != nullptr ? dynamic_cast<runtime::Texture2D*>(current->MainTexture()) : nullptr;
}

bool UIFont::premultipliedAlphaShader() {
    UIFont& font = Effective();
    if (font.mAtlas) {
        return font.mAtlas->premultipliedAlpha();
    }
    // An empty optional means "not asked yet", so the shader name is not searched again until the
    // cache is reset.
    if (!font.mPMA) {
        font.mPMA = ShaderNameContains(material(), kPremultipliedShaderWord);
    }
    return *font.mPMA;
}

bool UIFont::packedFontShader() {
    UIFont& font = Effective();
    if (font.mAtlas) {
        return false;
    }
    if (!font.mPacked) {
        font.mPacked = ShaderNameContains(material(), "Packed");
    }
    return *font.mPacked;
}

// The dynamic font.

runtime::Font* UIFont::dynamicFont() {
    return Effective().mDynamicFont.Get();
}

void UIFont::SetdynamicFont(runtime::Font* value) {
    UIFont& font = Effective();
    if (font.mDynamicFont == value) {
        return;
    }
    if (font.mDynamicFont) {
        // The custom material goes with the old dynamic font, whose texture material() may have
        // put into it.
        Setmaterial(nullptr);
    }
    font.mDynamicFont = value;
    font.MarkAsChanged();
}

void UIFont::SetdynamicFontStyle(runtime::FontStyle value) {
    UIFont& font = Effective();
    // std::exchange stores the new style and returns the old one, so labels are rebuilt only on a
    // real change.
    if (std::exchange(font.mDynamicFontStyle, value) != value) {
        font.MarkAsChanged();
    }
}

runtime::Texture* UIFont::dynamicTexture() {
    // Reads the dynamic font's own material and bypasses mMat.
    const runtime::Material* current = isDynamic() ? dynamicFont()->Material() : nullptr;
    return current != nullptr ? current->MainTexture() : nullptr;
}

// Symbols.

BMSymbol* UIFont::GetSymbol(const std::string& sequence, bool createIfMissing) {
    for (BMSymbol& symbol : mSymbols) {
        if (symbol.sequence == sequence) {
            return &symbol;
        }
    }
    if (!createIfMissing) {
        return nullptr;
    }
    // The new symbol has no sprite name yet; AddSymbol fills it in.
    BMSymbol& symbol = mSymbols.emplace_back();
    symbol.sequence = sequence;
    return &symbol;
}

BMSymbol* UIFont::MatchSymbol(std::u16string_view text, int offset, int textLength) {
    if (offset < 0 || offset >= textLength || std::size_t(offset) >= text.size()) {
        return nullptr;
    }
    // `textLength` is an end position, not a count from `offset`. In "a:)b" with offset 1 and
    // textLength 3, the rest is ":)".
    const std::u16string_view rest = text.substr(offset, textLength - offset);
    // List order decides, not length: if a valid ":)" stands before ":))", the longer one is not
    // reached.
    for (BMSymbol& symbol : mSymbols) {
        const std::u16string_view sequence = symbol.Characters();
        // An empty sequence would match everywhere. The sprite is looked up last, only for a
        // sequence that fits the text.
        if (!sequence.empty() && rest.starts_with(sequence) && symbol.Validate(atlas())) {
            return &symbol;
        }
    }
    return nullptr;
}

void UIFont::AddSymbol(const std::string& sequence, const std::string& sprite) {
    BMSymbol* symbol = GetSymbol(sequence, true);
    symbol->spriteName = sprite;
    // The font's MarkAsChanged resets the symbols of the chain's last font, which may not be this
    // one, so the symbol is reset here as well.
    symbol->MarkAsChanged();
    MarkAsChanged();
}

void UIFont::RemoveSymbol(const std::string& sequence) {
    if (const BMSymbol* symbol = GetSymbol(sequence, false)) {
        // The vector is contiguous, so the pointer difference is the symbol's index.
        mSymbols.erase(mSymbols.begin() + (symbol - mSymbols.data()));
    }
    MarkAsChanged();
}

void UIFont::RenameSymbolBefore(const std::string& before, const std::string& after) {
    if (BMSymbol* symbol = GetSymbol(before, false)) {
        symbol->sequence = after;
        // Needed because the symbol caches its sequence as UTF-16 and would go on matching the old
        // one.
        symbol->MarkAsChanged();
    }
    MarkAsChanged();
}

void UIFont::MarkSymbolsAsChanged() {
    for (BMSymbol& symbol : symbols()) {
        symbol.MarkAsChanged();
    }
}

// Replacement.

void UIFont::DropContent() {
    mPMA.reset();
    mMat = nullptr;
    mDynamicFont = nullptr;
    mFont = {};
    // bmFont() tests this flag, so emptying mFont alone would not make it return null.
    mHasFont = false;
}

bool UIFont::CheckIfRelated(UIFont* a, UIFont* b) {
    if (a == nullptr || b == nullptr) {
        return false;
    }
    if (a->isDynamic() && b->isDynamic()) {
        const std::vector<std::string>&first = a->dynamicFont()->Names(), &second = b->dynamicFont()->Names();
        // Two separate dynamic fonts count as related if their first names agree. The empty checks
        // must come first, since front() needs an element.
        if (!first.empty() && !second.empty() && first.front() == second.front()) {
            return true;
        }
    }
    return a->References(b) || b->References(a);
}

void UIFont::MarkAsChanged() {
    for (UIFont* link = this; link != nullptr; link = link->replacement()) {
        link->mSprite.reset();
    }
    // Every font that is related to one of the chain is related to the chain's end.
    UIFont* last = &Effective();
    for (UILabel* label : runtime::All<UILabel>()) {
        // A label without a bitmap font gives null here, which CheckIfRelated answers with false.
        if (UIFont* used = label->bitmapFont(); label->Enabled() && CheckIfRelated(last, used)) {
            // Going through null puts the label through a font change although it ends with the
            // same font. `used` keeps the pointer in the meantime.
            label->SetbitmapFont(nullptr);
            label->SetbitmapFont(used);
        }
    }
    MarkSymbolsAsChanged();
}

// Loading.

bool UIFont::UnSerializable(RuvoStream& stream) {
    // Passing itself as owner collects the replacements of all depths in this font's mNestedFonts,
    // so one loop in OnNodeDestroyed reaches them.
    ReadRecord(stream, *this, 0);
    return true;
}

void UIFont::ReadRecord(RuvoStream& stream, UIFont& owner, int depth) {
    constexpr int kMaxDepth = 32;
    // The font itself has depth 0, so 32 nested replacements are accepted and the 33rd throws.
    // This bounds the recursion on damaged data.
    if (depth > kMaxDepth) {
        throw OutOfRanceError("The replacements of a font are nested too deeply");
    }
    // The order of the reads is the layout of the record and must not change.
    mUVRect = stream.ReadRect();
    mFont = {};
    mHasFont = true;
    mFont.UnSerializable(stream);
    nAtlasId = stream.ReadInt();
    if (stream.ReadBool()) {
        // mReplacement holds its own reference, so it stays good when deeper records make the
        // owner's list grow.
        mReplacement = owner.mNestedFonts.emplace_back(runtime::Make<UIFont>());
        mReplacement->ReadRecord(stream, owner, depth + 1);
    }
    // Without this, reading a second record would append to the symbols of the first.
    mSymbols.clear();
    for (int32_t left = ReadCountOrZero(stream, 2 * RuvoStream::s_ShortSize); left > 0; --left) {
        mSymbols.emplace_back().UnSerializable(stream);
    }
    mDynamicFontSize = stream.ReadInt();
    nFontId = stream.ReadInt();
    // It still has to be consumed: after a nested record, the stream continues with the rest of
    // the outer one.
    stream.ReadInt();  // This value is reserved.
}

void UIFont::ConstructRefResource(UIFont& other, const RelatedResources& resources) const {
    if (nAtlasId != -1) {
        const std::shared_ptr<Resource> resource = resources.Find(nAtlasId);
        // A missing resource, an object that is not a node and a node without an atlas all end in
        // the error below.
        const auto* node = dynamic_cast<runtime::Node*>(
            resource != nullptr ? resource->InstantiateSceneNodeAndCombine(eCullLayerDefine{}) : nullptr);
        if (UIAtlas* found = node != nullptr ? node->Get<UIAtlas>() : nullptr) {
            other.mAtlas = found;
            other.mMat = found->spriteMaterial();
        } else {
            LDebug::Error("fail to load atlas resource " + std::to_string(nAtlasId));
        }
    }
    // Unlike the atlas, a font resource that is not found is skipped without a message.
    if (const std::shared_ptr<Resource> resource = nFontId != -1 ? resources.Find(nFontId) : nullptr) {
        other.mDynamicFont = dynamic_cast<runtime::Font*>(resource->InstantiateSceneNodeAndCombine(eCullLayerDefine{}));
    }
}

void UIFont::OnNodeDestroyed() {
    for (const runtime::Ref<UIFont>& nested : mNestedFonts) {
        runtime::Destroy(nested.Get());
    }
}

void UIFont::Describe(runtime::TypeInfo<UIFont>& type) {
    DescribeReplacement(type)
        .Name("LightQz.CommonSystem.UICommon.UI.UIFont")
        .Field("mMat", &UIFont::mMat)
        .Field("mUVRect", &UIFont::mUVRect)
        .Field("mFont", &UIFont::mFont)
        .Field("mAtlas", &UIFont::mAtlas)
        .Field("nAtlasId", &UIFont::nAtlasId)
        .Field("mSymbols", &UIFont::mSymbols)
        .Field("mDynamicFont", &UIFont::mDynamicFont)
        .Field("nFontId", &UIFont::nFontId)
        .Field("mDynamicFontSize", &UIFont::mDynamicFontSize)
        .Field("mDynamicFontStyle", &UIFont::mDynamicFontStyle)
        .Message("UpdateUVRect", &UIFont::UpdateUVRect)
        .Message("Trim", &UIFont::Trim)
        .Message("MarkAsChanged", &UIFont::MarkAsChanged);
}

}  // namespace LightQz
