#pragma once

#include <optional>

#include "ui/text/UITextWidget.h"

namespace LightQz {

using ModifierFunc = runtime::Delegate<std::string(const std::string&)>;

/// The text widget of the UI, which scripts, input fields and lists write to. To the layout of `UITextWidget` it adds
/// a gradient, a shadow, outline or glow, a case modifier, a grey state and links.
class UILabel : public UITextWidget {
public:
    /// The number of rings of the glow effect.
    static inline int s_LableLightSteps = 3;
    /// In high-definition mode dynamic fonts are rasterised larger by this factor.
    static inline float s_HDLabelScaleSize = 2;

    void Settext(std::string_view value) override;
    /// The text after the modifier.
    const std::string& printedText() override;
    UIEnum::eLabelModifier modifier() const { return mModifier; }
    void Setmodifier(UIEnum::eLabelModifier value) { SetAndProcess(mModifier, value); }

    // Colours and effects.
    virtual bool applyGradient() const { return mApplyGradient; }
    virtual void SetapplyGradient(bool value) { SetAndMark(mApplyGradient, value); }
    runtime::Color gradientTop() const { return mGradientTop; }
    void SetgradientTop(runtime::Color value) { SetGradientColor(mGradientTop, value); }
    runtime::Color gradientBottom() const { return mGradientBottom; }
    void SetgradientBottom(runtime::Color value) { SetGradientColor(mGradientBottom, value); }
    UIEnum::eEffect effectStyle() const { return mEffectStyle; }
    void SeteffectStyle(UIEnum::eEffect value) { SetAndFlag(mEffectStyle, value); }
    runtime::Color effectColor() const { return mEffectColor; }
    void SeteffectColor(runtime::Color value);
    /// The offset of the effect. For the glow, x is its width and y the alpha factor of each ring.
    runtime::Vec2 effectDistance() const { return mEffectDistance; }
    void SeteffectDistance(runtime::Vec2 value) { SetAndFlag(mEffectDistance, value); }
    /// The copies of the glow are not counted.
    int quadsPerCharacter() const;
    /// Replaces the colour by opaque grey, or restores it.
    void SetGray(bool isGray);

    // Links. A query gives none outside a link.
    std::optional<std::string> GetUrlAtPositionVec3(runtime::Vec3 worldPos);
    std::optional<std::string> GetUrlAtPositionVec2(runtime::Vec2 localPos);
    std::optional<std::string> GetUrlAtCharacterIndex(int characterIndex);
    /// Returns the whole text with that link in the hover colour.
    std::optional<std::string> GetOverUrlAtCharacterIndex(int characterIndex);
    /// Recolours the link under the pointer, if `mOverLinkEnable` is set.
    void OnHover(bool isOver);
    /// The text as it was set, also while a link in it is recoloured.
    const std::string& textWithoutHover() const { return mIsOveredLink ? mOveredLogDefString : mText; }

    // Measuring other texts with the label's settings.
    /// Returns how many leading characters must be dropped for the rest to fit on one line.
    int CalculateOffsetToFit(std::string_view text);
    /// Cuts a range out of the visible characters, and keeps all markup.
    std::string SubstringCalculateOffset(std::string_view text, int startIndex, int length);
    /// Loads the dynamic font into `WgtText`, so that the caller can ask for the widths of these characters. Logs and
    /// returns false for a bitmap font or a label that shrinks.
    bool PreGetCharInfo(std::string_view text);

    void UpdateWgtText() override;
    runtime::Texture* GetMainTexture() override;
    void OnFill(VertexList& verts, UvList& uvs, ColorList& cols) override;
    /// Appends a copy of the vertices from `start` to `end`, and turns the originals into an effect moved by (x, y).
    void ApplyShadow(VertexList& verts, UvList& uvs, ColorList& cols, int start, int end, float x, float y,
                     float alphaFactor = 1) const;

    static void Describe(runtime::TypeInfo<UILabel>& type);

    /// The function of the modifier `eCustom`.
    ModifierFunc customModifier;
    /// The id by which UI data refers to the font, or -1.
    int m_nFontId = -1;
    runtime::Color mOverLinkColor{1, 0.84706f, 0.00784f, 1};
    bool mOverLinkEnable = false;
    /// Whether the label's colour multiplies tag colours and the gradient.
    bool mMultiplyColor = false;

protected:
    void OnUpdate() override;
    void OnResizedToText() override;
    float RasterScale() const override;
    runtime::FontStyle RasterStyle() const override;

    void SetGradientColor(runtime::Color& field, runtime::Color value);
    /// Loads `WgtText` for printing with that alpha, and returns the text to print.
    std::u16string_view BeginFill(float alpha);
    /// Places the vertices that were printed from `offset` on, and adds the effect.
    void EndFill(int offset, VertexList& verts, UvList& uvs, ColorList& cols);

    bool mApplyGradient = false;

private:
    friend class UIFontGlobalData;  // It switches the font without a new layout.

    void AddEffect(int offset, VertexList& verts, UvList& uvs, ColorList& cols) const;

    runtime::Color mGradientTop{1, 1, 1, 1}, mGradientBottom{0.7f, 0.7f, 0.7f, 1};
    UIEnum::eEffect mEffectStyle = UIEnum::eEffect::eNone;
    runtime::Color mEffectColor{0, 0, 0, 0.5f};
    runtime::Vec2 mEffectDistance{1, 1};
    UIEnum::eLabelModifier mModifier = UIEnum::eLabelModifier::eNone;

    std::string mModifiedText;
    /// The processed text behind a bold tag, when bold is drawn by markup.
    std::u16string mBoldText;
    /// The colour from before the label turned grey.
    runtime::Color mOldColor{0, 0, 0, 1};
    /// The label's own text while a link is recoloured.
    std::string mOveredLogDefString;
    bool mIsGray = false;
    bool mhasLinkText = false;
    bool mIsOveredLink = false;
    bool mIsOveredLable = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UILabel>();
