/*
 * Checks the label functions that scripts use to set, style and measure text. The fixture binds
 * one label as id 1 and gives it a font of fixed width, so that the expected sizes can be worked
 * out by counting characters.
 */
#include <gmock/gmock.h>

#include "tests/support/FixedFont.h"
#include "tests/support/WidgetBridgeFixture.h"
#include "ui/text/UILabel.h"

namespace {

class UILabelBridgeTest : public WidgetBridgeFixture {
protected:
    UILabelBridgeTest() {
        label->SetbitmapFont(MakeFixedFont());
        label->SetfontSize(20);
        lua.Run("L = UI.UILabelBridge");
    }

    LightQz::UILabel* const label = Bind<LightQz::UILabel>(1);
};

TEST_F(UILabelBridgeTest, EscapedLineBreaksAreMarkup) {
    // Lua's long brackets keep the backslash, so the setter receives two characters and makes the
    // line break itself. It leaves \t alone, and with encoding off it leaves \n alone as well.
    lua.Run(R"(L.textSet(h, 1, [[中\n\nb\t]]))");
    EXPECT_EQ(label->text(), "中\n\nb\\t");
    lua.Run(R"(L.supportEncodingSet(h, 1, false); L.textSet(h, 1, [[a\nb]]))");
    EXPECT_EQ(label->text(), "a\\nb");
    lua.Run("L.textSet(h, 1, nil); assert(L.text(h, 1) == '')");
}

TEST_F(UILabelBridgeTest, OnlyTheTextSetterToleratesAMissingLabel) {
    Bind<LightQz::UIPanel>(2);
    // These are a component of another type, an id without a binding and a handle without an
    // instance.
    for (const std::string address : {"h, 2", "h, 3", "h + 100, 1"}) {
        lua.Run("L.textSet(" + address + ", 'x')");
        EXPECT_NE(lua.ErrorOf("L.text(" + address + ")"), "") << address;
        EXPECT_NE(lua.ErrorOf("L.fontSizeSet(" + address + ", 9)"), "") << address;
    }
    EXPECT_NE(lua.ErrorOf("L.gradientTopSet(h, 1, {1, 0, 0})"), "");
    EXPECT_EQ(label->text(), "");
}

TEST_F(UILabelBridgeTest, ScriptsSetUpAndMeasureText) {
    // A character is 10 wide: 'go here ' has 8, hence 80. The 12 characters after [b] need 120, so
    // an offset of 2 leaves the ten that take 100. SubstringCalculateOffset counts visible
    // characters and keeps the markup: it skips one and takes two.
    lua.Run(R"(
        L.textSet(h, 1, 'go [url=there]here[/url] ')
        L.effectDistanceSet(h, 1, 2, 3)
        L.effectColorSet(h, 1, {1, 0, 0, 1})
        assert(L.printedSize(h, 1).x == 80 and #L.GetLocalCorners(h, 1) == 4)
        assert(L.GetUrlAtPositionVec2(h, 1, 5, 0) == 'there')
        assert(L.GetUrlAtCharacterIndex(h, 1, 0) == nil)
        assert(L.Wrap(h, 1, 'short', nil, 20) and not L.Wrap(h, 1, 'far too long for it', '', 20))
        assert(L.CalculateOffsetToFit(h, 1, '[b]0123456789ab') == 2)
        assert(L.SubstringCalculateOffset(h, 1, '[b]中文ab[/b]', 1, 2) == '[b]文a[/b]')
        L.SetAlignment(h, 1, 7))");
    EXPECT_EQ(label->effectDistance(), (runtime::Vec2{2, 3}));
    EXPECT_EQ(label->effectColor(), (runtime::Color{1, 0, 0, 1}));
    EXPECT_EQ(static_cast<int>(label->alignment()), 7);
}

}  // namespace
