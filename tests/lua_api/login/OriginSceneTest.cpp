/*
 * Loads login scenes from bundles written on the fly and checks the scene manager, the role
 * controller inside the scene and the render settings that a data bundle brings along. The manager
 * is a single shared object, initialised on a fresh root node for each test. Loads, updates and
 * role changes take frames to finish, so a test issues a request, steps frames and then reads the
 * recorded events, the node tree or the log.
 */
#include <gmock/gmock.h>

#include "lua_api/login/ActionController.h"
#include "lua_api/login/OriginSceneManager.h"
#include "lua_api/login/SceneData.h"
#include "render/post/image/Bloom.h"
#include "resources/download/EncryptResInfo.h"
#include "resources/download/SplitPack.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/scene/Scene.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/EngineFixture.h"
#include "tests/support/TestServer.h"

namespace {

using namespace OriginLoad;
using runtime::AssetKind;
using runtime::Files;
using runtime::Node;
using testing::ElementsAre;
using testing::IsEmpty;

/// Two roles with the keys 1 and 2. Every state lasts one second.
constexpr std::string_view kTwoRoles = R"({
    "materials": {"skin": {"shader": "lightqz/specific/talo/player_flow_light_phone"}},
    "components": [{"type": "OriginLoad.ActionController", "fields": {
        "createPlayerGo": "create_player", "chosePlayerGo": "choice", "LightGo": "sun",
        "_cameraCratePlayer": "create_player/pre_camera_wd003",
        "actionVOList": [[1, "create_player/a", "attack", "back"], [2, "create_player/b", "attack", "back"]]}}],
    "children": [
        {"name": "sun", "rotation": [0, 0, -90], "components": [{"type": "NativeEngine.Light"}]},
        {"name": "choice", "active": false, "components": [
            {"type": "OriginLoad.LoginShadowCloser", "fields": {"_toCloseShadow": [null, "create_player/a"]}}]},
        {"name": "create_player", "children": [
            {"name": "a", "children": [{"name": "effect"}], "components": [
                {"type": "NativeEngine.Animator", "fields": {"controller": {"asset": "role"}}},
                {"type": "NativeEngine.MeshRenderer", "fields": {"sharedMaterial": {"material": "skin"}}}]},
            {"name": "b", "components": [{"type": "NativeEngine.Animator", "fields": {"controller": {"asset": "role"}}}]},
            {"name": "pre_camera_wd003",
             "components": [{"type": "NativeEngine.Animator", "fields": {"controller": {"asset": "camera"}}}],
             "children": [{"name": "Camera", "children": [{"name": "Camera", "components": [
                {"type": "NativeEngine.Camera", "fields": {"enabled": false}},
                {"type": "LightQz.CommonSystem.Proxy.Component.Bloom"}]}]}]}]}]})";

class OriginSceneTest : public EngineFixture {
protected:
    OriginSceneTest() { manager.Init(Node::Create("Root")); }
    // The render settings belong to the whole process; without the reset, fog from one test would
    // reach the next.
    ~OriginSceneTest() override { runtime::RenderSettings::Current() = {}; }

