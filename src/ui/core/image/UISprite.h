#pragma once

#include <string>

#include "ui/core/image/UIBasicSprite.h"
#include "ui/core/image/UISpriteData.h"

namespace LightQz {

class UIAtlas;

/// The widget that draws one named sprite of an atlas. Buttons, sprite animations and Lua set its atlas and its sprite
/// name. It draws nothing while the atlas, its texture or the sprite is missing.
class UISprite : public UIBasicSprite {
public:
    UIAtlas* atlas() const;
    /// A sprite without a name takes the atlas's first sprite.
    void Setatlas(UIAtlas* value);
    const std::string& spriteName() const { return mSpriteName; }
    void SetspriteName(const std::string& value);
    bool isValid() { return GetAtlasSprite() != nullptr; }
    /// Returns null if the atlas has no such sprite. The result is valid until the widget next changes.
    const UISpriteData* GetAtlasSprite();
    void SetAtlasSprite(const UISpriteData* sprite);
    /// Lets the global font of the language move the sprite to its own atlas, or back.
    void CallUpdateGlobalUISprite();

    bool fillCenter() const { return centerType != UIEnum::eAdvancedType::eAT_Invisible; }
    void SetfillCenter(bool value);
    // The vertical gradient of the simple and the sliced type.
    bool applyGradient() const { return mApplyGradient; }
    void SetapplyGradient(bool value) { Change(mApplyGradient, value); }
    runtime::Color gradientTop() const { return mGradientTop; }
    void SetgradientTop(runtime::Color value) { SetGradientColor(mGradientTop, value); }
    runtime::Color gradientBottom() const { return mGradientBottom; }
    void SetgradientBottom(runtime::Color value) { SetGradientColor(mGradientBottom, value); }

    runtime::Material* GetMaterial() override;
    runtime::Texture* GetMainTexture() override;
    bool GetPremultipliedAlpha() override;
    float GetPixelSize() override;
    runtime::Vec4 GetBorder() override;
    runtime::Vec4 GetDrawingDimensions() override;
    int GetMinWidth() override;
    int GetMinHeight() override;
    void MakePixelPerfect() override;
    void OnFill(VertexList& verts, UvList& uvs, ColorList& cols) override;

    static void Describe(runtime::TypeInfo<UISprite>& type);

    /// The atlas that the sprite had before the global font moved it to its own.
    runtime::Ref<UIAtlas> repleacedSrcAtlas;
    int nAtlasId = -1;
    /// Set while the global font changes the atlas, so that the change does not call it again.
    bool isUIGlobalState = false;
    /// Such a sprite is never passed to the global font.
    bool isSpriteAnimation = false;

protected:
    void OnInit() override;
    void OnUpdate() override;
    bool FadeGeometry() override;

private:
    void SetGradientColor(runtime::Color& field, runtime::Color value);
    void ForgetSprite();
    /// Returns border and padding together in widget units, or zero for a type that is not sliced.
    runtime::Vec2 FrameSize();

    runtime::Ref<UIAtlas> mAtlas;
    std::string mSpriteName;
    /// A copy of the atlas's entry, since the atlas may replace or sort its list. It counts while mHasSprite is set.
    UISpriteData mSprite;
    /// The atlas's `SpriteVersion` when the copy was made, or 0 if it was not made from the atlas.
    uint64_t mSpriteVersion = 0;
    bool mHasSprite = false;
    bool mSpriteSet = false;
    /// Older data hides the centre with this flag.
    bool mFillCenter = true;
};

/// A sprite that is attached to the world, and takes its scale and height from its distance to the camera.
class LQzSprite : public UISprite {
public:
    LQzSprite();
    static void Describe(runtime::TypeInfo<LQzSprite>& type);

protected:
    void _UseInfo(const LQzAttachFontInfo& info) override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UISprite>();
