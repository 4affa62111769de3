/*
 * Drives the script modules for loading, showing and listening to views from Lua, on a small
 * template whose root binds a button as id 1. The fixture starts the UI, then leaves the modules,
 * the helper Open and a fresh handle h as Lua globals, so that later lua.Run chunks share them.
 * The tests go from plain calls, through handlers that destroy the view being closed, to a sweep
 * of odd arguments.
 */
#include <gmock/gmock.h>

#include "lua_api/ui/UIEventListenerBridge.h"
#include "tests/support/UIFacadeFixture.h"

namespace {

class FacadeModulesTest : public UIFacadeFixture {
protected:
    FacadeModulesTest() {
        AddTemplate("view", tree::Node("view", tree::Panel() + "," + tree::Binder(R"([1, "button", "UIWidget"])"),
                                       tree::Node("button", tree::Component("Internal.UIWidget"))));
        StartUI();
        lua.Run(R"(
            Res, Show, L = luaBridge.load.UIResFacade, luaBridge.load.UIShowFacade, luaBridge.UIBridge.UIEventListenerBridge
            function Open(h, selfTween)
                Show.OpenView(50, h, Show.MainUI, 0, 10, 20, true, true, 'Left', selfTween, true, true, true, true, 0.5, -1, 0, false)
            end
        )");
        lua.Run("h = " + std::to_string(NewInstance("view")));
    }
    // The listener state is reset through a static function, so it does not end with the fixture.
    // This destructor runs before that of the base class, whose members still exist here.
    ~FacadeModulesTest() override { luaBridge::UIEventListenerBridge::Reset(); }
};

TEST_F(FacadeModulesTest, ScriptsReachInstancesAndFields) {
    lua.Run(R"(
        Open(h, false)
        assert(Show.GetObjRootPanelDepth(h) == 6003 and Show.LayerDepth[Show.Effect] == 11000)
        assert(Show.IsMainUIPlayOut() and Show.panelTween.isOut and #Show.GetAllHideUIDirection() == 15)
        assert(Show.inst:GetLayer(Show.Tip) ~= nil and Show.inst:GetLayer(13) == nil and Show.rootManualHeight() == 720)
        assert(Res.pathDic.view.m_useCount == 1 and Res.inst:GetResCell('other') == nil)
        assert(Res.inst:LoadByPathWithAutoUid(0, 3, false, {'view'}, false) > 0)
        Show.ScreenFadeOut(0.1)
        Show.SetParentTran(h, 1, Show.DefaultUI, 'Up', true, true, 40)
    )");
    // Waiting 0.5 outlasts the fade of 0.1, so the alpha is read at its end value.
    Wait(0.5);
    EXPECT_EQ(luaBridge::UIShowFacade::inst()->screenTween->Get<LightQz::UIWidget>()->GetAlpha(), 0);
    EXPECT_EQ(luaBridge::UIResFacade::GetObjByFindIdAndComponentID(1, 1)->Parent()->Name(), "upTran");
}

TEST_F(FacadeModulesTest, HandlersMayDestroyTheirViewOrRebootLua) {
    // One click sets off a chain on a single h: the click handler closes the view, and the control
    // handler destroys it.
    lua.Run(R"(
        function LuaCallBackMgr.CallVoidDelegateList() Show.CloseView(h, false, false) end
        function UIShowMgr.CallControlDestroyById() Res.DestroyObject(h) end
        Open(h, true)
        L.RegistonClick(h, 1, 7)
        L.CallonClick(h, 1, 1)
    )");
    lua.Flush();
    Wait(0.5);
    EXPECT_TRUE(lua.Eval<bool>("Res.GetObjByFindId(h) == nil and not Show.GetCurMaskState()"));

    // This handler runs inside CloseView.
    lua.Run(R"(
        function CharacterMgr.RoleReShow() Res.DestroyAllObject() end
        h = Res.GetNewFindId('view')
        Open(h, true)
        Show.CloseView(h, false, false)
        Show.InitRoot(2)
        h = Res.GetNewFindId('view')
        Open(h, true)
        Show.CloseView(h, false, false)
    )");
    // The second closing gets no wait before the reboot, so whatever is left of it meets a new Lua
    // state.
    lua.Boot();
    Wait(0.5);
    EXPECT_FALSE(log.Contains("null reference"));
}

/// Calls every function of the modules with each combination of handle, index and further arguments.
TEST_F(FacadeModulesTest, NoArgumentsCrashTheClient) {
    // Five handles and four indices give 20 calls per function, with one tail drawn at random for
    // each call. pcall absorbs Lua errors. The functions in skipped would write a file or remove
    // objects that later calls need. The second sweep follows DestroyAllObject, so h then names a
    // destroyed view.
    lua.Run(R"(
        local UI = luaBridge.UIBridge
        local skipped = {SaveFileToProject = true, DestroyAllObject = true, DestroyObject = true, DestoryStoryObject = true}
        local tails = {{}, {0, 0, 0}, {true, true, true}, {2^31 - 1, -2^31, 0/0}, {'Left', {}, {1, 2}}, {8, 'Up', true, true, 2^31}}
        local function CallAll()
            for _, module in ipairs{Res, Show, L, UI.SceneNodeBridge, UI.ComponentBridge} do
                for name, f in pairs(module) do
                    for _, handle in ipairs(type(f) == 'function' and not skipped[name] and {h, 999, -1, Res.inst, Show.inst} or {}) do
                        for _, index in ipairs{0, 1, 77, true} do
                            pcall(f, handle, index, unpack(tails[math.random(#tails)]))
                        end
                    end
                end
            end
        end
        math.randomseed(1)
        Open(h, true)
        CallAll()
        Res.DestroyAllObject()
        skipped.InitRoot = true
        CallAll()
    )");
    // Work that the calls put off to a later frame has to run too.
    Frames(2);
}

}  // namespace
