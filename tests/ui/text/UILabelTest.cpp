/*
 * Checks how a label turns its text and settings into processed text, a size, vertices and pixels,
 * first with a fixed-width bitmap font and then with a dynamic font on the OpenGL device. The
 * tests set properties on the fixture's label, run Frames() where geometry or pixels are needed,
 * and compare with numbers worked out from the font's metrics. Labels and tests share the static
 * settings of WgtText, so the fixture resets them when it is destroyed. The second fixture builds
 * on the first and reads back the middle of the window.
 */
#include "ui/text/UILabel.h"

#include <gmock/gmock.h>

#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Scope.h"
#include "runtime/core/Text.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/input/Keys.h"
#include "runtime/text/Font.h"
#include "tests/support/Allocations.h"
#include "tests/support/FixedFont.h"
#include "tests/support/UIFixture.h"
#include "ui/input/UICamera.h"
#include "ui/text/LabelState.h"
#include "ui/text/WgtText.h"

namespace {

using namespace LightQz;
using namespace runtime;

/// A label of 100 by 40 pixels with the fixed font: ten columns and two lines.
class UILabelTest : public UIFixture {
protected:
    using enum UIEnum::eOverflow;

    UILabelTest() {
        label->SetbitmapFont(MakeFixedFont());
        label->SetfontSize(20);
        label->SetDimensions(100, 40);
    }
    // The settings of WgtText are static, so what one test leaves there would reach the next.
    ~UILabelTest() override { WgtText::Reset(); }

    Vec2 Size() const { return label->GetLocalSize(); }

