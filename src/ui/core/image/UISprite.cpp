/*
 * Turns an atlas and a sprite name into textured geometry. Changing either one drops the widget's
 * private copy of the atlas entry; GetAtlasSprite, or OnFill if it comes first, then looks the
 * name up again and records the atlas's version. The size methods and OnFill work from that copy,
 * so mHasSprite and mSpriteVersion have to stay in step with it. LQzSprite adds the scale and
 * height of a sprite that hangs in the world.
 */
#include "ui/core/image/UISprite.h"

#include <algorithm>

#include "runtime/core/Numbers.h"
#include "runtime/graphics/Texture.h"
#include "runtime/scene/Node.h"
#include "ui/core/WgtMath.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/panel/UIScale.h"
#include "ui/language/UIFontGlobalUtil.h"

template const runtime::Type& runtime::TypeOf<LightQz::UISprite>();

namespace LightQz {

using runtime::Vec2;
using runtime::Vec4;
using UIEnum::eAdvancedType;
using UIEnum::eUISpriteType;

static const runtime::Described<UISprite> describedUISprite;
static const runtime::Described<LQzSprite> describedLQzSprite;

namespace {

// Looks at the front entry and no further: if that one has no name, the result is null even when
// later entries have names.
const UISpriteData* FirstSpriteOf(UIAtlas& atlas) {
    const std::vector<UISpriteData>& sprites = atlas.spriteList();
    return sprites.empty() || sprites.front().name.empty() ? nullptr : &sprites.front();
}

float RoundedPixels(float value) {
    return float(runtime::RoundToInt(value));
}

}  // namespace

// The atlas and the sprite.

UIAtlas* UISprite::atlas() const {
    return mAtlas.Get();
}

void UISprite::Setatlas(UIAtlas* value) {
    if (mAtlas != value) {
        RemoveFromPanel();
        mAtlas = value;
        ForgetSprite();
        if (mSpriteName.empty() && value != nullptr) {
            // This lends the widget the first entry's name. The copy made here has version 0 and
            // is dropped again by SetspriteName below.
            SetAtlasSprite(FirstSpriteOf(*value));
        }
        if (!mSpriteName.empty()) {
            // The name is emptied first, because SetspriteName would otherwise find it equal and
            // skip the reset. That call also reaches the global font, hence the return below.
            SetspriteName(std::exchange(mSpriteName, {}));
            MarkAsChanged();
            return;
        }
    }
    CallUpdateGlobalUISprite();
}

void UISprite::SetspriteName(const std::string& value) {
    if (value.empty() && mSpriteName.empty()) {
        return;
    }
    if (mSpriteName != value) {
        mSpriteName = value;
        ForgetSprite();
        mChanged = true;
    }
    UpdateLocationImg();
    CallUpdateGlobalUISprite();
}

void UISprite::ForgetSprite() {
    mHasSprite = false;
    mSpriteSet = false;
}

const UISpriteData* UISprite::GetAtlasSprite() {
    if (!mSpriteSet) {
        mHasSprite = false;
    }
    if (UIAtlas* source = atlas(); !mHasSprite && source != nullptr) {
        if (const UISpriteData* found = mSpriteName.empty() ? FirstSpriteOf(*source) : source->GetSprite(mSpriteName)) {
            // SetAtlasSprite zeroes the version, so the real one has to be stored after it. If the
            // lookup fails, the name stays and the next call tries again.
            SetAtlasSprite(found);
            mSpriteVersion = source->SpriteVersion();
        }
    }
    return mHasSprite ? &mSprite : nullptr;
}

void UISprite::SetAtlasSprite(const UISpriteData* sprite) {
    mChanged = true;
    mSpriteSet = true;
    mSpriteVersion = 0;
    if (sprite != nullptr) {
        mSprite = *sprite;
        mHasSprite = true;
    }
    // For null, mHasSprite still describes the previous copy here: if there was one, its name is
    // kept, otherwise the name is cleared. The flag therefore gets its final value last.
    if (mHasSprite) {
        mSpriteName = mSprite.name;
    } else {
        mSpriteName.clear();
    }
    mHasSprite = sprite != nullptr;
}

void UISprite::CallUpdateGlobalUISprite() {
    if (!isSpriteAnimation && !isUIGlobalState) {
        UIFontGlobalUtil::UpdateGlobalUISprite(*this);
    }
}

void UISprite::OnInit() {
    // The old flag is used up once: it turns into an invisible centre and goes back to true, so a
    // later OnInit cannot hide a centre that SetfillCenter has shown since.
    if (!std::exchange(mFillCenter, true)) {
        centerType = eAdvancedType::eAT_Invisible;
    }
    UIBasicSprite::OnInit();
    UpdateLocationImg();
}

void UISprite::OnUpdate() {
    UIBasicSprite::OnUpdate();
    // A change reads the sprite again, unless the atlas still has the same sprites.
    if (mChanged || !mSpriteSet) {
        mSpriteSet = true;
        // A copy of version 3 is dropped if the atlas is at 4, and the next lookup is by name.
        // With mSpriteSet true, GetAtlasSprite keeps a copy that passes.
        mHasSprite = mHasSprite && mAtlas && mSpriteVersion == mAtlas->SpriteVersion();
        mChanged = true;
    }
}

bool UISprite::FadeGeometry() {
    return mAtlas && mSpriteVersion == mAtlas->SpriteVersion() && UIBasicSprite::FadeGeometry();
}

// Appearance.

void UISprite::SetfillCenter(bool value) {
    // The comparison is by visibility, so true leaves a visible centre type as it is and replaces
    // just the invisible one.
    if (value != fillCenter()) {
        Change(centerType, value ? eAdvancedType::eAT_Sliced : eAdvancedType::eAT_Invisible);
    }
}

void UISprite::SetGradientColor(runtime::Color& field, runtime::Color value) {
    if (std::exchange(field, value) != value && mApplyGradient) {
        MarkAsChanged();
    }
}

runtime::Material* UISprite::GetMaterial() {
    if (runtime::Material* own = UIBasicSprite::GetMaterial()) {
        return own;
    }
    return mAtlas ? mAtlas->spriteMaterial() : nullptr;
}

runtime::Texture* UISprite::GetMainTexture() {
    return mAtlas ? mAtlas->texture() : nullptr;
}

bool UISprite::GetPremultipliedAlpha() {
    return mAtlas && mAtlas->premultipliedAlpha();
}

float UISprite::GetPixelSize() {
    return mAtlas ? mAtlas->pixelSize() : 1;
}

// Geometry.

Vec4 UISprite::GetBorder() {
    const UISpriteData* sprite = GetAtlasSprite();
    return sprite != nullptr ? sprite->Border() : UIBasicSprite::GetBorder();
}

Vec4 UISprite::GetDrawingDimensions() {
    const Vec4 border = mAtlas ? ScaledBorder() : Vec4{};
    const UISpriteData* sprite = GetAtlasSprite();
    if (sprite == nullptr || mType == eUISpriteType::eTiled) {
        return ApplyDrawRegion(LocalEdges(), border);
    }
    Vec4 padding = sprite->Padding();
    if (const float scale = GetPixelSize(); mType != eUISpriteType::eSimple && scale != 1) {
        padding = padding * scale;
        // Each side is rounded on its own. With paddings of 3 and 5 at scale 0.75, 2.25 becomes 2
        // and 3.75 becomes 4, so a sprite 20 wide counts as 26; its own width is not scaled.
        padding = {RoundedPixels(padding.x), RoundedPixels(padding.y), RoundedPixels(padding.z),
                   RoundedPixels(padding.w)};
    }
    return ApplyDrawRegion(TrimmedRect(sprite->SizeWith(padding), padding), border);
}

Vec2 UISprite::FrameSize() {
    if (!IsNineSliced()) {
        return {};
    }
    const Vec4 border = ScaledBorder();
    const UISpriteData* sprite = GetAtlasSprite();
    const Vec4 padding = sprite != nullptr ? sprite->Padding() : Vec4{};
    const float scale = GetPixelSize();
    // Here the two sides are added before rounding: scaled borders of 6.2 and 6.2 give 12,
    // paddings of 3 and 5 at scale 0.75 give 6, so the frame is 18 wide.
    return {RoundedPixels(border.x + border.z) + RoundedPixels(scale * (padding.x + padding.z)),
            RoundedPixels(border.y + border.w) + RoundedPixels(scale * (padding.y + padding.w))};
}

int UISprite::GetMinWidth() {
    return std::max(RoundUpToEven(FrameSize().x), UIBasicSprite::GetMinWidth());
}

int UISprite::GetMinHeight() {
    return std::max(RoundUpToEven(FrameSize().y), UIBasicSprite::GetMinHeight());
}

void UISprite::MakePixelPerfect() {
    if (!isValid()) {
        return;
    }
    UIBasicSprite::MakePixelPerfect();
    if (const UISpriteData* sprite = GetAtlasSprite(); sprite != nullptr && GetMainTexture() != nullptr) {
        SnapToImage(sprite->SizeWith(sprite->Padding()) * GetPixelSize());
    }
}

void UISprite::OnFill(VertexList& verts, UvList& uvs, ColorList& cols) {
    const runtime::Texture* texture = GetMainTexture();
    // A missing atlas ends here too, since it gives no texture. The lookup below relies on that
    // when it uses mAtlas.
    if (texture == nullptr) {
        return;
    }
    if (!mHasSprite) {
        const UISpriteData* found = mAtlas->GetSprite(mSpriteName);
        if (found == nullptr) {
            return;
        }
        // The entry is copied directly, as SetAtlasSprite would set mChanged again during the
        // fill.
        mSprite = *found;
        mSpriteVersion = mAtlas->SpriteVersion();
        mHasSprite = true;
    }
    const runtime::Rect outer = mSprite.PixelRect();
    const Vec4 border = mSprite.Border();
    // The y axis runs down, so the inner rectangle starts below the top border, which is border.w.
    // An outer rectangle of 100, 50, 40, 30 with borders left 4, bottom 6, right 8 and top 2 gives
    // 104, 52, 28, 22.
    const runtime::Rect inner{outer.x + border.x, outer.y + border.w, outer.width - border.x - border.z,
                              outer.height - border.y - border.w};
    FillRange(verts, uvs, cols, WgtMath::ConvertToTexCoords(outer, texture->Width(), texture->Height()),
              WgtMath::ConvertToTexCoords(inner, texture->Width(), texture->Height()));
}

void UISprite::Describe(runtime::TypeInfo<UISprite>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UISprite")
        .Base<UIBasicSprite>()
        .Field("mAtlas", &UISprite::mAtlas)
        .Field("isUIGlobalState", &UISprite::isUIGlobalState)
        .Field("repleacedSrcAtlas", &UISprite::repleacedSrcAtlas)
        .Field("nAtlasId", &UISprite::nAtlasId)
        .Field("mSpriteName", &UISprite::mSpriteName)
        .Field("mFillCenter", &UISprite::mFillCenter)
        .Field("isSpriteAnimation", &UISprite::isSpriteAnimation)
        .Computed(
            "atlas", [](const UISprite& sprite) { return sprite.mAtlas; },
            [](UISprite& sprite, const runtime::Ref<UIAtlas>& value) { sprite.Setatlas(value.Get()); })
        .Computed("spriteName", &UISprite::spriteName, &UISprite::SetspriteName);
    type.Message("CallUpdateGlobalUISprite", &UISprite::CallUpdateGlobalUISprite);
}

// LQzSprite.

LQzSprite::LQzSprite() {
    m_uiscale = std::make_shared<UIScale>();
}

void LQzSprite::_UseInfo(const LQzAttachFontInfo& info) {
    GetNode().SetActive(info.bShow);
    const float factor = _FontSizeToScale();
    const float size = factor * info.fFontSize;
    runtime::Transform& transform = Transform();
    // Dividing by the widget's size makes the result independent of it: with a factor of 0.5 and a
    // font size of 20, size is 10, and a widget of 40 by 20 gets the scales 0.25 and 0.5, which is
    // 10 by 10.
    transform.SetLocalScale({size / float(mWidth), size / float(mHeight), size});
    const runtime::Vec3 position = transform.LocalPosition();
    // The distance grows with the factor, but the radius is added unscaled; x and z stay as they
    // were.
    transform.SetLocalPosition({position.x, factor * info.fDis + m_fRadius, position.z});
}

void LQzSprite::Describe(runtime::TypeInfo<LQzSprite>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.LQzSprite").Base<UISprite>();
}

}  // namespace LightQz
