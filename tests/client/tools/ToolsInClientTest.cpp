#include <gmock/gmock.h>

#include <algorithm>
#include <set>

#include "app/net/Frames.h"
#include "app/net/RuvoStreamQuick.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/DataConfig.h"
#include "objects/animevent/AnimationEventResouce.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/graphics/Light.h"
#include "runtime/screen/DebugGui.h"
#include "scene/core/SceneSingleton.h"
#include "tests/client/world/WorldFixture.h"
#include "tests/support/RelayPeer.h"
#include "tools/qa/TestCaseManager.h"
#include "tools/scenes/DisplayCameraController.h"
#include "tools/scenes/EditorExtensions.h"
#include "tools/scenes/EngineTestScene.h"
#include "tools/sound/ElementSoundData.h"
#include "tools/tables/CsvHelper.h"
#include "tools/tables/LightQzCameraHelper.h"

using namespace LightQz;
using runtime::Files;
using runtime::Node;
using runtime::Vec3;
using testing::IsEmpty;

namespace {

class ToolsInClientTest : public WorldFixture {
protected:
    // The tops of the panel's buttons.
    enum Button { kNewScene = 10, kNpc = 50, kDeleteNpc = 170, kUI = 205, kNewSuit = 280, kBody = 315, kHelmet = 350 };

