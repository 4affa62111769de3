/*
 * Supplies `UIBasicSprite` with the texture, shader, size and pixel rectangle of a sprite, or of
 * the material's texture. Setters that change the sprite, material or shader take the widget off
 * its panel before they store the new value, and then have it added or marked again. The answer
 * about premultiplied alpha is cached, so whatever changes the shader in effect must reset it.
 */
#include "ui/core/image/UI2DSprite.h"

#include <cmath>

#include "ui/core/WgtHelper.h"
#include "ui/core/image/ShaderName.h"

namespace LightQz {

using runtime::Vec2;
using runtime::Vec4;

static const runtime::Described<UI2DSprite> describedUI2DSprite;

runtime::Sprite* UI2DSprite::sprite2D() const {
    return mSprite.Get();
}

void UI2DSprite::Setsprite2D(runtime::Sprite* value) {
    if (mSprite != value) {
        RemoveFromPanel();
        // A switch that was still waiting is dropped, or the next update would replace the sprite
        // set here.
        nextSprite = nullptr;
        mSprite = value;
        CreatePanel();
    }
}

void UI2DSprite::SetfixedAspect(bool value) {
    if (Change(mFixedAspect, value)) {
        // Starts again from the full region, which `OnUpdate` then fits to the image while the
        // flag is set.
        mDrawRegion = {0, 0, 1, 1};
    }
}

runtime::Texture* UI2DSprite::GetMainTexture() {
    // A sprite takes precedence even if its texture is null; the material is not consulted in that
    // case.
    if (mSprite) {
        return mSprite->texture.Get();
    }
    return mMat ? mMat->MainTexture() : nullptr;
}

void UI2DSprite::SetMaterial(runtime::Material* material) {
    if (mMat != material) {
        RemoveFromPanel();
        mPMA.reset();
        mMat = material;
        MarkAsChanged();
    }
}

runtime::Shader* UI2DSprite::GetShader() {
    // The default is stored in `mShader`, so it is looked up once and later calls return the same
    // shader.
    if (!mMat && !mShader) {
        mShader = WgtHelper::DefaultShader();
    }
    return mMat ? mMat->Shader() : mShader.Get();
}

void UI2DSprite::SetShader(runtime::Shader* shader) {
    if (mShader == shader) {
        return;
    }
    RemoveFromPanel();
    mShader = shader;
    // A material's own shader hides `mShader`, so with a material the new value changes neither
    // the cached answer nor the drawing.
    if (!mMat) {
        mPMA.reset();
        MarkAsChanged();
    }
}

bool UI2DSprite::GetPremultipliedAlpha() {
    if (!mPMA) {
        mPMA = ShaderNameContains(GetShader(), kPremultipliedShaderWord);
    }
    return *mPMA;
}

// Geometry.

Vec2 UI2DSprite::ImageSize() {
    if (const runtime::Sprite* sprite = mSprite.Get()) {
        // The trimmed margins are left, bottom, right and top. A 60x40 rectangle with margins (2,
        // 3, 4, 5) was a 66x48 image.
        const Vec4 trimmed = sprite->trimmed;
        return {sprite->rect.width + trimmed.x + trimmed.z, sprite->rect.height + trimmed.y + trimmed.w};
    }
    return SizeOf(*GetMainTexture());
}

Vec2 UI2DSprite::RoundedImageSize() {
    const Vec2 size = ImageSize();
    return {std::nearbyint(size.x), std::nearbyint(size.y)};
}

Vec4 UI2DSprite::RoundedPadding() const {
    const Vec4 padding = mSprite ? mSprite->trimmed : Vec4{};
    return {std::nearbyint(padding.x), std::nearbyint(padding.y), std::nearbyint(padding.z), std::nearbyint(padding.w)};
}

void UI2DSprite::OnUpdate() {
    // The switch comes before the base class's update, so that this update already works with the
    // new sprite.
    if (runtime::Sprite* next = nextSprite.Get()) {
        Setsprite2D(next);
        // `Setsprite2D` returns early when the sprite is the current one, and then leaves this
        // set.
        nextSprite = nullptr;
    }
    UIBasicSprite::OnUpdate();
    if (mFixedAspect && GetMainTexture() != nullptr) {
        const Vec4 padding = RoundedPadding();
        FitAspect(RoundedImageSize() + Vec2{padding.x + padding.z, padding.y + padding.w});
    }
}

Vec4 UI2DSprite::GetDrawingDimensions() {
    // Tiled sprites, and widgets without a sprite, fill the widget's own edges and ignore trimmed
    // margins.
    const bool trim = mSprite && mType != UIEnum::eUISpriteType::eTiled;
    return ApplyDrawRegion(trim ? TrimmedRect(RoundedImageSize(), RoundedPadding()) : LocalEdges(),
                           mFixedAspect ? Vec4{} : ScaledBorder());
}

void UI2DSprite::MakePixelPerfect() {
    UIBasicSprite::MakePixelPerfect();
    if (GetMainTexture() != nullptr) {
        SnapToImage(ImageSize() * mPixelSize);
    }
}

void UI2DSprite::OnFill(VertexList& verts, UvList& uvs, ColorList& cols) {
    if (const runtime::Texture* texture = GetMainTexture()) {
        const Vec2 size = SizeOf(*texture);
        // A sprite can be one part of a larger texture; without a sprite the whole texture is
        // drawn.
        FillPixels(verts, uvs, cols, *texture, mSprite ? mSprite->rect : runtime::Rect{0, 0, size.x, size.y});
    }
}

void UI2DSprite::Describe(runtime::TypeInfo<UI2DSprite>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UI2DSprite")
        .Base<UIBasicSprite>()
        .Field("mSprite", &UI2DSprite::mSprite)
        .Field("mShader", &UI2DSprite::mShader)
        .Field("mBorder", &UI2DSprite::mBorder)
        .Field("mFixedAspect", &UI2DSprite::mFixedAspect)
        .Field("mPixelSize", &UI2DSprite::mPixelSize)
        .Field("nextSprite", &UI2DSprite::nextSprite);
}

}  // namespace LightQz
