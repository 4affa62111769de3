#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "ui/core/UIWidget.h"

namespace runtime {
class Font;
enum class FontStyle : int32_t;
}  // namespace runtime

namespace LightQz {

class UIFont;

/// Base of the labels: a widget with a text and a font. It fits the text to its rectangle through `WgtText`, and
/// answers the questions of input fields about character positions. Subclasses print the text and its effects.
///
/// Most setters only mark the text, which is then processed when it is next needed. Positions count UTF-16 code units.
class UITextWidget : public UIWidget {
public:
    // The text.
    const std::string& text() const { return mText; }
    virtual void Settext(std::string_view value);
    /// The text before it is wrapped. The result is valid until the next call.
    virtual const std::string& printedText() { return mText; }
    /// The text as it is wrapped, shrunk or cut to fit.
    std::string processedText();
    runtime::Vec2 printedSize();
    bool supportEncoding() const { return mEncoding; }
    void SetsupportEncoding(bool value) { SetAndFlag(mEncoding, value); }
    UIEnum::eSymbolStyle symbolStyle() const { return mSymbols; }
    void SetsymbolStyle(UIEnum::eSymbolStyle value) { SetAndFlag(mSymbols, value); }

    // Targets for the change events of controls. Each shows the value of the control that is notifying, if there is
    // one.
    void SetCurrentProgress();
    void SetCurrentPercent();
    void SetCurrentSelection(int32_t userID);

    // The font. Setting one kind clears the other.
    bool isValid() const { return ambigiousFont() != nullptr; }
    UIFont* bitmapFont() const;
    void SetbitmapFont(UIFont* value);
    UIFont* font() const { return bitmapFont(); }
    void Setfont(UIFont* value) { SetbitmapFont(value); }
    /// The widget's own dynamic font, or else the one that its `UIFont` wraps.
    runtime::Font* trueTypeFont() const;
    void SettrueTypeFont(runtime::Font* value);
    /// The font of either kind.
    runtime::Object* ambigiousFont() const;
    void SetambigiousFont(runtime::Object* value);
    int fontSize() const { return mFontSize; }
    /// The size is clamped to 0..256.
    void SetfontSize(int value);
    /// The size for which the glyphs are made.
    int defaultFontSize() const;
    /// That size after shrinking.
    int finalFontSize() const;
    /// Tells the loader of UI data which size the font of that field needs, or returns -1.
    int GetFontSize(std::string_view fieldName) const { return fieldName == "mTrueTypeFont" ? mFontSize : -1; }
    runtime::FontStyle fontStyle() const { return mFontStyle; }
    void SetfontStyle(runtime::FontStyle value) { SetAndProcess(mFontStyle, value); }
    /// Whether shrunk text is rasterised again instead of being scaled.
    bool keepCrisp() const;

    // Spacing.
    int spacingX() const { return mSpacingX; }
    void SetspacingX(int value) { SetAndMark(mSpacingX, value); }
    int spacingY() const { return mSpacingY; }
    void SetspacingY(int value) { SetAndMark(mSpacingY, value); }
    bool useFloatSpacing() const { return mUseFloatSpacing; }
    void SetuseFloatSpacing(bool value) { SetAndFlag(mUseFloatSpacing, value); }
    float floatSpacingX() const { return mFloatSpacingX; }
    void SetfloatSpacingX(float value);
    float floatSpacingY() const { return mFloatSpacingY; }
    void SetfloatSpacingY(float value);
    float effectiveSpacingX() const { return mUseFloatSpacing ? mFloatSpacingX : static_cast<float>(mSpacingX); }
    float effectiveSpacingY() const { return mUseFloatSpacing ? mFloatSpacingY : static_cast<float>(mSpacingY); }