    template <class Scene>
    Scene& StartScene() {
        options.scene = runtime::TypeOf<Scene>().Name();
        Start();
        Scene& scene = *Node::FindByTag("Game")->Get<Scene>();
        RunUntil([&] { return scene.HasEngineStarted(); });
        return scene;
    }
    void Press(Button button) { Click(50, button + 15); }
    static int CountNodes(std::string_view name) {
        const std::vector<Node*> nodes = runtime::Loaded<Node>();
        return static_cast<int>(std::ranges::count_if(
            nodes, [&](const Node* node) { return node->ActiveInTree() && node->Name() == name; }));
    }
    static bool Wears(const DisplayObjectQz& display, int32_t model) {
        const auto worn = display.GetLoadedEquipRes();
        return std::ranges::any_of(worn, [&](const auto& part) { return part.first->GetResInfo()->m_ResID == model; });
    }

private:
    // The scenes and tools change these for the rest of the process.
    const runtime::ScopedAssign<float> wait_{EquipmentConfig::s_change_equipment_waiting_time,
                                             EquipmentConfig::s_change_equipment_waiting_time};
    const runtime::ScopedAssign<bool> loadTables_{GlobalConfig::s_CsvDataLoadAndInit, true};
    const runtime::ScopedAssign<float> angle_{RenderConfig::CameraLookAngle, 45},
        lookAt_{RenderConfig::LookPosHeightOffset, 0};
    const runtime::ScopedAssign<runtime::RenderSettings> lighting_{runtime::RenderSettings::Current(), {}};
};

TEST_F(ToolsInClientTest, ThePanelCreatesCharactersAGroundAndAUI) {
    options.openGl = true;
    options.width = 640;
    options.height = 400;
    Bake();
    Release& scene = StartScene<Release>();
    Press(kBody);
    Press(kNewScene);
    DisplayObjectQz* role = scene.MainRole();
    Press(kNewScene);
    EXPECT_EQ(scene.MainRole(), role);
    EXPECT_EQ(CountNodes("Cube"), 2);
    RunUntil([&] { return role->IsShowing() && scene.Npc()->IsShowing(); });
    EXPECT_GT(CountPixels(WorldPoint({0, 1, 0}), 40, &IsCoatBlue), 20);

    Press(kDeleteNpc);
    EXPECT_EQ(scene.Npc(), nullptr);
    Press(kNpc);
    EXPECT_NE(scene.Npc(), nullptr);

    Node* root = Node::Create("UIRoot");
    for (int count = 1; count <= 2; ++count) {
        Press(kUI);
        RunUntil([&] { return root->ChildCount() == count; });
    }

    Press(kNewSuit);
    RunUntil([&] { return scene.SuitTest()->IsShowing(); });
    const int32_t first = DisplayObjectQz::GetFeatureIDByName("mg000");
    Press(kBody);
    RunUntil([&] { return Wears(*scene.SuitTest(), first); });
    Press(kBody);
    RunUntil([&] { return Wears(*scene.SuitTest(), DisplayObjectQz::GetFeatureIDByName("mg004")); });
    Press(kHelmet);

    auto* orbit = Node::Create()->Add<DisplayCameraController>();
    orbit->SetEnabled(false);
    orbit->InitTarget(*role->GetNode());
    EXPECT_NEAR(orbit->Target.y, 0.93f, 0.15f);
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(ToolsInClientTest, TheOtherTwoScenesRunTheEngineAndItsTools) {
    Bake();
    const demo& scene = StartScene<demo>();
    runtime::Input::ReportText("typed");
    Press(kNewScene);
    EXPECT_TRUE(log.Contains("typed"));
    RunUntil([&] { return scene.MainRole()->IsShowing(); });
    Quit();

    StartScene<EffectElementRunInGameMode>();
    EXPECT_TRUE(runtime::DebugGui::Pass().Empty());
    const runtime::ScopedAssign<int32_t> numbering(ElementSoundData::_handle, 0);
    std::shared_ptr<ElementSoundData::EventNames> names, more;
    ElementSoundData().Load(names);
    ElementSoundData().Load(more);
    ASSERT_FALSE(names->empty());
    EXPECT_EQ(names->begin()->first, 1);
    EXPECT_EQ(more->at(static_cast<int32_t>(names->size()) + 1), names->at(1));

    RuvoStream events(Files::Read(sample.PackageFolder() + "/bytes/animevent.bytes"), true);
    events.UncompressFromZip();
    Files::Write(root + "/events", events.GetByteBuffer());
    AnimationEventResouce::Clear();
    const auto resource = ResourceSingleton::Inst->GetResource(DataConfig::s_AnimEventID);
    EditorUtils::LoadAnimationBytes(root + "/missing");
    EXPECT_FALSE(resource->IsLoaded());
    EditorUtils::LoadAnimationBytes(root + "/events");
    EXPECT_TRUE(resource->IsLoaded());
    Quit();
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(ToolsInClientTest, TheCameraHelperDrivesTheCameraAndSavesOnlyATableThatItHasReadWhole) {
    Bake();
    StartScene<Release>();
    Press(kNewScene);
    const std::string file = CsvHelper::GetEditorCsvPath(eAllCSV::eDisplay, false);
    const std::string header = "t,\n控制列,a,b,c\n,ID,ResID,Remarks\n,int,int,";
    const auto table = CsvWrapperManager::Inst->GetCsv<DisplayConfigCsv>(eAllCSV::eDisplay);
    const auto write = [&](const std::string& rest) { Files::WriteText(file, "\xEF\xBB\xBF" + header + rest); };

    write("string\n-\n,5,1,x\n\n,6,1,y\n");
    auto* helper = Node::Create()->Add<LightQzCameraHelper>();
    helper->CameraDistance = 12;
    helper->Angle = 30;
    RunFrames(6);
    EXPECT_TRUE(log.Contains("Can't load displayconfig.csv path "));
    EXPECT_TRUE(table->Contains(80000));
    EXPECT_EQ(RenderConfig::CameraHeight, 12);
    EXPECT_EQ(RenderConfig::CameraLookAngle, 30);

    write("string\n-\n,6,1,\"a,b\"\n,5,1,x\n");
    helper->CameraBias = {1, 0, 2};
    RunFrames(1);
    EXPECT_EQ(table->Rows().size(), 2u);
    write("string\n-\n,7,1,edited meanwhile\n,6,1,\"a,b\"\n,5,1,x\n");
    helper->Copy = helper->Save = true;
    RunFrames(1);
    EXPECT_EQ(Files::ReadText(file), header + "string\n-\n,5,1,x\n,6,1,\"a,b\"\n,7,1,edited meanwhile\n");

    // A second helper pastes the setting, and refuses to save a file whose last column it has skipped.
    helper->Use = false;
    write("vector\n-\n,5,1,x\n");
    auto* second = Node::Create()->Add<LightQzCameraHelper>();
    RunFrames(1);
    second->Paste = second->Save = true;
    RunFrames(1);
    EXPECT_EQ(second->Angle, 30);
    EXPECT_LT(Length(second->CameraBias - helper->CameraBias), 0.001f);
    EXPECT_EQ(Files::ReadText(file), header + "vector\n-\n,5,1,x\n");
}

/// The csv files of a catalogue pack, and its one entry that is no table.
struct PackSources {
    std::vector<std::string> files;
    RuvoStream shaderProperties;
};

PackSources WriteCsvFiles(RuvoStream& pack, const std::string& folder) {
    constexpr int32_t kDigestColumn = 7;  // of the catalogue, whose cells are not in the pool
    PackSources sources{{}, RuvoStream(MemoryBuffer(), false)};
    std::vector<std::string> pool(static_cast<std::size_t>(pack.ReadInt()));
    std::ranges::generate(pool, [&pack] { return pack.ReadString(); });
    for (int32_t left = pack.ReadInt(); left > 0; --left) {
        const std::string name = pack.ReadString();
        RuvoStream body = pack.ReadStream();
        if (name == "shaderpropertyinfo") {
            sources.shaderProperties = std::move(body);
            continue;
        }
        CsvEx::Types types(static_cast<std::size_t>(body.ReadInt()));
        std::ranges::generate(types, [&body] { return static_cast<eCsvValueType>(body.ReadInt()); });
        const auto readCell = [&](int32_t col) -> std::string {
            switch (types[static_cast<std::size_t>(col)]) {
                case eCsvValueType::eTypeNumber: return runtime::ToText(body.ReadFloat());
                case eCsvValueType::eTypeInt: return runtime::ToText(body.ReadInt());
                case eCsvValueType::eTypeBool: return body.ReadBool() ? "1" : "0";
                default: break;
            }
            return name == "resinfo" && col == kDigestColumn ? body.ReadString() : pool.at(body.ReadInt());
        };
        CsvEx::Names names;
        for (std::size_t i = 0; i < types.size(); ++i) {
            names.push_back("c" + std::to_string(i));
        }
        CsvEx table;
        table.SetTitle(names, names, types);
        for (int32_t rows = body.ReadInt(); rows > 0; --rows) {
            const int32_t row = table.AddRow();
            for (int32_t col = 0; col < std::ssize(types); ++col) {
                table.SetData(row, col, readCell(col));
            }
        }
        sources.files.push_back(folder + "/" + name + ".csv");
        CsvHelper::SaveCsvData(table, sources.files.back(), /*convertToUtf8=*/true, /*sort=*/false);
    }
    return sources;
}

TEST_F(ToolsInClientTest, TheGameRunsOnATablePackThatIsMadeFromCsvFiles) {
    Bake();
    const std::string path = sample.PackageFolder() + "/bytes/resinfo.bytes";
    RuvoStream baked(Files::Read(path), true);
    baked.UncompressFromZip();
    PackSources sources = WriteCsvFiles(baked, root + "/csv");

    RuvoStream pack(MemoryBuffer(), false);
    EXPECT_TRUE(CsvHelper::ChangeAllCsvToLess(pack, sources.files));
    const std::span<uint8_t> bytes = pack.GetByteBuffer();
    RuvoStream reader(std::vector(bytes.begin(), bytes.end()), true);
    for (int32_t left = reader.ReadInt(); left > 0; --left) {
        reader.ReadString();
    }
    ++bytes[static_cast<std::size_t>(reader.GetOffset())];  // the number of entries
    pack.WriteString("shaderpropertyinfo");
    pack.WriteStream(sources.shaderProperties);
    pack.CompressToZip();
    Files::Write(path, pack.GetByteBuffer());

    PlayToTheWorld();
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(ToolsInClientTest, EveryQaCaseRunsInTheGame) {
    Bake();
    PlayToLoginScreen();
    RunLua("LoginView.Close()");
    const runtime::Ref<TestCaseManager> qa = runtime::Make<TestCaseManager>(ZUroz::Global::m_Engine);
    qa->PnEngineInitOK();
    std::set<int32_t> ran;
    // Returns the warnings of the case.
    const auto run = [&](int32_t id, const TestCaseManager::Param& param = {}) {
        EXPECT_THAT(Errors(), IsEmpty()) << "before case " << id;
        log.Clear();
        ran.insert(id);
        qa->TestCaseByID(*std::ranges::find(qa->GetAllCase(), id, &TestCaseStruct::iID), param);
        std::string warnings;
        for (const runtime::LogLine& line : log.Lines()) {
            warnings += line.level == runtime::LogLevel::Warning ? line.text : "";
        }
        return warnings;
    };
    using testing::HasSubstr;

    EXPECT_THAT(run(10), testing::AllOf(testing::EndsWith("eCoreEnd,加载失败"), testing::Not(HasSubstr("eDisplay")),
                                        testing::Not(HasSubstr("eResinfo"))));
    log.Clear();
    EXPECT_EQ(run(13) + run(50) + run(23), "请手动测试请手动测试接口还未实现，请补充");
    qa->TestCaseByID({7, "", 1}, {});
    qa->TestCaseByID({0, "", 0, "LoadFloatString"}, "");
    EXPECT_TRUE(log.Contains("没有找到处理方法TestCaseID7") && log.Contains("Csv FloatString加载成功"));
    EXPECT_EQ(run(41) + run(40) + run(22) + run(24) + run(32), "");

    // No cell of a map is free before it has loaded.
    run(12, "1");
    EXPECT_THAT(run(21), HasSubstr("uses (0, 0)"));
    run(24);
    EXPECT_EQ(qa->MainRole(), nullptr);
    run(11, "1");
    RunUntil([] { return SceneSingleton::Inst->IsCurActiveSceneLoaded(); });
    RunLua(R"(
        player = require("Sample.Actor").New{display = 10, x = 30, z = 30, direction = 0}
        luaBridge.EngineBridge.EngineBridgeManager.SetVIPObject(player.handle))");
    run(21);
    DisplayObjectQz* role = qa->MainRole();
    RunUntil([&] { return role->IsShowing(); });
    Vec3 position;
    role->GetPosValue(position);
    EXPECT_TRUE(SceneSingleton::Inst->CanArriveByPos(position));
    run(21);
    EXPECT_EQ(qa->MainRole(), role);
    run(22, "guard");
    RunUntil([&] { return Wears(*role, DisplayObjectQz::GetFeatureIDByName("guard")); });

    const int before = CountNodes("emitter");
    run(30, "sparks");
    run(30, "sparks");
    RunUntil([&] { return CountNodes("emitter") >= before + 2; });
    run(31, "sparks");
    const int most = CountNodes("emitter");
    for (const int removed : {1, 2, 3, 3}) {
        run(32);
        EXPECT_EQ(CountNodes("emitter"), most - removed);
    }

    EXPECT_THAT(run(41), HasSubstr("寻路测试100次："));
    EXPECT_THAT(run(43, "x"),
                testing::ContainsRegex("该方法对参数没有做任何处理.*寻路测试100次,其中A星寻路：[0-9]+次.*最长耗时:0"));
    role->SetPos(32, 24);
    RunFrames(6);
    TapGround(34, 24);
    RunUntil([&] { return !role->IsInPathing(); });
    role->GetPosValue(position);
    EXPECT_NEAR(position.x, 34, 0.4f);
    EXPECT_THAT(Errors(), testing::ElementsAre("无效的动画事件21"));  // The sample numbers its events differently.
    log.Clear();
    EXPECT_THAT(run(40, "12.5"), HasSubstr("寻路折返测试：：： 起始点:(3"));
    EXPECT_THAT(run(42), HasSubstr("),结束点("));
    run(24);
    EXPECT_EQ(ObjectSingleton::Inst->GetMVPObject(), Eval<uint32_t>("player.handle"));

    EXPECT_EQ(ran.size(), qa->GetAllCase().size());
    runtime::Destroy(qa.Get());
    Quit();
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(ToolsInClientTest, BytesSentToTheQaRelayReachTheGameServer) {
    if (ZUroz::LoginBridge::GetLocalIp().empty()) {
        GTEST_SKIP() << "The machine's name has no IPv4 address.";
    }
    const RelayPortLock lock;
    Bake();
    PlayToTheAnswer();
    RunLua("luaBridge.EngineBridge.CommonBridge.InitTestUtil()");
    ZUroz::RuvoStreamQuick name(false, true);
    name.WriteBigString("tester");
    RelayPeer silent, peer;
    peer.Send(ZUroz::MakeFrame(1, name.ToByteArray(), true).ToByteArray());
    RunUntil([&] { return sample.gameServer.Logins().back() == "tester"; });
    Quit();
    EXPECT_TRUE(silent.IsClosed());
}

}  // namespace
