#pragma once

#include <optional>

#include "ui/text/UITextWidget.h"

namespace LightQz {

/// The effect label: a text with any combination of shadow, outline, glow and gradient. UI templates use it for titles,
/// and localised images draw their words with it. Each effect repeats the whole text many times, so it suits short
/// texts. Drawing limits the shadow's densities to 1..8, the outline's to 2..8, and the centre position to 0.01..0.99.
class UILabelExt : public UITextWidget {
public:
    /// The number of rings of the glow.
    static inline int s_LableLightSteps = 3;

    void Settext(std::string_view value) override;
    /// Whether a text was ever set while the lock was off.
    bool isTextChange() const { return mTextChange; }
    void SetisLockTextChange(bool value) { mLockTextChange = value; }
    bool Bold() const { return mBold; }
    void SetBold(bool value) { SetAndProcess(mBold, value); }

    // The shadow: one copy at the distance, and a grid of further copies if a density is above 1.
    bool EffectShadow() const { return mEffectShadow; }
    void SetEffectShadow(bool value) { SetAndMark(mEffectShadow, value); }
    runtime::Color EffectShaodwColor() const { return mEffectShadowColor; }
    void SetEffectShaodwColor(runtime::Color value);
    runtime::Vec2 EffectShadowDistance() const { return mEffectShadowDistance; }
    void SetEffectShadowDistance(runtime::Vec2 value) { SetAndMark(mEffectShadowDistance, value); }
    runtime::Vec2 EffectShadowSize() const { return mEffectShadowSize; }
    void SetEffectShadowSize(runtime::Vec2 value) { SetAndMark(mEffectShadowSize, value); }
    int EffectShadowDensityX() const { return mEffectShadowDensityX; }
    void SetEffectShadowDensityX(int value) { SetAndMark(mEffectShadowDensityX, value); }
    int EffectShadowDensityY() const { return mEffectShadowDensityY; }
    void SetEffectShadowDensityY(int value) { SetAndMark(mEffectShadowDensityY, value); }

    // The outline: a grid of copies around the text. The size is the extent of the grid.
    bool EffectOutline() const { return mEffectOutline; }
    void SetEffectOutline(bool value) { SetAndMark(mEffectOutline, value); }
    runtime::Color EffectOutlineColor() const { return mEffectOutlineColor; }
    void SetEffectOutlineColor(runtime::Color value) { SetAndMark(mEffectOutlineColor, value); }
    runtime::Vec2 EffectOutlineSize() const { return mEffectOutlineSize; }
    void SetEffectOutlineSize(runtime::Vec2 value) { SetAndMark(mEffectOutlineSize, value); }
    int EffectOutlineDensityX() const { return mEffectOutlineDensityX; }
    void SetEffectOutlineDensityX(int value) { SetAndMark(mEffectOutlineDensityX, value); }
    int EffectOutlineDensityY() const { return mEffectOutlineDensityY; }
    void SetEffectOutlineDensityY(int value) { SetAndMark(mEffectOutlineDensityY, value); }

    // The glow: rings of eight copies. The strength is the radius of the outermost ring.
    bool EffectOutLight() const { return mEffectOutlight; }
    void SetEffectOutLight(bool value) { SetAndMark(mEffectOutlight, value); }
    runtime::Color EffectOutlightColor() const { return mEffectOutlightColor; }
    void SetEffectOutlightColor(runtime::Color value) { SetAndMark(mEffectOutlightColor, value); }
    float EffectOutlightStrength() const { return mEffectOutlightStrength; }
    void SetEffectOutlightStrength(float value) { SetAndMark(mEffectOutlightStrength, value); }