    // Alignment and overflow.
    UIEnum::eAlignment alignment() const { return mAlignment; }
    void Setalignment(UIEnum::eAlignment value) { SetAndProcess(mAlignment, value); }
    UIEnum::eOverflow overflowMethod() const { return mOverflow; }
    void SetoverflowMethod(UIEnum::eOverflow value) { SetAndFlag(mOverflow, value); }
    bool shrinkToFit() const { return mOverflow == UIEnum::eOverflow::eShrinkContent; }
    /// False changes nothing.
    void SetshrinkToFit(bool value);
    bool overflowEllipsis() const { return mOverflowEllipsis; }
    void SetoverflowEllipsis(bool value) { SetAndMark(mOverflowEllipsis, value); }
    /// The largest width of a widget that resizes freely. 0 or less means no limit.
    int overflowWidth() const { return mOverflowWidth; }
    void SetoverflowWidth(int value) { SetAndMark(mOverflowWidth, value); }
    bool multiLine() const { return mMaxLineCount != 1; }
    void SetmultiLine(bool value);
    /// 0 means no limit.
    int maxLineCount() const { return mMaxLineCount; }
    void SetmaxLineCount(int value);
    int lineWidth() const { return width(); }
    void SetlineWidth(int value) { Setwidth(value); }
    int lineHeight() const { return height(); }
    void SetlineHeight(int value) { Setheight(value); }

    // Processing.
    bool shouldBeProcessed() const { return mShouldBeProcessed; }
    void SetshouldBeProcessed(bool value);
    void MarkAsChanged() override;
    void ProcessAndRequest() { ProcessText(); }
    /// Fits the text to the widget, or the widget to the text. Without `full` the caller has loaded `WgtText`, and
    /// clears its fonts. The legacy mode takes the limits and the font size from where old data stored them.
    void ProcessText(bool legacyMode = false, bool full = true);
    /// Loads the widget's settings into `WgtText`. The caller clears the fonts there when it is done.
    virtual void UpdateWgtText();
    /// Resizes the widget to its unwrapped text.
    void AssumeNaturalSize();
    void MakePixelPerfect() override;
    void UpgradeFrom265() override;
    /// Moves printed vertices from `start` on into the widget's local space, and returns the offset.
    runtime::Vec2 ApplyOffset(VertexList& verts, int start) const;

    // Character positions in the processed text.
    /// A precise query gives the character under the point, or -1. Any other gives the nearest caret position.
    int GetCharacterIndexAtPositionVec2(runtime::Vec2 localPos, bool precise);
    int GetCharacterIndexAtPositionVec3(runtime::Vec3 worldPos, bool precise);
    /// Returns the top left corner of each place where the processed text shows the character, in local space.
    std::vector<runtime::Vec2> FindCharacter(char16_t character);
    /// Returns where the up, down, Home or End key moves the caret.
    int GetCharacterIndex(int currentIndex, int32_t key);
    /// Fills the geometries of an input field's caret and selection. Either may be null.
    void PrintOverlay(int start, int end, UIGeometry* caret, UIGeometry* highlight, runtime::Color caretColor,
                      runtime::Color highlightColor);
    /// Wraps another text with the widget's settings and that height, and returns whether all of it fits.
    bool Wrap(std::string_view text, std::string& wrapped, int height = 1000000);

    bool GetIsAnchoredHorizontally() const override;
    bool GetIsAnchoredVertically() const override;
    Quad GetLocalCorners() override;
    Quad GetWorldCorners() override;
    Quad GetSides(runtime::Transform* relativeTo) override;
    runtime::Vec2 GetLocalSize() override;
    runtime::Vec4 GetDrawingDimensions() override;
    runtime::Material* GetMaterial() override;
    void OnPause(bool paused) override;

    /// Refills the widgets that use the font, after its glyphs have moved in its texture.
    static void OnFontChanged(runtime::Font& font);
    /// Keeps the glyphs of all widgets that use the font.
    static void OnFontCollecting(runtime::Font& font);
    static void Describe(runtime::TypeInfo<UITextWidget>& type);

    UIEnum::eCrispness keepCrispWhenShrunk = UIEnum::eCrispness::eOnDesktop;

protected:
    void OnEnable() override;
    void OnStart() override;
    void OnAnchor() override;
    /// The factor by which the font is rasterised larger than it is drawn.
    virtual float RasterScale() const { return 1; }
    /// The style that the dynamic font is asked for.
    virtual runtime::FontStyle RasterStyle() const { return mFontStyle; }
    /// Called when the overflow rule has changed the widget's size.
    virtual void OnResizedToText() {}