    UILabel* const label = Add<UILabel>();
    // Has to be declared after label, as members are initialised in that order and this reference
    // is bound through it.
    const UIGeometry& geometry = label->geometry;
};

// Vertex 1 is the top left corner of the first glyph, which lies 1 right of and 2 below its cell's
// corner at size 20. Centred, "ab" covers 20 by 20 from (-10, 10), which gives (-9, 8). With the
// bottom right pivot the text starts at (-20, 20). At size 40 the inset doubles, so left alignment
// gives -100 + 2 and 40 - 4.
TEST_F(UILabelTest, ThePivotPlacesAndAlignsTheText) {
    label->Settext("ab");
    Frames();
    EXPECT_EQ(geometry.verts.at(1), (Vec3{-9, 8, 0}));
    label->SetrawPivot(UIEnum::ePivot::eBottomRight);
    Frames();
    EXPECT_EQ(geometry.verts.at(1), (Vec3{-19, 18, 0}));
    label->Setalignment(UIEnum::eAlignment::eA_Left);
    label->SetfontSize(40);
    Frames();
    EXPECT_EQ(geometry.verts.at(1), (Vec3{-98, 36, 0}));
    // Filling the label must not leave its font behind in the shared engine.
    EXPECT_FALSE(WgtText::bitmapFont);
}

// Twelve characters are 120 wide at size 20 and 108 at 18, both over 100; at 16 they are 12 * 8 =
// 96.
TEST_F(UILabelTest, TextShrinksInStepsOfTwo) {
    label->Settext("abcdefghijkl");
    EXPECT_EQ(label->finalFontSize(), 16);
    EXPECT_EQ(label->printedSize(), (Vec2{96, 16}));
    label->Settext(std::string(200, 'a'));
    // Even at size 2 the unbroken word needs 200 pixels, so the search ends without a fit and the
    // printed size stays that of the text before.
    EXPECT_EQ(label->finalFontSize(), 2);
    EXPECT_EQ(label->printedSize(), (Vec2{96, 16}));
    label->Settext("a");
    // Shrinking starts again from the set size, not from the last result.
    EXPECT_EQ(label->finalFontSize(), 20);
    label->SetfontSize(-5);
    EXPECT_EQ(label->processedText(), "");
}

TEST_F(UILabelTest, OtherOverflowRulesCutOrResize) {
    label->SetoverflowMethod(eClampContent);
    label->SetoverflowEllipsis(true);
    label->Settext("one two three four five six");
    // The second line uses its ten columns in full: seven for "three f" and three for the dots.
    EXPECT_EQ(label->processedText(), "one two\nthree f...");

    // The handler uses the text engine itself.
    int changes = 0;
    // One "x" fits the label, so the offset is 0 and a call adds 1.
    label->onChange = [&] { changes += label->CalculateOffsetToFit("x") + 1; };
    label->SetoverflowMethod(eResizeHeight);
    // "one two", "three four" and "five six" take three lines of 20.
    EXPECT_EQ(Size(), (Vec2{100, 60}));
    label->SetoverflowMethod(eResizeFreely);
    label->SetspacingY(1);
    // On one line the 27 characters need 270. The height 20 + 1 is raised to the even 22.
    EXPECT_EQ(Size(), (Vec2{270, 22}));
    label->SetoverflowWidth(200);
    // Twenty columns hold "one two three four", 18 characters or 180 pixels, and two lines of 21
    // make 42.
    EXPECT_EQ(Size(), (Vec2{180, 42}));
    // One call for each of the three sizes: the change to eResizeFreely and the spacing set right
    // after it count together.
    EXPECT_EQ(changes, 3);
    // The handler refers to a local counter, and the label outlives this function.
    label->onChange = nullptr;

    label->UpdateAnchorPoint(AnchorType::Unified);
    label->SetAnchorTransform(&AddQuad()->Transform());
    Frames(2);
    // Once the anchors decide the size, a method that resizes the label gives way to shrinking.
    EXPECT_EQ(label->overflowMethod(), eShrinkContent);
    EXPECT_EQ(Size(), (Vec2{100, 100}));
}

// The 15 characters need 150 by 20. MakePixelPerfect widens the label but keeps the height of 40,
// while AssumeNaturalSize also lowers it.
TEST_F(UILabelTest, PixelPerfectOnlyGrowsAndNaturalSizeFits) {
    label->Settext("abc def ghi jkl");
    label->MakePixelPerfect();
    EXPECT_EQ(Size(), (Vec2{150, 40}));
    label->AssumeNaturalSize();
    EXPECT_EQ(Size(), (Vec2{150, 20}));
}

TEST_F(UILabelTest, EffectsAreDrawnBelowTheText) {
    using enum UIEnum::eEffect;
    label->Settext("a");
    label->SeteffectDistance({3, 0.5f});
    Frames();
    const Vec3 corner = geometry.verts.at(0);
    // The counts include the text's own quad, so the effects add 1, 4, 8 and 24 copies.
    for (const auto& [effect, quads] : {std::pair{eShadow, 2u}, {eOutline, 5u}, {eOutline8, 9u}, {eOutlight, 25u}}) {
        label->SeteffectStyle(effect);
        Frames();
        ASSERT_EQ(geometry.verts.size(), quads * 4);
        // The text has to be the last quad, as later quads cover earlier ones.
        EXPECT_EQ(geometry.verts[quads * 4 - 4], corner);
        EXPECT_EQ(geometry.cols.back(), kWhite);
        // The first eOutlight copy lies at (1, 1) whatever the effect distance, with half the
        // alpha of the other effects.
        EXPECT_EQ(geometry.verts[0] - corner, (effect == eOutlight ? Vec3{1, 1, 0} : Vec3{3, -0.5f, 0}));
        EXPECT_EQ(geometry.cols[0], (Color{0, 0, 0, effect == eOutlight ? 0.25f : 0.5f}));
    }
}

TEST_F(UILabelTest, GreyBoldAndTheModifier) {
    const ScopedAssign boldByMarkup(GlobalConfig::s_bUILabelBoldNotUseSystem, true);
    panel->SetAlpha(0.5f);
    label->Setcolor({1, 0, 0, 0.5f});
    label->Settext("a");
    label->SetsupportEncoding(false);
    label->SetfontStyle(FontStyle::Bold);
    label->Setmodifier(UIEnum::eLabelModifier::eToUppercase);
    label->SetGray(true);
    // A second call must not store the grey as the colour that SetGray(false) brings back.
    label->SetGray(true);
    Frames();
    EXPECT_EQ(label->processedText(), "A");
    // Bold draws four quads, hence 16 vertices, even with encoding off. The grey is opaque
    // although panel and label both have alpha 0.5.
    EXPECT_EQ(geometry.cols, ColorList(16, {0.5f, 0.5f, 0.5f, 1}));
    label->SetGray(false);
    EXPECT_EQ(label->color(), (Color{1, 0, 0, 0.5f}));
}

// The eight visible characters span -40 to 40, so the link covers -20 to 20: 5 and 15 lie on it,
// 35 and -35 do not.
TEST_F(UILabelTest, AHoveredLinkIsRecolouredUntilThePointerOrTheTextChanges) {
    const ScopedAssign pointer(UICamera::lastWorldPosition, Vec3{});
    const std::string own = "中 [url=文][00ff00]link[-][/url] b";
    const auto hoverAt = [&](float x) {
        UICamera::lastWorldPosition = label->Transform().World().AffinePoint({x, 0, 0});
        label->GetNode().Send("OnHover", true);
    };
    label->mOverLinkEnable = true;
    label->Settext(own);
    Frames();
    EXPECT_EQ(label->GetUrlAtPositionVec2({5, 0}), "文");
    EXPECT_EQ(label->GetUrlAtPositionVec2({35, 0}), std::nullopt);
    hoverAt(5);
    // Moving within the link must not insert the hover colour a second time.
    hoverAt(15);
    EXPECT_EQ(label->text(), "中 [url=文][FFD802]link[-][/url] b");
    hoverAt(-35);
    EXPECT_EQ(label->text(), own);

    hoverAt(5);
    label->Settext("new");
    // Leaving must not restore the text saved before Settext.
    label->OnHover(false);
    EXPECT_EQ(label->text(), "new");
}

// The line break has index 4, so the second line starts at 5 and index 7 is its third column. Up
// on the first line goes to the start, Down on the last to the end, and Tab changes nothing.
TEST_F(UILabelTest, KeysMoveTheCaretAndTheOverlayShowsIt) {
    label->SetrawPivot(UIEnum::ePivot::eTopLeft);
    label->Settext("abcd\nefg");
    EXPECT_EQ(label->GetCharacterIndex(2, Key::Down), 7);
    EXPECT_EQ(label->GetCharacterIndex(7, Key::Up), 2);
    EXPECT_EQ(label->GetCharacterIndex(2, Key::Up), 0);
    EXPECT_EQ(label->GetCharacterIndex(2, Key::End), 4);
    EXPECT_EQ(label->GetCharacterIndex(7, Key::Down), 8);
    EXPECT_EQ(label->GetCharacterIndex(7, Key::Tab), 7);

    UIGeometry caret, highlight;
    label->PrintOverlay(1, 3, &caret, &highlight, kBlack, kWhite);
    // The caret stands at the second index: 3 * 10, less half of its width of 2.
    EXPECT_EQ(caret.verts.at(0), (Vec3{29, -20, 0}));
    EXPECT_EQ(highlight.cols, ColorList(4, kWhite));
    // An empty selection also has to clear the quad left by the call before.
    label->PrintOverlay(3, 3, &caret, &highlight, kBlack, kWhite);
    EXPECT_FALSE(highlight.hasVertices());
}

TEST_F(UILabelTest, ALabelWhoseFontIsGoneDrawsNothing) {
    label->Settext("[url=a]abc[/url]");
    Frames();
    // The label still refers to this font, so the steps below run with a destroyed one.
    Destroy(&label->bitmapFont()->GetNode());
    label->Settext("[url=a]other[/url]");
    Frames();
    EXPECT_FALSE(geometry.hasVertices());
    EXPECT_EQ(label->GetUrlAtPositionVec2({}), std::nullopt);
    EXPECT_FALSE(label->PreGetCharInfo("a"));
    EXPECT_TRUE(log.Contains("无法获取字体宽高信息"));
}

TEST_F(UILabelTest, HighDefinitionRasterisesAtTwiceTheSize) {
    label->SettrueTypeFont(Font::Load("DejaVu Sans"));
    label->SetoverflowMethod(eClampContent);
    label->SetspacingX(3);
    label->Settext("Hi");
    for (const bool highDefinition : {true, false}) {
        const ScopedAssign mode(GlobalConfig::s_bHDUILable, highDefinition);
        // Switching the global flag alters nothing on the label, so it has to be told to build
        // again.
        label->MarkAsChanged();
        Frames();
        EXPECT_EQ(label->finalFontSize(), 20);
        EXPECT_EQ(label->GetMainTexture()->Smooth(), highDefinition);
        const Vec2 size = label->printedSize();
        // Puts the label's settings into the shared engine, which the glyph widths below are read
        // from.
        ASSERT_TRUE(label->PreGetCharInfo("Hi"));
        EXPECT_EQ(WgtText::finalSize, highDefinition ? 40 : 20);
        // The spacing of 3 counts between the letters but not after the last one.
        EXPECT_EQ(size, (Vec2{WgtText::GetGlyphWidth('H', 0) + 3 + WgtText::GetGlyphWidth('i', 'H'), 20}));
    }
}

TEST_F(UILabelTest, NewTextsAllocateNothingOnceWarm) {
    label->SettrueTypeFont(Font::Load("DejaVu Sans"));
    label->SeteffectStyle(UIEnum::eEffect::eOutline);
    const auto cycle = [&] {
        for (const char* text : {"[ff0000]Gold[-] 12,345,678 coins", "中文 too", "x"}) {
            label->Settext(text);
            Frames();
        }
    };
    cycle();
    cycle();
    // Counting starts after two warm-up rounds, so glyphs and buffers made for the first time are
    // left out.
    const Allocations allocations;
    cycle();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(UILabelTest, ASnapshotIgnoresTheLabelsOwnScale) {
    // The snapshot depends on the camera, as doubling orthographicSize breaks the match.
    camera->GetNode().SetTag("MainCamera");
    LabelState before, after;
    before.CheckState(*label);
    label->Transform().SetLocalScale({2, 2, 2});
    after.CheckState(*label);
    EXPECT_TRUE(after.IsMatch(before));
    camera->orthographicSize *= 2;
    after.CheckState(*label);
    EXPECT_FALSE(after.IsMatch(before));
}

/// Draws the label with a dynamic font on the OpenGL device, over black.
class UILabelDrawingTest : public UILabelTest {
protected:
    UILabelDrawingTest() {
        GraphicsDevice::Install(MakeGlDevice({800, 600, "", false}));
        camera->clearFlags = ClearFlags::Color;
        camera->background = kBlack;
        label->SettrueTypeFont(Font::Load("DejaVu Sans"));
        label->SetfontSize(40);
    }

    // In a window of 800 by 600 this is the area of 100 by 40 around the centre, just where the
    // label lies.
    static Image Seen() { return GraphicsDevice::Current().Read(nullptr, 350, 280, 100, 40); }
    /// Counts the pixels of a range of columns in which only that channel is lit.
    static int CountPure(const Image& image, int channel, int fromX, int toX) {
        int count = 0;
        for (int y = 0; y < image.height; ++y) {
            for (int x = fromX; x < toX; ++x) {
                const uint8_t* pixel = image.At(x, y);
                count += pixel[channel] > 200 && pixel[(channel + 1) % 3] + pixel[(channel + 2) % 3] < 20 ? 1 : 0;
            }
        }
        return count;
    }
};

// Red "H" fills the left half and green "中" the right, with a blue outline around both, so each
// colour can be counted by itself.
TEST_F(UILabelDrawingTest, LatinAndChineseTextKeepsItsPixelsInTheFrameInWhichTheAtlasGrows) {
    label->Settext("[ff0000]H[-] [00ff00]中");
    label->SeteffectStyle(UIEnum::eEffect::eOutline8);
    label->SeteffectColor({0, 0, 1, 1});
    Frames(2);
    const Image before = Seen();
    EXPECT_GT(CountPure(before, 0, 0, 50), 100);
    EXPECT_GT(CountPure(before, 1, 50, 100), 100);
    EXPECT_GT(CountPure(before, 2, 0, 100), 100);
    EXPECT_EQ(CountPure(before, 0, 50, 100), 0);

    const int32_t height = label->GetMainTexture()->Height();
    // At y = 1000 this label is out of view. It shares the font, and so the atlas, with the first
    // one.
    auto* large = Add<UILabel>(nullptr, {0, 1000, 0});
    large->SetDimensions(10000, 300);
    large->SetfontSize(256);
    large->SettrueTypeFont(label->trueTypeFont());
    large->Settext("一二三四五六七八九十百千万国中人大小上下");
    Frames();
    // Without growth in this very frame the comparison below would prove nothing.
    ASSERT_GT(label->GetMainTexture()->Height(), height);
    for (int channel = 0; channel < 3; ++channel) {
        EXPECT_NEAR(CountPure(Seen(), channel, 0, 100), CountPure(before, channel, 0, 100), 5);
    }
}

TEST_F(UILabelDrawingTest, AThinStrokeIsSeenWhereverItLiesOnASmallScreen) {
    label->SetfontSize(16);
    label->Settext("l");
    Frames();
    auto* uiRoot = root->Get<UIRoot>();
    uiRoot->scalingStyle = UIEnum::eScaling::eConstrained;
    for (const int unitsPerPixel : {1, 2, 3, 4}) {
        // The window is 600 pixels high, so this makes one pixel cover unitsPerPixel units; the
        // text of size 16 is then 16 down to 4 pixels high.
        uiRoot->manualHeight = 600 * unitsPerPixel;
        std::vector<int> light;
        for (int i = 0; i < 8; ++i) {
            // Moves the stroke by eighths of a pixel at every scale.
            label->Transform().SetLocalPosition({static_cast<float>(i * unitsPerPixel) / 8, 0, 0});
            Frames();
            const Image seen = Seen();
            light.push_back(0);
            for (std::size_t red = 0; red < seen.pixels.size(); red += 4) {
                light.back() += seen.pixels[red];
            }
        }
        const auto [least, most] = std::ranges::minmax(light);
        // The text is white on black, so the sum of red measures its light. No position may lose
        // two thirds of the brightest one.
        EXPECT_GT(least, most / 3) << unitsPerPixel << " units per pixel: " << testing::PrintToString(light);
    }
}

TEST_F(UILabelDrawingTest, ALabelKeepsItsPixelsWhileOthersFillTheAtlas) {
    auto* other = Add<UILabel>(nullptr, {0, 200, 0});
    other->SetDimensions(800, 120);
    other->SetfontSize(50);
    other->SettrueTypeFont(label->trueTypeFont());
    // Keeps rising through both rounds, so every text asks for 14 characters not used before.
    char32_t next = U'一';
    const auto showOthers = [&](int texts) {
        for (int i = 0; i < texts; ++i) {
            std::string text;
            for (int character = 0; character < 14; ++character) {
                text += text::ToUtf8(next++);
            }
            other->Settext(text);
            Frames(1, 0.5);
        }
    };
    label->Settext("[ff0000]H[-] [00ff00][u]中");
    Frames(2);
    const Image before = Seen();
    EXPECT_GT(CountPure(before, 0, 0, 50), 100);
    EXPECT_GT(CountPure(before, 1, 50, 100), 100);

    int fills = 0;
    label->onPostFill = [&](UIWidget*, int, VertexList&, UvList&, ColorList&) { ++fills; };
    showOthers(100);
    // The label has to keep its pixels without being filled again.
    EXPECT_EQ(fills, 0);
    EXPECT_EQ(Seen().pixels, before.pixels);

    // The glyphs of a hidden label are removed, and made again when it is shown.
    label->GetNode().SetActive(false);
    showOthers(100);
    label->GetNode().SetActive(true);
    Frames();
    EXPECT_EQ(Seen().pixels, before.pixels);
}

}  // namespace
