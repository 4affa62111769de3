#include "app/startup/FirstMeet.h"
#include "lua_api/ui/floating/LostHpBridgeManager.h"
#include "objects/overlays/drops/DropItemHandler.h"
#include "objects/overlays/floating/FloatStringEffectManager.h"
#include "tests/support/ClientFixture.h"

namespace {

using LightQz::eCombineType;

class OverlaysInClientTest : public ClientFixture {
protected:
    /// Starts the sample. The script then counts the answers to `RequestAtlas` in `events`.
    void Play() {
        Bake();
        PlayToLoginScreen();
        DefineRequestAtlas();
    }
    static void DefineRequestAtlas() {
        RunLua(R"(
            require("Core.Character.LostHp.LostHpManager")
            events = 0
            function RequestAtlas()
                local id = LuaCallBackMgr.Register(function() events = events + 1 end)
                return ZUroz.LostHpBridgeManager.SetFlowEffect(id)
            end)");
    }

    /// The slots of the first group of dropped items that are in use. An empty group is inactive.
    static std::vector<runtime::Vec4> DroppedItems() {
        const runtime::Node* group = runtime::Node::Find("MergePool0");
        if (group == nullptr) {
            return {};
        }
        const runtime::Material& material = *group->Get<runtime::Renderer>()->SharedMaterial();
        auto slots = *material.Values().Find<std::vector<runtime::Vec4>>(runtime::Shader::Id("_Transforms"));
        std::erase(slots, runtime::Vec4());
        return slots;
    }
};

TEST_F(OverlaysInClientTest, EachAcceptedRequestForTheAtlasGetsOneEventAndTextsThenAppear) {
    Play();
    EXPECT_TRUE(Eval<bool>("RequestAtlas()"));
    EXPECT_FALSE(Eval<bool>("RequestAtlas()"));
    RunUntilLua("events > 0");
    EXPECT_TRUE(Eval<bool>("RequestAtlas()"));
    RunFrames(10);
    EXPECT_EQ(Eval<int>("events"), 2);

    const std::pair<const char*, int32_t> names[] = {
        {"a_b_damage", 100}, {"a_b_damage_+", 110}, {"a_b_damage_-", 111}, {"a_b_damage_0", 112}, {"a_b_damage_7", 107},
        {"a_damage", 0},     {"a_b_damage_1_2", 0}, {"a_b_damage_x", 100}, {"a_b_unknown", 0},
    };
    for (const auto& [name, index] : names) {
        EXPECT_EQ(ZUroz::LostHpBridgeManager::GlyphIndex(name), index) << name;
    }
    EXPECT_NE(LightQz::Atlas::GetInst().GetAtlasInfo(112, eCombineType::eCT_ImageTrans), nullptr);

    RunLua("luaBridge.manager.DisplayBridgeManager.SetFlowEffect({101, 112}, 'damage', 0, 16, 0, 1, 0)");
    RunFrames(2);
    EXPECT_NE(runtime::Node::Find("ScreenCombineTransSprite"), nullptr);
    RunUntil([] { return LightQz::FloatStringEffectManager::Inst->GetFloatStringCount() == 0; });
}

TEST_F(OverlaysInClientTest, ARequestForTheAtlasEndsAlsoWhenItsTemplateIsReleasedMeanwhile) {
    Play();
    EXPECT_TRUE(Eval<bool>("RequestAtlas()"));
    RunLua("luaBridge.manager.UIObjectBridgeManager.DestroyUIByName('pre_fightword', true)");
    RunFrames(20);
    EXPECT_EQ(Eval<int>("events"), 1);
}

TEST_F(OverlaysInClientTest, AnAtlasWithoutItsImageStopsNoScript) {
    Bake();
    const std::string path = sample.PackageFolder() + "/ui/atlas/pre_fightword.assetbundle";
    std::string bundle = runtime::Files::ReadText(path);
    bundle[bundle.rfind("pre_fightword_texture")] = 'x';  // The material names an image that the bundle lacks.
    runtime::Files::WriteText(path, bundle);
    PlayToLoginScreen();
    DefineRequestAtlas();
    for (const char* answered : {"events == 1", "events == 2"}) {
        EXPECT_TRUE(Eval<bool>("RequestAtlas()"));
        RunUntilLua(answered);
    }
}

TEST_F(OverlaysInClientTest, ScriptsThatStartWhileTheAtlasLoadsForTheOldOnesGetTheirOwnAnswer) {
    Play();
    for (const int framesBeforeRequest : {0, 20}) {
        EXPECT_TRUE(Eval<bool>("RequestAtlas()"));
        ZUroz::FirstMeet::Instance().ReloadProcess();
        RunUntil(
            [] { return LightQz::LuaSingleton::CurrentState() != nullptr && Eval<bool>("not events and LoginView"); });
        RunFrames(framesBeforeRequest);
        DefineRequestAtlas();
        EXPECT_TRUE(Eval<bool>("RequestAtlas()"));
        RunUntilLua("events > 0");
        RunFrames(10);
        EXPECT_EQ(Eval<int>("events"), 1);
        EXPECT_NE(LightQz::Atlas::GetInst().GetAtlasInfo(112, eCombineType::eCT_ImageTrans), nullptr);
    }
}

TEST_F(OverlaysInClientTest, ScriptsDropMoveAndReleaseItems) {
    Play();
    RunUntil([] { return LightQz::DropItemHandler::background() != nullptr; });
    RunLua(R"(
        drops = luaBridge.manager.DPItemBridgeManager
        drops.CreateItem(5)
        drops.CreateItem(5)
        drops.SetPos(5, 1, 2, 3))");
    RunFrames(6);
    EXPECT_EQ(DroppedItems(), (std::vector<runtime::Vec4>{{1, 2, 3, 1}}));
    RunLua("drops.Release(5)");
    RunFrames(6);
    EXPECT_TRUE(DroppedItems().empty());
    EXPECT_FALSE(Eval<bool>("pcall(drops.Release, 5) or pcall(drops.SetPos, 6, 0, 0, 0)"));
}

TEST_F(OverlaysInClientTest, TheBridgesSurviveWrongArguments) {
    Play();
    Eval<bool>("RequestAtlas()");
    RunUntilLua("events > 0");
    RunLua(R"(
        local manager = luaBridge.manager
        local drops, flow = manager.DPItemBridgeManager, manager.DisplayBridgeManager.SetFlowEffect
        for _, value in ipairs{0, 1, -1, 2 ^ 31 - 1, 2 ^ 40, 0 / 0, math.huge, "x", {}, {"x"}, true, print} do
            for _, call in ipairs{drops.CreateItem, drops.SetPos, drops.Release, ZUroz.LostHpBridgeManager.SetFlowEffect} do
                pcall(call)
                pcall(call, value)
                pcall(call, value, value, value, value)
            end
            pcall(flow, value, "damage", 0, 16, 0, 0, 0)
            pcall(flow, {101, value}, "damage", value, value, value, value, value)
        end)");
    RunUntil([] { return LightQz::FloatStringEffectManager::Inst->GetFloatStringCount() == 0; });
    log.Clear();
}

}  // namespace