    /// Processes the text if that is due, loads `WgtText` and returns the text, which is valid until it is processed
    /// again.
    std::u16string_view LoadProcessedText();
    /// The UI root's pixel size for a crisp font, else 1.
    float PixelDensity();
    /// Premultiplies the colour if the font's shader expects that.
    runtime::Color ForShader(runtime::Color color) const;
    /// Such a font selects its channels by the vertex colours, so it cannot have a gradient or an effect.
    bool HasPackedFont() const;
    /// Appends a copy of the vertices from `start` to `end`, and then moves the originals.
    static void DuplicateAndMove(VertexList& verts, UvList& uvs, ColorList& cols, int start, int end,
                                 runtime::Vec2 shift);
    /// Returns the offsets of the copies in one ring of a glow. Rings are counted from 1.
    static std::array<runtime::Vec2, 8> GlowRing(float radius, int ring, int ringCount);

    /// Stores a new value and sets the flags for processing and for a refill.
    template <class T>
    void SetAndFlag(T& field, T value) {
        if (field != value) {
            field = value;
            SetshouldBeProcessed(true);
        }
    }
    /// Stores a new value and calls MarkAsChanged.
    template <class T>
    void SetAndMark(T& field, T value) {
        if (field != value) {
            field = value;
            MarkAsChanged();
        }
    }
    /// Stores a new value and processes the text at once.
    template <class T>
    void SetAndProcess(T& field, T value) {
        if (field != value) {
            SetAndFlag(field, value);
            ProcessAndRequest();
        }
    }

    runtime::Ref<runtime::Font> mTrueTypeFont;
    runtime::Ref<UIFont> mFont;
    std::string mText;
    int mFontSize = 16;
    runtime::FontStyle mFontStyle{};
    UIEnum::eAlignment mAlignment = UIEnum::eAlignment::eA_Automatic;
    UIEnum::eSymbolStyle mSymbols = UIEnum::eSymbolStyle::eNormal;
    UIEnum::eOverflow mOverflow = UIEnum::eOverflow::eShrinkContent;
    int mMaxLineCount = 0;
    int mOverflowWidth = 0;
    int mSpacingX = 0, mSpacingY = 0;
    float mFloatSpacingX = 0, mFloatSpacingY = 0;
    bool mUseFloatSpacing = false;
    bool mOverflowEllipsis = false;
    bool mEncoding = true;
    /// Whether wrapping only replaces spaces by line breaks.
    bool mKeepCharCount = true;

private:
    void ProcessIfMarked() {
        if (mShouldBeProcessed) {
            ProcessText();
        }
    }
    void ProcessIfMarkedOrResized();
    void LoadRegion(int rectWidth, int rectHeight) const;
    /// Returns the factor by which the glyphs' images must be reduced for a small screen.
    int GlyphReduction(float density);
    /// Converts `mScale` into the scale of the font's glyphs.
    float GlyphScale() const;
    /// Wraps the text, at smaller sizes if it may shrink. Returns false if it is too long even at the smallest size.
    bool WrapAndShrink();
    /// Applies the overflow rules that resize the widget, and returns whether its size changed.
    bool ResizeToText();
    /// Gives the positions of the processed text in local space.
    void PrintPositions(bool precise, VertexList& verts, std::vector<int>& indices);

    // Settings of old data, which the upgrade and the start convert.
    int mMaxLineWidth = 0, mMaxLineHeight = 0;
    float mLineWidth = 0;
    bool mShrinkToFit = false;
    bool mMultiline = true;

    // The results of processing.
    std::u16string mPrintedUnits, mProcessedText;
    runtime::Vec2 mCalculatedSize;
    int mFinalFontSize = 0;
    float mScale = 1;
    /// The scale of the spacings.
    float mHDDefaultFontScale = 1;
    float mDensity = 1;
    int mLastWidth = 0, mLastHeight = 0;
    bool mShouldBeProcessed = true;
    bool mPremultiply = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UITextWidget>();