    static std::vector<uint8_t> SceneBundle(const std::string& name, std::string_view tree = kTwoRoles) {
        // Packs the scene with the two controllers that its animators name. For a role, playState
        // 1 leads from stand to front and 2 from front to back, which returns to stand at its end.
        // The attack of the camera likewise returns to idle by itself.
        return BundleWriter()
            .Add(name, AssetKind::Scene, tree)
            .Add("role", AssetKind::Controller, R"({"parameters": [["playState", 0]], "layers": [[[
                {"name": "stand", "transitions": [[1, 0, 1]]}, {"name": "front", "transitions": [[2, 0, 2]]},
                {"name": "back", "transitions": [{"to": 0, "atEnd": true}],
                 "behaviours": ["OriginLoad.StandAct"]}]]]})")
            .Add("camera", AssetKind::Controller, R"({"layers": [[[
                {"name": "idle"}, {"name": "showappear"}, {"name": "back"},
                {"name": "attack", "transitions": [{"to": 0, "atEnd": true}],
                 "behaviours": ["OriginLoad.CameraAttackAct"]}]]]})")
            .Bytes();
    }
    static std::vector<uint8_t> FoggyDataBundle() {
        return BundleWriter()
            .Add("data", AssetKind::Tree, R"({"components": [{"type": "OriginLoad.SceneData",
                 "fields": {"_fog": true, "_fogMode": 2, "_fogEndDistance": 40, "_ambientMode": 1}}]})")
            .Bytes();
    }
    static void WriteScene(const std::string& folder, const std::string& name, std::string_view tree = kTwoRoles) {
        Files::Write(folder + "/scenes/" + name + ".assetbundle", SceneBundle(name, tree));
    }
    void Request(const std::string& name, int32_t id = 1) {
        manager.LoadScene(
            name, [this](int32_t ended) { events.push_back("loaded " + std::to_string(ended)); },
            luaBridge::CallbackId(id));
    }
    // The wait ends on the callback, which also comes when loading fails, so callers have to check
    // the outcome themselves. Events must be empty beforehand, or an old entry would end the wait
    // early.
    void LoadScene(const std::string& name) {
        Request(name);
        FramesUntil([this] { return !events.empty(); });
        events.clear();
    }
    void ShowCreation() {
        // One recorder serves both callbacks; the id passed back tells them apart, 7 for enter and
        // 8 for exit.
        const auto record = [this](int32_t id, const std::string&) { events.push_back(id == 7 ? "enter" : "exit"); };
        manager.InitShowCreateRole({record, luaBridge::CallbackId(7), record, luaBridge::CallbackId(8)});
    }
    static std::string StateOf(std::string_view node) {
        return Node::Find(node)->Get<runtime::Animator>()->Current()->name;
    }
    // Memory stays the same for both levels, so the processor speed alone makes the difference.
    static void SetDeviceLevel(bool high) {
        runtime::Device::Current().processorMhz = high ? 3000 : 1000;
        runtime::Device::Current().memoryMegabytes = 4000;
    }

    OriginSceneManager& manager = OriginSceneManager::GetIns();
    std::vector<std::string> events;
};

