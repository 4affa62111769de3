/*
 * Keeps a list of named sprites on one material and answers lookups by name. Most operations first
 * go to `Effective()`, the atlas at the end of the replacement chain, so an atlas that stands for
 * another one reads and changes the other one's data. Names are found through an index into the
 * list, which `MarkSpriteListAsChanged` rebuilds together with a new version number.
 * `MarkAsChanged` is the separate step that makes sprites and fonts take up the atlas again, and
 * `Upgrade` converts the older sprite format on first access.
 */
#include "ui/core/image/UIAtlas.h"

#include <algorithm>

#include "kernel/math/MathEx.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/scene/Node.h"
#include "ui/core/WgtMath.h"
#include "ui/core/image/ShaderName.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/text/font/UIFont.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIAtlas>();

namespace LightQz {

static const runtime::Described<UIAtlas> describedUIAtlas;

// Material.

runtime::Material* UIAtlas::spriteMaterial() const {
    return Effective().material.Get();
}

void UIAtlas::SetspriteMaterial(runtime::Material* value) {
    UIAtlas& atlas = Effective();
    if (!atlas.material) {
        atlas.material = value;
        atlas.mPMA = false;
        return;
    }
    // Users are attached again once with the old material and once with the new one. The cached
    // alpha answer is dropped before the second pass, so that it is worked out from the new
    // shader.
    atlas.MarkAsChanged();
    atlas.material = value;
    atlas.mPMA.reset();
    atlas.MarkAsChanged();
}

runtime::Texture* UIAtlas::texture() const {
    const runtime::Material* current = spriteMaterial();
    return current != nullptr ? current->MainTexture() : nullptr;
}

bool UIAtlas::premultipliedAlpha() {
    UIAtlas& atlas = Effective();
    // The answer is stored in the effective atlas and so is shared by the atlases that lead to it.
    if (!atlas.mPMA) {
        atlas.mPMA = ShaderNameContains(atlas.material.Get(), kPremultipliedShaderWord);
    }
    return *atlas.mPMA;
}

void UIAtlas::SetpixelSize(float value) {
    UIAtlas& atlas = Effective();
    // Clamped before the comparison: setting 10 when the size is already 4 changes nothing and
    // notifies nobody.
    value = MathEx::ClampNumber(value, 0.25f, 4);
    if (atlas.mPixelSize != value) {
        atlas.mPixelSize = value;
        atlas.MarkAsChanged();
    }
}

// Sprites.

const std::vector<UISpriteData>& UIAtlas::spriteList() {
    // Must come first, as data in the older format leaves `mSprites` empty until it is converted.
    Upgrade();
    return Effective().mSprites;
}

void UIAtlas::SetspriteList(std::vector<UISpriteData> value) {
    // Pointers that `GetSprite` returned earlier become invalid here, and the index must be
    // rebuilt to match the new list.
    Effective().mSprites = std::move(value);
    MarkSpriteListAsChanged();
}

const UISpriteData* UIAtlas::GetSprite(const std::string& name) {
    if (name.empty()) {
        return nullptr;
    }
    UIAtlas& atlas = Effective();
    const std::vector<UISpriteData>& list = atlas.spriteList();
    // This catches a list whose length has changed, for instance through the upgrade in
    // `spriteList()`. A rename in place keeps the length, so code that does it must call
    // `MarkSpriteListAsChanged` itself.
    if (atlas.mSpriteIndicesCount != list.size()) {
        MarkSpriteListAsChanged();
    }
    const auto found = atlas.mSpriteIndices.find(name);
    // The pointer leads into the vector. It does not survive growth or replacement of the list,
    // and after sorting it may show another sprite.
    return found != atlas.mSpriteIndices.end() ? &list[found->second] : nullptr;
}

std::optional<std::string> UIAtlas::GetRandomSprite(const std::string& prefix) {
    // A sprite with exactly this name wins over others that begin with it. An empty prefix matches
    // no sprite here but fits all names below, so it draws from the whole atlas.
    if (GetSprite(prefix) != nullptr) {
        return prefix;
    }
    std::vector<std::string> names = GetListOfSprites();
    std::erase_if(names, [&](const std::string& name) { return !name.starts_with(prefix); });
    if (names.empty()) {
        return std::nullopt;
    }
    // The draw includes its upper limit.
    const auto drawn = static_cast<std::size_t>(MathEx::RandomMinMax(0, static_cast<float>(names.size())));
    // With three names the draw lies between 0 and 3, and a draw of exactly 3 is brought back to
    // index 2.
    return names[std::min(drawn, names.size() - 1)];
}

void UIAtlas::MoveSprite(const std::string& name, int dx, int dy) {
    // This call also refreshes the index if needed, which the lookup with `at` below relies on.
    if (GetSprite(name) == nullptr) {
        return;
    }
    UIAtlas& atlas = Effective();
    UISpriteData& entry = atlas.mSprites[atlas.mSpriteIndices.at(name)];
    // The sums wrap around instead of overflowing.
    entry.x = static_cast<int>(int64_t{entry.x} + dx);
    entry.y = static_cast<int>(int64_t{entry.y} + dy);
    // Names and order are unchanged, so the index stays valid and a new version is enough.
    atlas.mSpriteVersion = ++s_nSpriteVersions;
    for (const runtime::Ref<UIPanel>& panel : UIPanel::list()) {
        for (const runtime::Ref<UIWidget>& widget : panel->widgets) {
            auto* sprite = dynamic_cast<UISprite*>(widget.Get());
            // Atlases are compared by their effective atlas, so sprites that use this one through
            // a replacement are updated too.
            if (sprite != nullptr && sprite->spriteName() == name && sprite->atlas() != nullptr &&
                &sprite->atlas()->Effective() == &atlas) {
                sprite->SetAtlasSprite(&entry);
            }
        }
    }
}

void UIAtlas::MarkSpriteListAsChanged() {
    UIAtlas& atlas = Effective();
    atlas.mSpriteIndices.clear();
    for (std::size_t i = 0; i < atlas.mSprites.size(); ++i) {
        // If two sprites share a name, the later one overwrites the earlier and is the one that
        // `GetSprite` finds.
        atlas.mSpriteIndices[atlas.mSprites[i].name] = i;
    }
    atlas.mSpriteIndicesCount = atlas.mSprites.size();
    // The counter is shared by the atlases, so two of them do not get the same number from it one
    // after the other.
    atlas.mSpriteVersion = ++s_nSpriteVersions;
}

void UIAtlas::SortAlphabetically() {
    std::vector<UISpriteData>& list = Effective().mSprites;
    // Sprites with equal names keep their order, so the same duplicate still wins in the index.
    std::stable_sort(list.begin(), list.end(), [](const UISpriteData& a, const UISpriteData& b) {
        return runtime::text::Compare(a.name, b.name) < 0;
    });
    MarkSpriteListAsChanged();
}

std::vector<std::string> UIAtlas::GetListOfSprites() {
    std::vector<std::string> names;
    for (const UISpriteData& sprite : spriteList()) {
        if (!sprite.name.empty()) {
            names.push_back(sprite.name);
        }
    }
    return names;
}

std::vector<std::string> UIAtlas::GetListOfSprites(std::string_view match) {
    std::vector<std::string> names = GetListOfSprites();
    for (const std::string& name : names) {
        // A full match that ignores case ends the search, and the result has the atlas's spelling
        // rather than the caller's.
        if (runtime::text::EqualNoCase(name, match)) {
            return {name};
        }
    }
    const std::vector<std::string> keywords = runtime::text::Split(runtime::text::ToLower(match), " ");
    // A name must contain every keyword, in whatever order: "btn red" keeps "Red_Btn_01" and drops
    // "btn_blue".
    std::erase_if(names, [&](const std::string& name) {
        const std::string lower = runtime::text::ToLower(name);
        return std::any_of(keywords.begin(), keywords.end(),
                           [&](const std::string& keyword) { return lower.find(keyword) == std::string::npos; });
    });
    return names;
}

bool UIAtlas::Upgrade() {
    UIAtlas& atlas = Effective();
    // Converts just once, while the new list is empty and the older one is not. Without a material
    // it waits, because the texture's size is needed for texture coordinates.
    if (!atlas.mSprites.empty() || atlas.sprites.empty() || !atlas.material) {
        return false;
    }
    const runtime::Texture* image = texture();
    // A material without a texture is treated as 512x512.
    const int width = image != nullptr ? image->Width() : 512;
    const int height = image != nullptr ? image->Height() : 512;
    const auto inPixels = [&](runtime::Rect rect) {
        return atlas.mCoordinates == UIEnum::eCoordinates::eTexCoords
                   ? WgtMath::ConvertToPixels(rect, width, height, true)
                   : rect;
    };

    using runtime::RoundToInt;
    for (const UIAtlasSprite& old : atlas.sprites) {
        // The border is the gap between the two rectangles. An outer one at (10, 20) of 100x50 and
        // an inner one at (15, 28) of 80x30 give 5 on the left, 12 at the bottom, 15 on the right
        // and 8 at the top.
        const runtime::Rect outer = inPixels(old.outer), inner = inPixels(old.inner);
        UISpriteData& sprite = atlas.mSprites.emplace_back();
        sprite.name = old.name;
        sprite.SetRect(RoundToInt(outer.x), RoundToInt(outer.y), RoundToInt(outer.width), RoundToInt(outer.height));
        // The older padding is a fraction of the outer size: 0.1 of a width of 50 becomes 5
        // pixels.
        sprite.SetPadding(RoundToInt(old.paddingLeft * outer.width), RoundToInt(old.paddingBottom * outer.height),
                          RoundToInt(old.paddingRight * outer.width), RoundToInt(old.paddingTop * outer.height));
        // Pixel rows count downwards, so the larger y is the bottom edge.
        sprite.SetBorder(RoundToInt(inner.x - outer.x), RoundToInt(outer.Top() - inner.Top()),
                         RoundToInt(outer.Right() - inner.Right()), RoundToInt(inner.y - outer.y));
    }
    // With the older list empty, later calls return at the first test.
    atlas.sprites.clear();
    return true;
}

// Replacement.

bool UIAtlas::CheckIfRelated(const UIAtlas* a, const UIAtlas* b) {
    // The relation holds in either direction, and null is related to nothing.
    return a != nullptr && b != nullptr && (a->References(b) || b->References(a));
}

void UIAtlas::MarkAsChanged() {
    // Every atlas that is related to one of the chain leads to the chain's end.
    const UIAtlas* last = &Effective();
    for (UISprite* sprite : runtime::All<UISprite>()) {
        if (UIAtlas* used = sprite->atlas(); CheckIfRelated(last, used)) {
            // Detaching first makes the next call a real change of atlas instead of setting the
            // value that is already there.
            sprite->Setatlas(nullptr);
            sprite->Setatlas(used);
        }
    }
    // A font rebuilds its labels when its atlas is set.
    for (UIFont* font : runtime::Loaded<UIFont>()) {
        if (UIAtlas* used = font->atlas(); CheckIfRelated(last, used)) {
            font->Setatlas(nullptr);
            font->Setatlas(used);
        }
    }
}

// `sprites` and `mCoordinates` stay described because `Upgrade` needs them to read older data.
void UIAtlas::Describe(runtime::TypeInfo<UIAtlas>& type) {
    DescribeReplacement(type)
        .Name("LightQz.CommonSystem.UICommon.UI.UIAtlas")
        .Field("material", &UIAtlas::material)
        .Field("nMatId", &UIAtlas::nMatId)
        .Field("mSprites", &UIAtlas::mSprites)
        .Field("mPixelSize", &UIAtlas::mPixelSize)
        .Field("mCoordinates", &UIAtlas::mCoordinates)
        .Field("sprites", &UIAtlas::sprites)
        .Message("MarkSpriteListAsChanged", &UIAtlas::MarkSpriteListAsChanged)
        .Message("SortAlphabetically", &UIAtlas::SortAlphabetically)
        .Message("MarkAsChanged", &UIAtlas::MarkAsChanged);
}

}  // namespace LightQz
