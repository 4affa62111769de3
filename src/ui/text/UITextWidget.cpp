/*
 * Keeps the text, font and layout settings of a text widget, and works out where the characters of
 * its fitted text lie. A changed setting either sets flags, so that the fitting waits until its
 * result is needed, or has the text processed at once. Position queries bring the processed text
 * up to date, load the settings into the shared `WgtText`, print into vertex lists, clear the
 * fonts there and shift the result into local space. Two static callbacks connect the widgets to
 * the dynamic fonts: one keeps the glyphs in use, the other refills geometry after a font's
 * texture was rebuilt.
 */
#include "ui/text/UITextWidget.h"

#include <algorithm>
#include <cmath>

#include "kernel/data/StringProxy.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/input/Keys.h"
#include "runtime/text/Font.h"
#include "ui/controls/bar/UIProgressBar.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtTools.h"
#include "ui/core/image/ShaderName.h"
#include "ui/core/panel/UIDrawCall.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/text/WgtText.h"
#include "ui/text/font/UIFont.h"

// Processing and the size of the widget are in UITextWidgetLayout.cpp.

template const runtime::Type& runtime::TypeOf<LightQz::UITextWidget>();

namespace LightQz {
namespace {

// The tolerance is relative to the larger value: around 10 a difference of up to 0.00001 counts as
// equal, while 0 and 0.0001 differ. Two zeros are equal only because the comparison includes
// equality.
bool IsSameSpacing(float a, float b) {
    return std::abs(a - b) <= 0.000001f * std::max(std::abs(a), std::abs(b));
}

}  // namespace

static const runtime::Described<UITextWidget> describedUITextWidget;

// The loader of UI data knows fields by these strings, as `GetFontSize` shows with
// "mTrueTypeFont", so a renamed member must keep its string. The fields of old data are listed
// too, since `OnStart` still converts `mLineWidth` and `mMultiline`.
void UITextWidget::Describe(runtime::TypeInfo<UITextWidget>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.UITextWidget")
        .Base<UIWidget>()
        .Field("keepCrispWhenShrunk", &UITextWidget::keepCrispWhenShrunk)
        .Field("mTrueTypeFont", &UITextWidget::mTrueTypeFont)
        .Field("mFont", &UITextWidget::mFont)
        .Field("mText", &UITextWidget::mText)
        .Field("mFontSize", &UITextWidget::mFontSize)
        .Field("mFontStyle", &UITextWidget::mFontStyle)
        .Field("mAlignment", &UITextWidget::mAlignment)
        .Field("mEncoding", &UITextWidget::mEncoding)
        .Field("mMaxLineCount", &UITextWidget::mMaxLineCount)
        .Field("mSymbols", &UITextWidget::mSymbols)
        .Field("mOverflow", &UITextWidget::mOverflow)
        .Field("mSpacingX", &UITextWidget::mSpacingX)
        .Field("mSpacingY", &UITextWidget::mSpacingY)
        .Field("mUseFloatSpacing", &UITextWidget::mUseFloatSpacing)
        .Field("mFloatSpacingX", &UITextWidget::mFloatSpacingX)
        .Field("mFloatSpacingY", &UITextWidget::mFloatSpacingY)
        .Field("mOverflowEllipsis", &UITextWidget::mOverflowEllipsis)
        .Field("mOverflowWidth", &UITextWidget::mOverflowWidth)
        .Field("mShrinkToFit", &UITextWidget::mShrinkToFit)
        .Field("mMaxLineWidth", &UITextWidget::mMaxLineWidth)
        .Field("mMaxLineHeight", &UITextWidget::mMaxLineHeight)
        .Field("mLineWidth", &UITextWidget::mLineWidth)
        .Field("mMultiline", &UITextWidget::mMultiline)
        .Message("SetCurrentProgress", &UITextWidget::SetCurrentProgress)
        .Message("SetCurrentPercent", &UITextWidget::SetCurrentPercent)
        .Message("SetCurrentSelection", &UITextWidget::SetCurrentSelection)
        .Message("UpdateWgtText", &UITextWidget::UpdateWgtText)
        .Message("ProcessAndRequest", &UITextWidget::ProcessAndRequest)
        .Message("AssumeNaturalSize", &UITextWidget::AssumeNaturalSize);
}

// The life cycle.

void UITextWidget::OnEnable() {
    UIWidget::OnEnable();
    // The flag is shared by all widgets. The callbacks are static and walk over all widgets
    // themselves, so a second registration would do the whole work twice.
    static bool mTexRebuildAdded = false;
    if (!std::exchange(mTexRebuildAdded, true)) {
        runtime::Font::Rebuilt().Add(&OnFontChanged);
        runtime::Font::Collecting().Add(&OnFontCollecting);
    }
}

void UITextWidget::OnStart() {
    UIWidget::OnStart();
    // Each old value is reset as it is converted, so a later pass cannot overwrite a limit that
    // was set since. Both conversions must come before the processing below, which works with the
    // limits.
    if (mLineWidth > 0) {
        mMaxLineWidth = runtime::RoundToInt(std::exchange(mLineWidth, 0.0f));
    }
    if (!std::exchange(mMultiline, true)) {
        mMaxLineCount = 1;
    }
    mPremultiply = ShaderNameContains(GetShader(), kPremultipliedShaderWord);
    ProcessAndRequest();
}

void UITextWidget::OnPause(bool paused) {
    if (!paused && trueTypeFont() != nullptr) {
        Invalidate(false);
    }
}

// A widget on an inactive node is filled again when it is shown.
void UITextWidget::OnFontCollecting(runtime::Font& font) {
    for (const UITextWidget* widget : runtime::All<UITextWidget>()) {
        // `trueTypeFont` also finds a font that is wrapped by a `UIFont`, so those widgets keep
        // their glyphs as well.
        if (widget->trueTypeFont() == &font) {
            font.Keep(widget->geometry.uvs);
        }
    }
}

void UITextWidget::OnFontChanged(runtime::Font& font) {
    // Widgets can share a draw call. The first loop therefore refreshes the geometry of every
    // affected widget and collects each call once, and the second loop fills the calls when all
    // their widgets are up to date.
    std::vector<runtime::Ref<UIDrawCall>> drawCalls;
    for (UITextWidget* widget : runtime::All<UITextWidget>()) {
        // A widget that has not started is left out, because `OnStart` processes its text anyway.
        if (!widget->mStarted || widget->trueTypeFont() != &font) {
            continue;
        }
        widget->MarkAsChanged();
        widget->CreatePanel();
        if (const runtime::Ref<UIDrawCall> call = widget->drawCall) {
            // The panels have already been updated, and this frame would draw with the old texture coordinates.
            widget->UpdateGeometry(runtime::Time::FrameNumber());
            if (std::ranges::find(drawCalls, call) == drawCalls.end()) {
                drawCalls.push_back(call);
            }
        }
    }
    for (const runtime::Ref<UIDrawCall>& call : drawCalls) {
        if (call && call->panel) {
            call->panel->FillDrawCall(call.Get());
        }
    }
}

// Settings.

void UITextWidget::Settext(std::string_view value) {
    // Scripts may set the same text repeatedly, and this check spares the widget a new layout.
    if (value == mText) {
        return;
    }
    mText = value;
    MarkAsChanged();
    ProcessAndRequest();
    // The collider comes last, because processing can resize the widget to its text.
    if (autoResizeBoxCollider) {
        ResizeCollider();
    }
}

void UITextWidget::SetCurrentProgress() {
    if (const UIProgressBar* bar = UIProgressBar::current) {
        Settext(StringProxy::ToFixed(bar->Value(), 2));
    }
}

void UITextWidget::SetCurrentPercent() {
    if (const UIProgressBar* bar = UIProgressBar::current) {
        // The value is a fraction: 0.256 becomes 25.6 and is shown as 26%.
        Settext(runtime::ToText(runtime::RoundToInt(bar->Value() * 100)) + "%");
    }
}

void UITextWidget::SetCurrentSelection(int32_t /*userID*/) {
    if (const UIPopupList* list = UIPopupList::current.Get()) {
        Settext(list->DisplayText(list->Value().value_or("")));
    }
}

UIFont* UITextWidget::bitmapFont() const {
    return mFont.Get();
}

void UITextWidget::SetbitmapFont(UIFont* value) {
    if (mFont != value) {
        // The widget leaves its panel before the fields change, because `GetMaterial` takes its
        // answer from them. Unlike the setter for dynamic fonts, this one only marks the text and
        // does not process it.
        RemoveFromPanel();
        mTrueTypeFont = nullptr;
        mFont = value;
        MarkAsChanged();
    }
}

// Null means that there is no font, or only a `UIFont` without a dynamic one. `defaultFontSize`
// and `keepCrisp` use this to tell the two kinds of font apart.
runtime::Font* UITextWidget::trueTypeFont() const {
    runtime::Font* own = mTrueTypeFont.Get();
    return own == nullptr && mFont ? mFont->dynamicFont() : own;
}

void UITextWidget::SettrueTypeFont(runtime::Font* value) {
    if (mTrueTypeFont != value) {
        RemoveFromPanel();
        mTrueTypeFont = value;
        mFont = nullptr;
        SetshouldBeProcessed(true);
        ProcessAndRequest();
    }
}

runtime::Object* UITextWidget::ambigiousFont() const {
    // The cast gives both branches a common type. Which field comes first matters only if both are
    // set, and the setters do not bring that about.
    return mFont ? static_cast<runtime::Object*>(mFont.Get()) : mTrueTypeFont.Get();
}

void UITextWidget::SetambigiousFont(runtime::Object* value) {
    if (auto* bitmap = dynamic_cast<UIFont*>(value)) {
        SetbitmapFont(bitmap);
    } else {
        // Null and objects that are no font at all arrive here as null.
        SettrueTypeFont(dynamic_cast<runtime::Font*>(value));
    }
}

runtime::Material* UITextWidget::GetMaterial() {
    if (mMat) {
        return mMat.Get();
    }
    if (mFont) {
        return mFont->material();
    }
    return mTrueTypeFont ? mTrueTypeFont->Material() : nullptr;
}

void UITextWidget::SetfontSize(int value) {
    // Clamping comes before the comparison, so setting 300 and then 400 stores 256 once and
    // processes the text once.
    SetAndProcess(mFontSize, std::clamp(value, 0, 256));
}

// A bitmap font brings its own size, and `mFontSize` has no influence then. Without any font the
// result is 16.
int UITextWidget::defaultFontSize() const {
    if (trueTypeFont() != nullptr) {
        return mFontSize;
    }
    return mFont ? mFont->defaultSize() : 16;
}

int UITextWidget::finalFontSize() const {
    // A fitted size of 20 with a scale of 0.75 gives 15.
    return runtime::RoundToInt(static_cast<float>(mFinalFontSize) * mScale);
}

bool UITextWidget::keepCrisp() const {
    // The default `eOnDesktop` counts as not crisp here.
    return keepCrispWhenShrunk == UIEnum::eCrispness::eAlways && trueTypeFont() != nullptr;
}

void UITextWidget::SetfloatSpacingX(float value) {
    if (!IsSameSpacing(value, mFloatSpacingX)) {
        SetAndMark(mFloatSpacingX, value);
    }
}

void UITextWidget::SetfloatSpacingY(float value) {
    if (!IsSameSpacing(value, mFloatSpacingY)) {
        SetAndMark(mFloatSpacingY, value);
    }
}

void UITextWidget::SetshrinkToFit(bool value) {
    if (value) {
        SetoverflowMethod(UIEnum::eOverflow::eShrinkContent);
    }
}

void UITextWidget::SetmultiLine(bool value) {
    // An existing limit of 5 lines already counts as multiline, so passing true keeps it. Only a
    // widget limited to one line goes to 0, which is no limit.
    if (value != multiLine()) {
        SetAndFlag(mMaxLineCount, value ? 0 : 1);
    }
}

void UITextWidget::SetmaxLineCount(int value) {
    if (value == mMaxLineCount) {
        return;
    }
    mMaxLineCount = std::max(value, 0);
    SetshouldBeProcessed(true);
    if (shrinkToFit()) {
        MakePixelPerfect();
    }
}

void UITextWidget::SetshouldBeProcessed(bool value) {
    mShouldBeProcessed = value;
    // The refill flag is only ever raised here. Passing false ends the processing request, but a
    // refill that is still due stays due.
    mChanged = mChanged || value;
}

void UITextWidget::MarkAsChanged() {
    SetshouldBeProcessed(true);
    UIWidget::MarkAsChanged();
}

// Helpers for effects.

runtime::Color UITextWidget::ForShader(runtime::Color color) const {
    // Only a `UIFont` is asked about its shader, so with a bare dynamic font the colour stays as
    // it is.
    return mFont && mFont->premultipliedAlphaShader() ? WgtTools::ApplyPMA(color) : color;
}

bool UITextWidget::HasPackedFont() const {
    return mFont && mFont->packedFontShader();
}

void UITextWidget::DuplicateAndMove(VertexList& verts, UvList& uvs, ColorList& cols, int start, int end,
                                    runtime::Vec2 shift) {
    // The iterators are taken after the resize, which may move the storage. With 8 vertices, start
    // 4 and end 8, the list grows to 12 and entries 4 to 7 are copied to 8 to 11.
    const auto duplicate = [=](auto& list) {
        list.resize(list.size() + (end - start));
        std::copy(list.begin() + start, list.begin() + end, list.end() - (end - start));
    };
    duplicate(verts);
    duplicate(uvs);
    duplicate(cols);
    // The copies keep the place of the text and stand behind the originals in the list, so in a
    // mesh drawn in list order the text covers its effect.
    for (int i = start; i < end; ++i) {
        verts[i].x += shift.x;
        verts[i].y += shift.y;
    }
}

std::array<runtime::Vec2, 8> UITextWidget::GlowRing(float radius, int ring, int ringCount) {
    // A radius of 3 in 3 rings gives 2 for ring 2, and the last ring reaches the full radius. The
    // corner copies are moved by that amount on both axes, so the ring is a square. The sign of
    // the radius does not matter.
    const float c = std::abs(radius) / static_cast<float>(ringCount) * static_cast<float>(ring);
    return {{{c, c}, {-c, c}, {-c, -c}, {c, -c}, {c, 0}, {-c, 0}, {0, c}, {0, -c}}};
}

// Character positions.

void UITextWidget::PrintPositions(bool precise, VertexList& verts, std::vector<int>& indices) {
    verts.clear();
    indices.clear();
    // Processing must come first, since it replaces `mProcessedText` and both the check and the
    // printing read that. Callers recognise a missing font or text by the empty lists.
    ProcessIfMarkedOrResized();
    if (!isValid() || mProcessedText.empty()) {
        return;
    }
    UpdateWgtText();
    if (precise) {
        WgtText::PrintExactCharacterPositions(mProcessedText, verts, indices);
    } else {
        WgtText::PrintApproximateCharacterPositions(mProcessedText, verts, indices);
    }
    WgtText::ClearFonts();
    ApplyOffset(verts, 0);
}

int UITextWidget::GetCharacterIndexAtPositionVec2(runtime::Vec2 localPos, bool precise) {
    // A hovered link asks every frame, so the lists keep their memory.
    static VertexList verts;
    static std::vector<int> indices;
    PrintPositions(precise, verts, indices);
    // Without a font or text the answer is 0, for a precise query too.
    if (verts.empty()) {
        return 0;
    }
    return precise ? WgtText::GetExactCharacterIndex(verts, indices, localPos)
                   : WgtText::GetApproximateCharacterIndex(verts, indices, localPos);
}

int UITextWidget::GetCharacterIndexAtPositionVec3(runtime::Vec3 worldPos, bool precise) {
    const runtime::Vec3 local = UISpace::ToLocal(Transform(), worldPos);
    return GetCharacterIndexAtPositionVec2({local.x, local.y}, precise);
}

std::vector<runtime::Vec2> UITextWidget::FindCharacter(char16_t character) {
    VertexList verts;
    std::vector<int> indices;
    PrintPositions(true, verts, indices);
    std::vector<runtime::Vec2> corners;
    for (std::size_t i = 0; i < indices.size(); ++i) {
        if (mProcessedText[indices[i]] == character) {
            // The exact printing gives two opposite corners per character, so entry 3 has vertices
            // 6 and 7. The left edge comes from the first and the top edge from the second.
            corners.push_back({verts[2 * i].x, verts[2 * i + 1].y});
        }
    }
    return corners;
}

int UITextWidget::GetCharacterIndex(int currentIndex, int32_t key) {
    namespace Key = runtime::Key;
    const bool vertical = key == Key::Up || key == Key::Down, backwards = key == Key::Up || key == Key::Home;
    if (!isValid() || !(vertical || key == Key::Home || key == Key::End)) {
        return currentIndex;
    }
    VertexList verts;
    std::vector<int> indices;
    PrintPositions(false, verts, indices);
    if (const auto found = std::ranges::find(indices, currentIndex); found != indices.end()) {
        const runtime::Vec3 from = verts[found - indices.begin()];
        // The step leads up or to the left, and is negated for Down and End. With size 20 and
        // spacing 4, Up aims 24 units above the caret and Down 24 below.
        const runtime::Vec2 back = vertical
                                       ? runtime::Vec2{0, static_cast<float>(defaultFontSize()) + effectiveSpacingY()}
                                       : runtime::Vec2{-1000, 0};
        const runtime::Vec2 target = runtime::Vec2{from.x, from.y} + (backwards ? back : -back);
        // If the nearest position is the current one, the caret is already on the outermost line
        // or at the line's edge. It then jumps to the start or end of the whole text, as it does
        // when the index was not printed.
        if (const int index = WgtText::GetApproximateCharacterIndex(verts, indices, target); index != currentIndex) {
            return index;
        }
    }
    return backwards ? 0 : static_cast<int>(mProcessedText.size());
}

void UITextWidget::PrintOverlay(int start, int end, UIGeometry* caret, UIGeometry* highlight, runtime::Color caretColor,
                                runtime::Color highlightColor) {
    const std::pair<UIGeometry*, runtime::Color> overlays[] = {{caret, caretColor}, {highlight, highlightColor}};
    // Clearing comes before the font check, so that a widget without a font leaves no old caret or
    // selection behind.
    for (const auto& [overlay, color] : overlays) {
        if (overlay != nullptr) {
            overlay->Clear();
        }
    }
    if (!isValid()) {
        return;
    }
    // An empty selection prints no highlight, and its geometry stays cleared.
    WgtText::PrintCaretAndSelection(LoadProcessedText(), start, end, caret != nullptr ? &caret->verts : nullptr,
                                    highlight != nullptr && start != end ? &highlight->verts : nullptr);
    WgtText::ClearFonts();
    for (const auto& [overlay, color] : overlays) {
        if (overlay != nullptr) {
            ApplyOffset(overlay->verts, 0);
            // All vertices use the same point of the texture, so the overlay has one even colour.
            // Both lists are sized by the vertices to keep the three in step, and a colour alpha
            // of 0.5 at a widget alpha of 0.5 gives 0.25.
            overlay->uvs.assign(overlay->verts.size(), {0.5f, 0.5f});
            overlay->cols.assign(overlay->verts.size(), {color.r, color.g, color.b, color.a * finalAlpha});
        }
    }
}

}  // namespace LightQz