    // The vertical gradient. With `EffectCenter` it has a third colour, at a position from 0 (bottom) to 1.
    bool EffectGradient() const { return mEffectGradient; }
    void SetEffectGradient(bool value) { SetAndMark(mEffectGradient, value); }
    runtime::Color EffectGradientColorUp() const { return mEffectGradientColorUp; }
    void SetEffectGradientColorUp(runtime::Color value) { SetAndMark(mEffectGradientColorUp, value); }
    runtime::Color EffectGradientColorDown() const { return mEffectGradientColorDown; }
    void SetEffectGradientColorDown(runtime::Color value) { SetAndMark(mEffectGradientColorDown, value); }
    bool EffectCenter() const { return mEffectCenter; }
    void SetEffectCenter(bool value) { SetAndMark(mEffectCenter, value); }
    runtime::Color EffectGradientColorCenter() const { return mEffectGradientColorCenter; }
    void SetEffectGradientColorCenter(runtime::Color value) { SetAndMark(mEffectGradientColorCenter, value); }
    float EffectCenterPos() const { return mEffectCenterPos; }
    void SetEffectCenterPos(float value) { SetAndMark(mEffectCenterPos, value); }

    // Words and links. A query gives none where there is no word or link.
    std::optional<std::string> GetWordAtPosition(runtime::Vec3 worldPos);
    std::optional<std::string> GetWordAtPosition(runtime::Vec2 localPos);
    std::optional<std::string> GetWordAtCharacterIndex(int characterIndex) const;
    std::optional<std::string> GetUrlAtPosition(runtime::Vec3 worldPos);
    std::optional<std::string> GetUrlAtPosition(runtime::Vec2 localPos);
    /// A link without an end tag reaches to the end of the text.
    std::optional<std::string> GetUrlAtCharacterIndex(int characterIndex) const;
    /// Returns how many leading characters must be dropped for the rest to fit on one line. Markup counts as text.
    int CalculateOffsetToFit(std::string_view text);

    void UpdateWgtText() override;
    /// The post-fill callback receives the index at which the text itself starts, behind the copies of the effects.
    void OnFill(VertexList& verts, UvList& uvs, ColorList& cols) override;
    /// Appends a copy of the vertices from `start` to `end`, and turns the originals into an effect moved by (x, y).
    void ApplyShadow(VertexList& verts, UvList& uvs, ColorList& cols, int start, int end, float x, float y,
                     runtime::Color color) const;

    static void Describe(runtime::TypeInfo<UILabelExt>& type);

    /// The node from which the path of the label's style id starts.
    runtime::Ref<runtime::Transform> template_root;

protected:
    void Wake() override;

private:
    /// Adds the effects to the text that starts at the index, and returns where it starts afterwards.
    int AddEffects(int start, VertexList& verts, UvList& uvs, ColorList& cols);

    bool mEffectShadow = false;
    runtime::Color mEffectShadowColor{0, 0, 0, 1};
    runtime::Vec2 mEffectShadowDistance{1, -1};
    runtime::Vec2 mEffectShadowSize{1, 1};
    int mEffectShadowDensityX = 1;
    int mEffectShadowDensityY = 1;

    bool mEffectOutline = false;
    runtime::Color mEffectOutlineColor{0, 0, 0, 1};
    runtime::Vec2 mEffectOutlineSize{1, 1};
    int mEffectOutlineDensityX = 2;
    int mEffectOutlineDensityY = 2;

    bool mEffectOutlight = false;
    runtime::Color mEffectOutlightColor{0, 0, 0, 1};
    float mEffectOutlightStrength = 1;

    bool mEffectGradient = false;
    runtime::Color mEffectGradientColorUp{1, 1, 1, 1};
    runtime::Color mEffectGradientColorDown{1, 1, 1, 1};
    bool mEffectCenter = false;
    runtime::Color mEffectGradientColorCenter{1, 1, 1, 1};
    float mEffectCenterPos = 0.5f;

    // UI data stores these, but they have no effect.
    bool mEffectOuterglow = false;
    runtime::Color mEffectOuterglowColor{0, 0, 0, 1};
    float mEffectOuterglowSize = 1, mEffectOuterglowBlurry = 0;

    bool mBold = false, mItalic = false, mReverseItalic = false;
    bool mTextChange = false, mLockTextChange = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UILabelExt>();
