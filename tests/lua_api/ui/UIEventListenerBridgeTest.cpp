/*
 * Checks how widget events reach script callbacks. Registering ties a callback id to a bound
 * component and a kind of event; the tests then deliver the event through the widget or fire the
 * record directly, and remove it again. The calls into the callback manager are recorded as text,
 * and Events returns what the last piece of code caused. A flush empties that record, so each
 * check starts from nothing.
 */
#include <gmock/gmock.h>

#include "components/collision/Collider2DQuick.h"
#include "tests/support/WidgetBridgeFixture.h"
#include "ui/controls/button/UIButton.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class UIEventListenerBridgeTest : public WidgetBridgeFixture {
protected:
    // The first quad gets a collider and the second does not, which one test relies on. The member
    // button is initialized before this body runs, so it can be used here.
    UIEventListenerBridgeTest() {
        button.Add<LightQz::BoxCollider2DQuick>();
        Bind<QuadWidget>(2);
        lua.Run("L = UI.UIEventListenerBridge");
    }
    std::vector<std::string> Events(const std::string& code) {
        lua.Run(code);
        return lua.Flush();
    }

    runtime::Node& button = Bind<QuadWidget>(1)->GetNode();
};

TEST_F(UIEventListenerBridgeTest, EveryKindIsDeliveredFiredAndRemoved) {
    // In these texts int0 is the callback id and int1 is the component id from the registration.
    const std::string voidEvent = "CallVoidDelegateList(1) int0=7 int1=1 int2=1";
    const std::string flagEvent = "CallBoolDelegateDic(1) int0=7 int1=1 bool0=true";
    const std::tuple<std::string, std::string, std::string> kinds[] = {
        {"onSubmit", "", voidEvent},
        {"onClick", "", voidEvent},
        {"onDoubleClick", "", voidEvent},
        {"onDragStart", "", voidEvent},
        {"onDragOver", "", voidEvent},
        {"onDragOut", "", voidEvent},
        {"onDragEnd", "", voidEvent},
        {"onHover", ", true", flagEvent},
        {"onSelect", ", true", flagEvent},
        {"onTooltip", ", true", flagEvent},
        {"OnPress", ", true", flagEvent},
        {"onScroll", ", 0.5", "CallFloatDelegateDic(1) int0=7 int1=1 float0=0.5"},
        {"onKey", ", 13", "CallKeyCodeDelegateDic(1) int0=7 int1=1 int2=13"},
    };
    for (const auto& [kind, value, event] : kinds) {
        SCOPED_TRACE(kind);
        // Cutting two letters drops either spelling of the prefix, so onClick gives L.OnClick and
        // OnPress gives L.OnPress. The other function names keep the kind as it is written.
        const std::string deliver = "L.On" + kind.substr(2) + "(h, 1" + value + ")";
        lua.Run("L.Regist" + kind + "(h, 1, 7)");
        EXPECT_THAT(Events(deliver), ElementsAre("LuaCallBackMgr." + event));
        EXPECT_THAT(Events("L.Call" + kind + "(h, 1, 1" + value + ")"), ElementsAre("LuaCallBackMgr." + event));
        // The last number is not the callback id: 1 fires the record of callback 7, while 9 finds
        // nothing and raises an error.
        EXPECT_NE(lua.ErrorOf("L.Call" + kind + "(h, 1, 9" + value + ")"), "");
        EXPECT_THAT(Events("L.Remove" + kind + "(h, 1, 7); " + deliver), IsEmpty());
    }
}

TEST_F(UIEventListenerBridgeTest, ClickReportsThreeKindsAndThePosition) {
    // Without a parent, the local position is also the world position, so the click should report
    // exactly 2 and 3.
    button.SetParent(nullptr, runtime::Keep::Local);
    button.Transform().SetPosition({2, 3, 0});
    // The second RegistonClick replaces callback 9 by 2. The expected list 1,2,3 therefore follows
    // before, click and after, not the order of registration.
    lua.Run(R"(
        L.RegistonAfterClick(h, 1, 3)
        L.RegistonClick(h, 1, 9)
        L.RegistonClick(h, 1, 2)
        L.RegistonBeforeClick(h, 1, 1)
        L.setButtonClickFun(5)
    )");
    button.Send("OnClick");
    EXPECT_THAT(lua.Flush(), testing::UnorderedElementsAre(testing::HasSubstr("CallVoidDelegateList(3) int0=1,2,3"),
                                                           testing::HasSubstr("int0=5 float0=2 float1=3")));
    EXPECT_THAT(Events("L.Clear(h, 1); L.OnClick(h, 1)"), IsEmpty());
}

TEST_F(UIEventListenerBridgeTest, RecordsBelongToTheCallbackId) {
    lua.Run("L.RegistonClick(h, 1, 7); L.RegistonHover(h, 1, 7); L.RegistonClick(h, 2, 7)");
    EXPECT_THAT(Events("L.OnClick(h, 2)"), IsEmpty());  // It has no collider.
    // Callback 7 was registered last for component 2, so a click on component 1 reports int1=2.
    EXPECT_THAT(Events("L.OnClick(h, 1)"), ElementsAre(testing::HasSubstr("int0=7 int1=2")));

    EXPECT_THAT(Events("L.RemoveonClick(h, 2, 7); L.OnHover(h, 1, true)"), IsEmpty());
    // The removal named component 2, so component 1 still listens for clicks. Its click now finds
    // no record for callback 7 and raises an error instead of staying silent.
    EXPECT_THAT(lua.ErrorOf("L.OnClick(h, 1)"), testing::HasSubstr("is not registered"));
    EXPECT_NE(lua.ErrorOf("L.RegistonClick(h + 1, -3, 7)"), "");
}

TEST_F(UIEventListenerBridgeTest, OtherFunctions) {
    const std::string path = runtime::Files::PersistentFolder() + "/saved-by-script.txt";
    lua.Run("L.SaveFileToProject('" + path + "', 'abc'); L.lisDic.key = {'a'}; assert(L.lisDic.key[1] == 'a')");
    EXPECT_EQ(runtime::Files::Read(path).size(), 6u);
    // The checks above do not end the test when they fail, so the file is deleted in that case
    // too.
    runtime::Files::Delete(path);

    Bind<LightQz::UIButton>(3)->SetnormalSprite("up");
    EXPECT_THAT(
        Events(
            "ZUroz.CsCallLuaMgr.OnButtonClickSound(luaBridge.load.UIResFacade.GetBinderByFindId(h):GetComponent(3))"),
        ElementsAre(testing::StartsWith("LuaSoundBridgeMgr.OnButtonClickSound(")));
}

}  // namespace
