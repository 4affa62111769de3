/*
 * Checks the labels with extra drawing or behaviour by reading the vertices and colours they
 * produce, or the text they end up showing. Geometry tests set up a label, refill it and then
 * index into its vertex list, so they depend on how many vertices a glyph takes: four for a plain
 * quad, eight when the effect label splits it at a middle colour, six in the complex label. The
 * list and progress bar tests compare strings instead.
 */
#include "runtime/core/Json.h"
#include "tests/ui/labels/LabelFixture.h"
#include "ui/controls/bar/UIScrollBar.h"
#include "ui/text/special/UIComplexLabel.h"
#include "ui/text/special/UITextList.h"

namespace {

using namespace LightQz;
using runtime::Color;
using runtime::Vec3;

constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kBlue{0, 0, 1, 1};

class SpecialLabelsTest : public LabelFixture {
protected:
    // Paragraphs are shared between lists and outlive them, so without this reset one test's lines
    // would show up in the next.
    ~SpecialLabelsTest() override { UITextList::Reset(); }

    UILabelExt* AddThreeColours(std::string_view text) {
        auto* label = AddLabel<UILabelExt>(text);
        label->SetEffectGradient(true);
        label->SetEffectCenter(true);
        label->SetEffectGradientColorUp(kRed);
        label->SetEffectGradientColorCenter(kGreen);
        label->SetEffectGradientColorDown(kBlue);
        return label;
    }
    // Strips the colour markup that a list puts around each paragraph, as in "[FF0000]b[-]", so
    // that tests can compare plain lines.
    static std::string ShownBy(const UITextList& list) { return WgtText::StripSymbols(list.textLabel->text()); }
    UITextList* AddList(UIEnum::eUITextListStyle style) {
        auto* list = Add<UITextList>();
        list->style = style;
        // The label goes below the list's node and textLabel is not set here: the list picks the
        // label up itself once frames have run.
        AddLabel("", &list->GetNode());
        return list;
    }
};

TEST_F(SpecialLabelsTest, EffectsAreDrawnInOrderBelowTheText) {
    auto* label = AddLabel<UILabelExt>("A");
    const Vec3 corner = Filled(label).verts[0];
    label->SetEffectShadow(true);
    label->SetEffectShaodwColor(kRed);
    label->SetEffectOutline(true);
    label->SetEffectOutlineColor(kGreen);
    label->SetEffectOutLight(true);
    label->SetEffectOutlightColor(kBlue);
    label->SetEffectOutlightStrength(-3);
    const UIGeometry& g = Filled(label);
    ASSERT_EQ(g.verts.size(), 4u * (1 + 9 + 24 + 1));
    // Quad 0 is the shadow, 1 to 9 the outline, 10 to 33 the outer light and 34 the text, which
    // comes last and so covers the others. Each entry gives the shift of the quad's first corner
    // from the plain glyph. The strength of -3 acts as 3: the light starts one pixel away and ends
    // three away.
    const std::tuple<int, Vec3, Color> quads[] = {{0, {1, -1, 0}, kRed},      {1, {-0.5f, -0.5f, 0}, kGreen},
                                                  {2, {-0.5f, 0, 0}, kGreen}, {10, {1, 1, 0}, kBlue},
                                                  {33, {0, -3, 0}, kBlue},    {34, {}, runtime::kWhite}};
    for (const auto& [index, shift, color] : quads) {
        EXPECT_EQ(g.verts[index * 4], corner + shift) << index;
        EXPECT_EQ(g.cols[index * 4], color) << index;
    }

    label->SetEffectOutLight(false);
    // Both densities are out of range on purpose: 20 is cut to 8 and 1 is raised to 2. The count
    // below of 1 + 9 + 3 + 1 = 14 quads therefore results from the limited values.
    label->SetEffectShadowDensityX(20);
    label->SetEffectOutlineDensityY(1);
    label->SetEffectOutlineSize({0, 2});
    label->Settext("[80]A");
    EXPECT_EQ(Filled(label).verts.size(), 4u * (1 + 9 + 3 + 1));
    EXPECT_EQ(label->EffectShadowDensityX(), 8);
    EXPECT_EQ(label->EffectOutlineDensityY(), 2);
    // The markup [80] sets an alpha of 128 / 255, about 0.5, and the first quad shows that it
    // reaches the shadow as well. The reference g is still valid because the refill works on the
    // same geometry.
    EXPECT_NEAR(g.cols[0].a, 0.5f, 0.01f);
}

TEST_F(SpecialLabelsTest, AMiddleColourSplitsGlyphsButNotSymbolsOrLines) {
    auto* label = AddThreeColours("A:)[u][g]B");
    const UIGeometry& g = Filled(label);
    // Vertices 0 to 7 are the two halves of A, 8 to 11 the symbol, 12 to 19 the halves of B and 20
    // to 23 its underline. After [g], B keeps its split but is drawn white.
    ASSERT_EQ(g.verts.size(), 8u + 4 + 8 + 4);
    EXPECT_EQ(g.verts[0], (Vec3{1, -10, 0}));
    EXPECT_EQ(g.uvs[0], (g.uvs[1] + g.uvs[4]) * 0.5f);
    EXPECT_EQ(g.cols[0], kGreen);
    // The glyph reaches from y -2 to -18 in a line of 20 pixels whose middle is at -10. Its top is
    // thus 8 of 10 pixels on the way from green to red, which gives 0.8, and its bottom equally
    // far towards blue.
    EXPECT_NEAR(g.cols[1].r, 0.8f, 1e-5);
    EXPECT_NEAR(g.cols[4].b, 0.8f, 1e-5);
    EXPECT_EQ(g.cols[13], runtime::kWhite);
    EXPECT_EQ(g.cols[20], runtime::kWhite);

    label->SetEffectCenterPos(0);
    Filled(label);
    EXPECT_EQ(label->EffectCenterPos(), 0.01f);
}

TEST_F(SpecialLabelsTest, MarkupCannotSwitchOffAForcedStyle) {
    auto* label = AddLabel<UILabelExt>("[/b][/i]A");
    // Writes the fields directly, without setters; the refill in Filled then brings them into the
    // geometry.
    runtime::FromJson(R"({"mBold": true, "mItalic": true, "mReverseItalic": true})", runtime::TypeOf<UILabelExt>(),
                      label);
    const UIGeometry& g = Filled(label);
    // Sixteen vertices are the four copies of one bold glyph, although the text closes bold. With
    // both italic flags set the reverse one wins, so the top left corner lies left of the bottom
    // left one.
    ASSERT_EQ(g.verts.size(), 16u);
    EXPECT_LT(g.verts[1].x, g.verts[0].x);
}

TEST_F(SpecialLabelsTest, JustifiedThreeColourGlyphsStayWhole) {
    auto* effect = AddThreeColours("abcdefg");
    auto* complex = AddLabel<UIComplexLabel>("abcdefg");
    effect->Setalignment(UIEnum::eAlignment::eA_Justified);
    complex->Setalignment(UIEnum::eAlignment::eA_Justified);
    // The frame run for the first label also fills the second, so its geometry can be read
    // directly.
    const VertexList &halves = Filled(effect).verts, &sixes = complex->geometry.verts;
    EXPECT_GT(halves.back().x, 90);
    EXPECT_GT(sixes.back().x, 90);
    // Stretching the line has to move all vertices of a glyph by the same amount. Each pair
    // compared here lies on the same side of one glyph, so a difference would mean that it was
    // torn apart.
    for (int glyph = 0; glyph < 7; ++glyph) {
        EXPECT_EQ(halves[glyph * 8].x, halves[glyph * 8 + 4].x);
        EXPECT_EQ(sixes[glyph * 6].x, sixes[glyph * 6 + 4].x);
        EXPECT_EQ(sixes[glyph * 6 + 2].x, sixes[glyph * 6 + 5].x);
    }
}

TEST_F(SpecialLabelsTest, TheEffectLabelFindsWordsAndLinks) {
    auto* label = AddLabel<UILabelExt>("a [b]big[/b], [url=x]open link");
    // Indices count the markup too: 6 is the "i" of "big" and 22 the "p" of "open". Below, -1 and
    // 30 lie just outside the text and 1 is a space outside the link, so they find nothing.
    EXPECT_EQ(label->GetWordAtCharacterIndex(6), "big");
    EXPECT_EQ(label->GetWordAtPosition(runtime::Vec2{5, -10}), "a");
    EXPECT_EQ(label->GetUrlAtCharacterIndex(22), "x");
    for (const int index : {-1, 1, 30}) {
        EXPECT_FALSE(label->GetWordAtCharacterIndex(index));
        EXPECT_FALSE(label->GetUrlAtCharacterIndex(index));
    }
}

TEST_F(SpecialLabelsTest, TheComplexLabelDrawsGroupsOfSixInItsOwnDrawCall) {
    auto* label = AddLabel<UIComplexLabel>("A[u]B[/u]:)[b]C");
    const UILabel* plain = AddLabel("A");
    label->SetapplyGradient(true);
    label->SetgradientTop(kRed);
    label->SetgradientMiddle(kGreen);
    label->SetgradientBottom(kBlue);
    const UIGeometry& g = Filled(label);
    // A takes one group, the underlined B two, the symbol one and the bold C four.
    ASSERT_EQ(g.verts.size(), 6u * (1 + 2 + 1 + 4));
    EXPECT_THAT(std::span(g.verts).first(6), testing::ElementsAre(Vec3{1, -18, 0}, Vec3{1, -10, 0}, Vec3{9, -10, 0},
                                                                  Vec3{9, -18, 0}, Vec3{1, -2, 0}, Vec3{9, -2, 0}));
    EXPECT_NEAR(g.cols[0].b, 0.8f, 1e-5);
    EXPECT_NEAR(g.cols[1].g, 1, 1e-5);
    EXPECT_NEAR(g.cols[5].r, 0.8f, 1e-5);
    EXPECT_FALSE(label->drawCall->isRectRender);
    EXPECT_TRUE(plain->drawCall->isRectRender);
}

TEST_F(SpecialLabelsTest, AChatShowsItsLastLinesAndOutlivesItsList) {
    UITextList* chat = AddList(UIEnum::eUITextListStyle::eChat);
    // Five paragraphs are added, so "dropped" falls out. The last one wraps, which leaves five
    // lines, and a label of 60 pixels shows three of 20 pixels each.
    chat->paragraphHistory = 4;
    Frames();
    for (const char* text : {"dropped", "one", "two", "three", "wraps in two"}) {
        chat->Add(text);
    }
    EXPECT_EQ(ShownBy(*chat), "three\nwraps in\ntwo");
    // Twenty pixels are one line, so the view moves back by one.
    chat->OnDrag({0, -20});
    EXPECT_EQ(ShownBy(*chat), "two\nthree\nwraps in");

    UITextList* second = AddList(UIEnum::eUITextListStyle::eText);
    auto* bar = Add<UIScrollBar>();
    second->scrollBar = bar;
    bar->SetValue(0);
    Frames(2);
    EXPECT_EQ(ShownBy(*second), "one\ntwo\nthree");
    // Three of five lines are visible: 3 / 5 = 0.6.
    EXPECT_FLOAT_EQ(bar->barSize(), 0.6f);
    second->OnScroll(-1);
    EXPECT_EQ(bar->Value(), 1);
    EXPECT_EQ(ShownBy(*second), "three\nwraps in\ntwo");

    second->Clear();
    // A history of 0 still keeps the newest paragraph: "a" is gone and "b" remains, in the colour
    // the label had when it was added.
    second->paragraphHistory = 0;
    second->Add("a");
    second->textLabel->Setcolor(kRed);
    second->Add("b");
    EXPECT_EQ(second->textLabel->text(), "[FF0000]b[-]");
}

TEST_F(SpecialLabelsTest, ALabelShowsTheValueOfTheNotifyingBar) {
    UILabel *percent = AddLabel("none"), *progress = AddLabel("none");
    // Outside a bar's notification there is no value to show, so the text stays as it is.
    percent->SetCurrentPercent();
    EXPECT_EQ(percent->text(), "none");
    auto* bar = Add<UIProgressBar>();
    bar->onChange.emplace_back().Set(percent, "SetCurrentPercent");
    bar->onChange.emplace_back().Set(progress, "SetCurrentProgress");
    Frames();
    bar->SetValue(0.456f);
    EXPECT_EQ(percent->text(), "46%");
    EXPECT_EQ(progress->text(), "0.46");
}

}  // namespace
