/*
 * Checks that the setters and getters of the widget bridges agree. A Lua helper walks a bridge
 * table, finds the setter that belongs to a getter by its name, writes a value that differs from
 * the old one and reads it back. The C++ overloads bind a widget under a fresh id and hand that id
 * to the helper. The result is a sorted list of the names that failed, so an empty string means
 * that the pairs agree.
 */
#include <gmock/gmock.h>

#include "tests/support/WidgetBridgeFixture.h"
#include "ui/controls/animation/UISpriteAnimation.h"
#include "ui/controls/button/UIButtonScale.h"
#include "ui/controls/play/UIPlayAnimation.h"
#include "ui/controls/toggle/UIToggle.h"
#include "ui/controls/tween/TweenAlpha.h"
#include "ui/controls/tween/TweenColor.h"
#include "ui/controls/tween/TweenHeight.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/controls/tween/TweenRotation.h"
#include "ui/controls/tween/TweenScale.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"
#include "ui/text/UILabel.h"
#include "ui/widgets/bar/MyUISlider.h"
#include "ui/widgets/button/MyUIButton.h"
#include "ui/widgets/list/MyUIGridEx.h"
#include "ui/widgets/scroll/MyUIScrollView.h"
#include "ui/widgets/tree/MyTree.h"

namespace {

using namespace LightQz;

/// Writes each property of a bridge and expects to read the new value back.
class PropertyPairsTest : public WidgetBridgeFixture {
protected:
    // Change picks the new value by the type of the old one, so that a setter without effect is
    // noticed: a number becomes 1, or 0 if it was 1. A nil or a string becomes 'a'. Colors are
    // told from vectors by adding to the field r, which fails under pcall for a vector. A vector
    // is written as loose numbers, of which x and y are compared.
    PropertyPairsTest() {
        // A setter is named like colorSet for color, or SetValue for GetValue. A name without the
        // prefix Get comes back from gsub unchanged and finds the function itself, which the test
        // set ~= get leaves out. The parentheses around gsub drop its second result, the number of
        // replacements.
        lua.Run(R"(
            -- Returns the arguments for a setter, and a test of the value that the getter then returns.
            local function Change(old)
                if type(old) == 'boolean' then return { not old }, function(new) return new == not old end end
                if type(old) == 'number' then
                    local value = old == 1 and 0 or 1
                    return { value }, function(new) return new == value end
                end
                if type(old) ~= 'userdata' then return { 'a' }, function(new) return new == 'a' end end
                if pcall(function() return old.r + 0 end) then
                    return { { 0.25, 0.5, 0.75, 1 } }, function(new) return new.r == 0.25 and new.b == 0.75 end
                end
                return { 5, 6, 7, 8 }, function(new) return math.abs(new.x - 5) + math.abs(new.y - 6) < 0.01 end
            end
            function FailedPairs(bridge, id)
                local failed = {}
                for name, get in pairs(bridge) do
                    local set = rawget(bridge, name .. 'Set') or rawget(bridge, (name:gsub('^Get', 'Set')))
                    if set and set ~= get then
                        local arguments, isChanged = Change(get(h, id))
                        set(h, id, unpack(arguments))
                        if not isChanged(get(h, id)) then failed[#failed + 1] = name end
                    end
                end
                table.sort(failed)
                return table.concat(failed, ' ')
            end
        )");
    }

    // The id is raised before use, so the first widget gets 1, and the same id must go to Bind and
    // into the Lua call.
    std::string FailedPairs(const std::string& bridge, runtime::Component& widget) {
        Bind(++lastId, widget);
        return lua.Eval<std::string>("FailedPairs(UI." + bridge + ", " + std::to_string(lastId) + ")");
    }
    // Puts the component on a quad of its own, so that it shares no node with the widgets tested
    // before it.
    template <class T>
    std::string FailedPairs(const std::string& bridge) {
        return FailedPairs(bridge, *AddQuad(instance)->GetNode().Add<T>());
    }

    int lastId = 0;
};

TEST_F(PropertyPairsTest, ReadBackWhatAScriptWrote) {
    EXPECT_EQ(FailedPairs<UILabel>("UILabelBridge"), "");
    EXPECT_EQ(FailedPairs<UIPanel>("UIPanelBridge"), "");
    EXPECT_EQ(FailedPairs<UISprite>("UISpriteBridge"), "");
    // pairs and rawget see just the entries of the table itself, so a base bridge needs its own
    // walk, on a concrete widget.
    EXPECT_EQ(FailedPairs<UISprite>("UIBasicSpriteBridge"), "");
    EXPECT_EQ(FailedPairs<UITexture>("UITextureBridge"), "");
    EXPECT_EQ(FailedPairs<UIButtonScale>("UIButtonScaleBridge"), "");
    EXPECT_EQ(FailedPairs<ZUroz::MyUIButton>("MyUIButtonBridge"), "");
    EXPECT_EQ(FailedPairs<UIToggle>("UIToggleBridge"), "");
    EXPECT_EQ(FailedPairs<UISpriteAnimation>("UISpriteAnimationBridge"), "");
    EXPECT_EQ(FailedPairs<UIPlayAnimation>("UIPlayAnimationBridge"), "");
    EXPECT_EQ(FailedPairs<TweenAlpha>("UITweenerBridge"), "");
    EXPECT_EQ(FailedPairs<TweenAlpha>("TweenAlphaBridge"), "");
    EXPECT_EQ(FailedPairs<TweenColor>("TweenColorBridge"), "");
    EXPECT_EQ(FailedPairs<TweenHeight>("TweenHeightBridge"), "GetValue");  // No widget is 1 pixel high.
    EXPECT_EQ(FailedPairs<TweenPosition>("TweenPositionBridge"), "");
    EXPECT_EQ(FailedPairs<TweenRotation>("TweenRotationBridge"), "");
    EXPECT_EQ(FailedPairs<TweenScale>("TweenScaleBridge"), "");
    EXPECT_EQ(FailedPairs<MyUIGridEx>("MyUIGridExBridge"), "");
    EXPECT_EQ(FailedPairs<MyTree>("MyTreeBridge"), "");
    EXPECT_EQ(FailedPairs("UIScrollViewBridge", *Add<UIPanel>(instance)->GetNode().Add<MyUIScrollView>()), "");
    auto* bar = Add<ZUroz::MyUISlider>(instance);
    // The size functions of the slider work on its sprites, so both fields are set before the
    // walk. One sprite serves for both.
    bar->m_FG = bar->m_BG = Add<UISprite>(instance);
    EXPECT_EQ(FailedPairs("MyUISliderBridge", *bar), "");
}

}  // namespace
