#pragma once

#include <string>
#include <vector>

#include "objects/overlays/images/Image3DElement.h"
#include "objects/overlays/text/UICombineWordData.h"
#include "runtime/text/Font.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

/// One glyph of a world-space text.
struct Image3DCharacter {
    /// Adds the glyph's quad, for a text whose pen starts at `anchor`. The y that it writes runs down the screen.
    void CollectData(UICombineWordDataCollection& collection, runtime::Vec2 anchor, runtime::Color color) const;

    runtime::Glyph m_info;
    float X = 0;  // the position of the pen
};

/// A single line of text on a panel, with an optional outline. Its anchor is the start of the baseline.
/// `Image3DTextManager` creates it, gives it its font and draws it.
class Image3DText final : public Image3DElement {
public:
    // The text is laid out as soon as it has both a string and a font.
    void SetText(std::string text, int32_t fontSize, runtime::FontStyle style);
    void SetFont(runtime::Font* font);
    const std::string& GetText() const { return mText; }
    /// Only `eNone` and `eOutline` are supported. The distance is the width of the outline in pixels.
    void SetEffectStyle(UIEnum::eEffect effect, runtime::Vec2 distance, runtime::Color color);
    runtime::Color TextColor() const { return mColor; }
    void SetTextColor(runtime::Color color) { mColor = color; }
    /// The extra pixels after each character, from the next layout on.
    int32_t SpacingX() const { return mSpacingX; }
    void SetSpacingX(int32_t spacing) { mSpacingX = spacing; }

    /// An estimate from the number of characters. It is computed once and does not follow later changes.
    int32_t Width();
    int32_t Height() const;

    /// Lays the text out again.
    void CreateAllImage();
    void Update(float /*dTime*/) override { mAnchor = Anchor(); }
    void CollectData(UICombineWordDataCollection& collection) const;
    /// Removes the glyphs, after which the manager drops the text. The settings stay.
    void Destroy() override;

private:
    friend class Image3DTextManager;

    runtime::Ref<runtime::Font> mFont;
    std::string mText;
    std::vector<Image3DCharacter> mImage3Ds;
    int32_t mFontSize = 16;
    int32_t mSpacingX = 0;
    runtime::FontStyle mfontStyle = runtime::FontStyle::Normal;
    runtime::Color mColor = runtime::kBlack;
    UIEnum::eEffect mEffectStyle = UIEnum::eEffect::eNone;
    runtime::Vec2 mEffectDistance{1, 1};
    runtime::Color mEffectColor = runtime::kBlack;
    runtime::Vec2 mAnchor;
    int32_t mWidth = 0;  // 0 until it has been estimated
    bool mDestroyed = false;
};

}  // namespace LightQz