TEST_F(OriginSceneTest, ASceneReplacesThePreviousOneAndItsDataSetsTheRenderSettings) {
    WriteScene(shipped, "first");
    WriteScene(shipped, "second", R"({"name": "shipped"})");
    // The same scene exists in both folders under different content; finding the node "updated"
    // later proves that the writable copy wins over the shipped one.
    WriteScene(writable, "second", R"({"name": "updated"})");
    Files::Write(shipped + "/scenes/first_data.assetbundle", FoggyDataBundle());
    LoadScene("first");
    const runtime::RenderSettings& settings = runtime::RenderSettings::Current();
    EXPECT_TRUE(settings.fog);
    EXPECT_EQ(settings.fogMode, runtime::FogMode::Exponential);
    EXPECT_EQ(settings.ambientMode, runtime::AmbientMode::Gradient);
    const runtime::Ref<ActionController> controller = manager.GetActionController();
    // Requesting the scene that is already loaded answers inside the call, without a frame, and
    // under the new id. The controller reference would turn empty if the scene had been loaded
    // again.
    Request("first", 5);
    EXPECT_THAT(std::exchange(events, {}), ElementsAre("loaded 5"));
    EXPECT_TRUE(controller);

    log.Clear();
    LoadScene("second");
    EXPECT_NE(Node::Find("updated"), nullptr);
    EXPECT_EQ(Node::Find("first"), nullptr);
    EXPECT_EQ(manager.GetActionController(), nullptr);
    EXPECT_THAT(runtime::Loaded<SceneData>(), IsEmpty());
    EXPECT_THAT(runtime::Loaded<runtime::AnimatorController>(), IsEmpty());
    // The second scene has no data bundle, so the values of the first stay in force, and the
    // absent bundle leaves no line in the log.
    EXPECT_EQ(settings.fogEnd, 40);
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(OriginSceneTest, ASplitPackBuildOpensScrambledBundlesUnderScrambledNames) {
    using LightQz::SplitPack;
    runtime::Device::Current().platform = runtime::RunningPlatform::IPhone;
    ZUroz::BuildConfig::splitePackKey = "edition";
    ZUroz::BuildConfig::splite_packreskey = "key";
    // Builds a bundle as the split pack reader expects it. The path is encoded together with its
    // folder, while the extension is added afterwards in plain form. The content is scrambled
    // before the header goes in front, so the five header bytes themselves stay unscrambled.
    const auto write = [this](std::string_view name, std::vector<uint8_t> bundle) {
        const std::string path = LightQz::EncryptResInfo::GetEncodeUrl("scenes/" + std::string(name), "key");
        SplitPack::Apply(bundle, 0, "key");
        const std::vector<uint8_t> header{SplitPack::kMark[0], SplitPack::kMark[1], 2, 0, 0};
        bundle.insert(bundle.begin(), header.begin(), header.end());
        Files::Write(shipped + "/" + path + ".assetbundle", bundle);
    };
    write("first", SceneBundle("first"));
    write("first_data", FoggyDataBundle());
    write("second", SceneBundle("second", R"({"name": "dawn"})"));

    LoadScene("first");
    EXPECT_NE(manager.GetActionController(), nullptr);
    EXPECT_TRUE(runtime::RenderSettings::Current().fog);
    LoadScene("second");
    EXPECT_NE(Node::Find("dawn"), nullptr);
    EXPECT_EQ(manager.GetActionController(), nullptr);
    // Has to come before the load of "missing", which logs a failure.
    EXPECT_THAT(log.Lines(), testing::Each(testing::Field(&runtime::LogLine::level, runtime::LogLevel::Information)));

    LoadScene("missing");
    EXPECT_TRUE(log.Contains("加载场景资源失败："));
}

TEST_F(OriginSceneTest, RequestsAreRefusedWhileTheLoaderIsBusy) {
    WriteScene(shipped, "first");
    manager.UnloadScene();
    EXPECT_TRUE(log.Contains("要卸载的场景名字为空！"));
    Request("first", 1);
    Request("second", 2);
    EXPECT_TRUE(log.Contains("已经有场景：first在加载了， 无法加载场景：second"));
    FramesUntil([this] { return !events.empty(); });

    // The second call arrives while the first is still unloading and is turned down with the state
    // in the log. A load requested in this phase is turned down as well.
    manager.UnloadScene();
    manager.UnloadScene();
    EXPECT_TRUE(
        log.Contains("卸载场景异常！ loading:False  _isDispossing:True _currSceneName:first _toLoadSceneName:first"));
    Request("first", 3);
    EXPECT_TRUE(log.Contains("正在卸载场景first中..，无法加载场景：first"));
    Frames(3);
    // Three requests lead to a single answer, with id 2; the one made during unloading gets none.
    EXPECT_THAT(events, ElementsAre("loaded 2"));

    manager.Init(game);
    EXPECT_TRUE(log.Contains("已经初始化过了。"));
    // Once its root node is gone the manager throws on a request instead of logging, and Init does
    // not accept a null node.
    Destroy(Node::Find("Root"));
    EXPECT_THROW(Request("first"), runtime::ApplicationError);
    EXPECT_THROW(manager.Init(nullptr), runtime::ApplicationError);
}

TEST_F(OriginSceneTest, ASceneThatCannotBeLoadedEndsTheLoadAndLeavesTheLoaderIdle) {
    WriteScene(shipped, "damaged", R"({"components": [{"type": "Nothing"}]})");
    WriteScene(shipped, "good");
    // Puts a valid bundle where "../../good" would lead, so that this load fails because of its
    // name and not for want of a file.
    Files::Copy(shipped + "/scenes/good.assetbundle", root + "/good.assetbundle");
    // "damaged" comes twice because the second attempt only gets as far as the first if that one
    // closed its bundle and left the loader idle.
    for (const char* name : {"missing", "damaged", "damaged", "../../good"}) {
        log.Clear();
        LoadScene(name);
        EXPECT_TRUE(log.Contains("加载场景资源失败：")) << name;
        EXPECT_THROW(runtime::Scene::LoadAdditive(name), runtime::ArgumentError) << "The bundle is still open.";
    }
    LoadScene("good");
    EXPECT_NE(manager.GetActionController(), nullptr);
}

TEST_F(OriginSceneTest, OnlyAWithdrawnUpdateDeletesTheStoredScene) {
    bool done = false;
    manager.UpdateScene("lake", [&done] { done = true; });
    EXPECT_TRUE(log.Contains("没有设置场景更新路径"));
    TestServer server;
    manager.SetCdnUrl(server.Url("/cdn"));
    const std::string stored = writable + "/scenes/lake.assetbundle";
    // Serves one answer, runs one update and returns the stored text, or "none" if there is no
    // file. The exchange clears done for the next round, and the check before the call shows that
    // no earlier update, including the one without an address, has answered late.
    const auto update = [&](TestServer::Answer answer) {
        server.Set("/cdn/scenes/lake.assetbundle", std::move(answer));
        EXPECT_FALSE(done);
        manager.UpdateScene("lake", [&done] { done = true; });
        FramesUntil([&done] { return std::exchange(done, false); });
        return Files::Exists(stored) ? Files::ReadText(stored) : "none";
    };
    EXPECT_EQ(update({.body = "one"}), "one");
    EXPECT_EQ(update({.status = 500}), "one");
    // The transfer breaks off after one byte of "two". The stored "one" must survive whole, so a
    // partial body may not replace it; only the 404 below removes the file.
    EXPECT_EQ(update({.body = "two", .cutAfter = 1}), "one");
    EXPECT_EQ(update({.status = 404}), "none");
}

TEST_F(OriginSceneTest, TheNextRoleStepsForwardOnlyAfterThePreviousOneHasSteppedBack) {
    WriteScene(shipped, "roles");
    EXPECT_FALSE(manager.GetCanChangeRole());
    ShowCreation();
    LoadScene("roles");
    EXPECT_EQ(StateOf("pre_camera_wd003"), "showappear");
    EXPECT_EQ(Node::Find("effect"), nullptr);

    manager.Select(1);
    Frames(2);
    EXPECT_EQ(StateOf("a"), "front");
    EXPECT_NE(Node::Find("effect"), nullptr);
    EXPECT_FALSE(manager.GetCanChangeRole());
    Frames(55);
    EXPECT_THAT(std::exchange(events, {}), ElementsAre("enter", "exit"));

    // Role 1 is already in front, so nothing is played: exit comes at once and there is no enter.
    manager.Select(1);
    EXPECT_THAT(std::exchange(events, {}), ElementsAre("exit"));
    manager.Select(2);
    // A state lasts one second, which ends somewhere between 45 and 55 frames. After 45 role a is
    // still stepping back and b has to wait; 10 frames later b is in front and enter has been
    // reported.
    Frames(45);
    EXPECT_EQ(StateOf("a"), "back");
    EXPECT_EQ(StateOf("pre_camera_wd003"), "back");
    EXPECT_EQ(StateOf("b"), "stand");
    EXPECT_EQ(Node::Find("effect"), nullptr);
    Frames(10);
    EXPECT_EQ(StateOf("b"), "front");
    EXPECT_THAT(events, ElementsAre("enter"));
    Frames(55);

    // No role has the key 9. The selection adds one exit without an enter and leaves the manager
    // ready for the next change.
    manager.Select(9);
    Frames(55);
    EXPECT_THAT(events, ElementsAre("enter", "exit", "exit"));
    EXPECT_TRUE(manager.GetCanChangeRole());

    manager.Select(1);
    Frames(55);
    EXPECT_EQ(StateOf("a"), "front");
    // Showing the creation again puts a role that stands in front back to its start.
    ShowCreation();
    EXPECT_EQ(StateOf("a"), "stand");
}

TEST_F(OriginSceneTest, TheLevelOfTheDeviceDecidesOnShadowsAndBloom) {
    StartEngine();
    for (const bool high : {true, false}) {
        SetDeviceLevel(high);
        // Each level needs a scene name of its own, because a request for the loaded scene answers
        // without loading it again.
        const std::string name = high ? "high" : "low";
        WriteScene(shipped, name);
        LoadScene(name);
        ShowCreation();
        const runtime::Material& skin = *Node::Find("a")->Get<runtime::Renderer>()->SharedMaterial();
        // The sun is turned by -90 degrees about z, which takes the x axis (1, 0, 0) to (0, -1,
        // 0), the first three numbers here. The small tolerance absorbs the rounding of the
        // rotation.
        EXPECT_LT(Length(skin.Vector(runtime::Shader::Id("_SDirection")) - runtime::Vec4{0, -1, 0, 0.64f}), 1e-5f);
        EXPECT_EQ(skin.PassEnabled("Vertex"), high);
        EXPECT_EQ(manager.GetActionController()->LightGo->castsShadows, high);
        EXPECT_EQ(Node::Find("pre_camera_wd003/Camera/Camera")->Get<LightQz::Bloom>()->Enabled(), high);

        // Activates "choice", whose LoginShadowCloser lists a null entry and role a; the null must
        // not stop it from switching off the SHADOW pass. The shared material stays readable
        // although the role is now hidden, since Find passes over inactive nodes only.
        manager.SetChosePlayerShow();
        EXPECT_EQ(Node::Find("create_player"), nullptr);
        EXPECT_NE(Node::Find("choice"), nullptr);
        EXPECT_FALSE(skin.PassEnabled("SHADOW"));
    }
}

TEST_F(OriginSceneTest, AControllerWithARepeatedKeyDoesNotRegister) {
    // "[2, " occurs once in the tree, at the start of the second role entry, so just that key
    // changes and both roles claim 1. The load still ends, but without a registered controller.
    WriteScene(shipped, "twins", runtime::text::Replace(kTwoRoles, "[2, ", "[1, "));
    LoadScene("twins");
    EXPECT_EQ(manager.GetActionController(), nullptr);
    EXPECT_TRUE(log.Contains("have the key 1"));
}

}  // namespace
