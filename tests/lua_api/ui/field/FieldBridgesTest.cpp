/*
 * Tests the Lua bridges of input fields, popup lists and bitmap fonts. Scripts change a bound
 * control, and the recorded callbacks show whether the change was reported and with which id.
 * Several steps depend on the value or handler that the step before has left, so their order
 * matters.
 */
#include <gmock/gmock.h>

#include "tests/support/FixedFont.h"
#include "tests/support/WidgetBridgeFixture.h"
#include "ui/controls/field/UIInput.h"
#include "ui/controls/popup/UIPopupList.h"

namespace {

using namespace LightQz;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class FieldBridgesTest : public WidgetBridgeFixture {
protected:
    std::vector<std::string> Events(const std::string& code) {
        lua.Run(code);
        return lua.Flush();
    }
    // Matches exactly one change callback with this id; a second message of any kind fails it.
    static auto Only(int id) {
        return ElementsAre("LuaCallBackMgr.CallEventCallbackDic(1) int0=" + std::to_string(id));
    }
};

TEST_F(FieldBridgesTest, AnInputFieldReportsChangesAndSubmits) {
    Bind<UIInput>(1);
    lua.Run("I, E = UI.UIInputBridge, UI.EventDelegateBridge");
    lua.Run("I.AddChangeEventHandler(h, 1, 5); I.AddChangeEventHandler(h, 1, 6); I.AddSubmitEventHandler(h, 1, 7)");
    // Id 6 was added while 5 was in place and is ignored.
    EXPECT_THAT(Events("I.SetSymbolStr(h, 1, '[b]a中[/b]')"), Only(5));
    lua.Run("assert(I.GetTextByteLength(h, 1) == 5 and I.GetCursorPosition(h, 1) == 2)");
    // `Set` is silent because of its false argument. Validation then turns '1x2' into '12', which
    // the field already holds, so there is no change to report.
    EXPECT_THAT(Events("I.SetValidation(h, 1, 1); I.Set(h, 1, '12', false); I.SetValue(h, 1, '1x2')"), IsEmpty());
    // Removal works with id 0 although 5 was registered. Clearing the text is then silent and only
    // the submit handler answers.
    EXPECT_THAT(Events("I.RemoveChangeEventHandler(h, 1, 0); I.SetText(h, 1, nil); I.Submit(h, 1)"), Only(7));
    EXPECT_THAT(Events("E.AddEventInputChangeHandler(h, 1, 8); I.SetText(h, 1, '3')"), Only(8));
    EXPECT_THAT(Events("E.RemoveEventInputChangeHandler(h, 1); I.SetText(h, 1, '4')"), IsEmpty());
}

TEST_F(FieldBridgesTest, APopupListKeepsItsValueOnlyOnRequest) {
    Bind<UIPopupList>(1);
    lua.Run("P = UI.UIPopupListBridge; P.AddEventHandler(h, 1, 5)");
    // Only the first match is removed, so a, b, a becomes b, a.
    lua.Run(
        "P.SetItems(h, 1, {'a', 'b', 'a'}); P.RemoveItem(h, 1, 'a'); assert(table.concat(P.GetItems(h, 1)) == 'ba')");
    // Without the keep flag the choice is reported, but the value is nil again afterwards.
    EXPECT_THAT(Events("P.SetValue(h, 1, 'a'); assert(P.GetValue(h, 1) == nil)"), Only(5));
    // Selecting the value that is already kept is not reported a second time.
    EXPECT_THAT(Events("P.SetKeepValue(h, 1, true); P.SetValue(h, 1, 'b'); P.SetSelection(h, 1, 'b')"), Only(5));
    EXPECT_THAT(Events("assert(P.GetValue(h, 1) == 'b'); P.SetValue(h, 1, nil)"), IsEmpty());
    // An unknown instance is accepted by `Close` but not by `GetIsOpen`, which returns false only
    // for an unbound index.
    lua.Run("P.Close(-1, 1); assert(P.GetIsOpen(h, 99) == false)");
    EXPECT_NE(lua.ErrorOf("P.GetIsOpen(-1, 1)"), "");
}

TEST_F(FieldBridgesTest, AFontGainsAndLosesSymbols) {
    Bind(1, *MakeFixedFont());
    Bind<UIInput>(2);
    // The renamed symbol keeps its sprite. It is the font's only symbol, so removing it leaves
    // none.
    lua.Run("F = UI.UIFontBridge; F.RenameSymbolBefore(h, 1, ':)', ':D'); assert(F.UsesSprite(h, 1, 'smile'))");
    lua.Run("F.RemoveSymbol(h, 1, ':D'); assert(not F.hasSymbols(h, 1) and F.defaultSize(h, 1) == 20)");
    // Index 2 holds an input field, and the error names the type that was expected.
    EXPECT_THAT(lua.ErrorOf("F.texWidthSet(h, 2, 8)"), HasSubstr("UIFont"));
}

}  // namespace
