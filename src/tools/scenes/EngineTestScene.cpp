/*
 * Runs the engine inside small test scenes. The base scene configures and creates the engine,
 * passes the frame calls on to it and takes it down on quitting. Start-up has two stages, the
 * engine's callback and then the load of the shaders, and HasEngineStarted is true only after
 * both. The panel scene adds debug buttons that create and change displays, and ignores presses
 * until then. `demo` also logs typed text and makes a call at the end of each frame.
 */
#include "tools/scenes/EngineTestScene.h"

#include <utility>

#include "bridge/EngineBridge.h"
#include "data/csv/CsvWrapperManager.h"
#include "data/shader/ShaderManager.h"
#include "host/util/Global.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/pool/PoolManager.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "render/camera/RenderSingleton.h"
#include "resources/core/LoadProcess.h"
#include "resources/core/Resource.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Light.h"
#include "runtime/input/Input.h"
#include "runtime/scene/Routine.h"
#include "runtime/screen/DebugGui.h"
#include "ui/resources/UIObjectSingleton.h"

namespace LightQz {

using runtime::Bind;
using runtime::DebugGui;
using runtime::Node;

static const runtime::Described<EffectElementRunInGameMode> describedEffectElementRunInGameMode;
static const runtime::Described<Release> describedRelease;
static const runtime::Described<demo> describedDemo;

namespace {

constexpr int32_t kMainRoleDisplay = 80000, kNpcDisplay = 202100100, kSuitTestDisplay = 80801;
constexpr int32_t kTestShader = 8;

/// The scene has no map that would bring its lighting.
void LightTheTestScene() {
    runtime::RenderSettings& settings = runtime::RenderSettings::Current();
    settings.ambientMode = runtime::AmbientMode::Gradient;
    settings.ambientLight = runtime::kWhite;
    settings.ambientEquator = {0.85f, 0.85f, 0.85f, 1};
    settings.ambientGround = {0.5f, 0.5f, 0.5f, 1};
}

void CreateTestGround() {
    Node* ground = Node::Create("Cube");
    ground->Add<runtime::MeshFilter>()->SetSharedMesh(runtime::Mesh::Primitive(runtime::Mesh::Kind::Cube));
    auto* material = runtime::Make<runtime::Material>(runtime::Shader::Find("runtime/diffuse"));
    material->SetColor({0.42f, 0.46f, 0.44f, 1});
    ground->Add<runtime::MeshRenderer>()->SetSharedMaterial(material);
    // The scale flattens the cube into a wide slab for the displays to stand on.
    ground->Transform().SetLocalScale({100, 0.1f, 100});
    RenderSingleton::Inst->AddScene(true, *ground, eWorldType::eTrueWorld);
}

// `firstSuit` is the caller's own flag, so body and helmet alternate independently. A press with
// the flag true puts on "mg000" and clears it, and the next press puts on "mg004". Without a
// display the flag keeps its value.
void ToggleSuitPart(DisplayObjectQz* display, eBoneName part, bool& firstSuit) {
    if (display != nullptr) {
        display->ChangeEquipment(firstSuit ? "mg000" : "mg004", part, true);
        firstSuit = !firstSuit;
    }
}

runtime::Steps CallAtEndOfFrame(const EngineTestScene* scene) {
    co_yield runtime::EndOfFrame();
    // Tested again after the wait, since OnQuit may have destroyed the engine in between. The
    // scene is a plain pointer and has to outlive the routine.
    if (scene->Engine() != nullptr) {
        scene->Engine()->EndFrameCall();
    }
}

}  // namespace

// The engine -----------------------------------------------------------------------------------------------------

EngineTestScene::EngineTestScene() = default;
EngineTestScene::~EngineTestScene() = default;

const runtime::Type* EngineTestScene::FindScene(std::string_view name) {
    using runtime::TypeOf;
    // Offers only the scenes meant to be run, not their two base classes. The name must equal the
    // one given in Describe; any other yields null.
    for (const runtime::Type* type : {&TypeOf<Release>(), &TypeOf<demo>(), &TypeOf<EffectElementRunInGameMode>()}) {
        if (type->Name() == name) {
            return type;
        }
    }
    return nullptr;
}

void EngineTestScene::StartEngine() {
    // These settings are global, so they are made before the engine is created and can read them.
    GlobalConfig::s_EngineMode = 0;
    GlobalConfig::SetUseDevelop(false);  // Development mode loads no catalogue.
    GlobalConfig::s_PlatformFlash = false;
    GlobalConfig::s_bOpenFastCsvRead = true;  // The tables of a package are stored in this layout.
    RenderConfig::CameraHeight = 5;
    LightTheTestScene();

    m_Engine = EngineBridge::Make<EngineBridge_mobile>(true, true, std::make_shared<LoadProcess>(),
                                                       std::make_shared<LoadProcess>(),
                                                       Bind<&EngineTestScene::OnEngineStarted>(this));
    // Global gets a plain pointer while m_Engine keeps the ownership, so OnQuit has to clear both.
    ZUroz::Global::m_Engine = m_Engine.get();
    m_Engine->BeginAddSingleton();
    m_Engine->EndAddSingleton();
}

void EngineTestScene::OnEngineStarted() {
    // The engine alone is not enough for the panel: HasEngineStarted stays false until the request
    // below has loaded.
    m_bEngineStart = true;
    // No model loads without the shaders. In the game, the application's start-up requests them.
    ShaderManager::Inst->PreLoadShader();
    m_shaders.Request(DataConfig::s_LoadShaderID, {}, 2, 0, 4);
}

bool EngineTestScene::HasEngineStarted() const {
    return m_bEngineStart && m_shaders.IsLoaded();
}

std::optional<std::string> EngineTestScene::FindStartUpFailure() const {
    // A request that has ended without being loaded has failed, while one that has not ended is
    // still under way and is no failure. In all other cases the engine is asked for its own
    // failure.
    if (m_bEngineStart && m_shaders.HasEnded() && !m_shaders.IsLoaded()) {
        return "The shaders are missing or damaged.";
    }
    return m_Engine != nullptr ? m_Engine->FindStartUpFailure() : std::nullopt;
}

void EngineTestScene::Update() {
    // The engine is null before StartEngine and after OnQuit, and frames may arrive in both
    // states.
    if (m_Engine != nullptr) {
        m_Engine->OnFrame();
    }
}

void EngineTestScene::LateUpdate() {
    if (m_Engine != nullptr) {
        m_Engine->OnLateFrame();
    }
}

void EngineTestScene::OnQuit() {
    if (m_Engine != nullptr) {
        // The flag falls first, so HasEngineStarted is false during the whole shutdown. The
        // shaders are released while the engine still exists, and only then is the engine told to
        // exit and destroyed. A second call finds no engine and does nothing.
        m_bEngineStart = false;
        m_shaders.Release();
        m_Engine->OnExit();
        m_Engine.reset();
        ZUroz::Global::m_Engine = nullptr;
    }
}

void EffectElementRunInGameMode::Start() {
    StartEngine();
}

// The panel ------------------------------------------------------------------------------------------------------

void PanelTestScene::Start() {
    // Set before the engine starts, so the value is in place for the first change of equipment.
    EquipmentConfig::s_change_equipment_waiting_time = 0.5f;
    StartEngine();
}

void PanelTestScene::OnEnable() {
    DebugGui::Pass().Add(Bind<&PanelTestScene::OnGUI>(this));
}

void PanelTestScene::OnDisable() {
    // The binding is built anew and has to equal the one that OnEnable added, with the same method
    // and the same object.
    DebugGui::Pass().Remove(Bind<&PanelTestScene::OnGUI>(this));
}

void PanelTestScene::OnGUI() {
    using Self = PanelTestScene;
    // A new button needs only a row here. Buttons are 30 high, so tops must lie at least that far
    // apart: "Delete NPC" covers 170 to 200, and the next one starts at 205.
    static constexpr struct {
        const char* label;
        float top;
        void (Self::*action)();
    } kButtons[] = {
        {"New Scene", 10, &Self::NewScene},         {"NPC", 50, &Self::CreateNpc},
        {"Delete NPC", 170, &Self::DeleteNpc},      {"Visible Bound", 205, &Self::CreateUI},
        {"New Suit", 280, &Self::NewSuit},          {"ChangeBody", 315, &Self::ChangeBody},
        {"ChangeHelmet", 350, &Self::ChangeHelmet},
    };
    for (const auto& button : kButtons) {
        // The button comes first in the condition, so it is drawn during start-up too. A press at
        // that time has no effect.
        if (DebugGui::Button({0, button.top, 100, 30}, button.label) && HasEngineStarted()) {
            (this->*button.action)();
        }
    }
}

std::shared_ptr<DisplayConfigCsv> PanelTestScene::DisplayTable() {
    return CsvWrapperManager::Inst->GetCsv<DisplayConfigCsv>(eAllCSV::eDisplay);
}

// Returns the display behind the new handle. The result can be null, so CreateMainRole checks it
// before use.
DisplayObjectQz* PanelTestScene::CreateDisplay(int32_t displayID, runtime::Vec2 position, int32_t shaderID) {
    Pooled<DisplayObjectInfo> request = Take<DisplayObjectInfo>();
    request->_displayID = displayID;
    request->_vPos = position;
    // Zero leaves the shader that the request already has, as NewSuit wants it.
    if (shaderID != 0) {
        request->_ShaderID = shaderID;
    }
    return Engine()->GetDisplayObject(
        Engine()->CreateDisplayObject(std::move(request), 0, {}, {}, {}, Bind<&PanelTestScene::OnMoveEnd>(this)));
}

void PanelTestScene::OnMoveEnd(runtime::Vec3 /*position*/, int32_t /*useID*/, const runtime::Value& /*userData*/) {
    if (m_mainRole) {
        m_mainRole->FastPassEvent(0, {}, {}, {});
    }
}

void PanelTestScene::NewScene() {
    CreateMainRole();
    CreateNpc();
    CreateTestGround();
    if (runtime::Camera* camera = Engine()->GetMainCamera()) {
        camera->orthographic = false;
    }
}

void PanelTestScene::CreateMainRole() {
    const DisplayConfigCsv::Row row = DisplayTable()->GetDisplayCSV(kMainRoleDisplay);
    // An existing role is kept, so pressing "New Scene" again does not create a second one.
    if (m_mainRole || row == nullptr) {
        return;
    }
    row->_nAnimTree = 1;
    m_mainRole = CreateDisplay(kMainRoleDisplay, {0, 0}, kTestShader);
    if (m_mainRole) {
        // The handle comes from the display itself, so this has to wait until the creation has
        // succeeded.
        Engine()->SetVIPObject(m_mainRole->GetDisplayHandle());
    }
}

void PanelTestScene::CreateNpc() {
    // There is one NPC at a time. DeleteNpc clears the reference, which allows the next one.
    if (!m_npc) {
        m_npc = CreateDisplay(kNpcDisplay, {-1, 1}, kTestShader);
    }
}

void PanelTestScene::DeleteNpc() {
    if (m_npc) {
        // The handle is read through the reference, so the deletion must come before the reference
        // is cleared.
        ObjectSingleton::Inst->DeleteDisplayObject(m_npc->GetDisplayHandle());
        m_npc = nullptr;
    }
}

void PanelTestScene::CreateUI() {
    // A template that has loaded before is returned in place of the callback.
    OnUILoaded(
        UIObjectSingleton::Require().CreateUIByName("winmainui", 0, {}, Bind<&PanelTestScene::OnUILoaded>(this), 0), 0,
        {});
}

void PanelTestScene::OnUILoaded(runtime::Object* loaded, int32_t /*useID*/, const runtime::Value& /*userData*/) {
    // CreateUI passes its result on even when the template has yet to load. Null fails this cast
    // and is ignored, and the callback later brings the node.
    if (auto* node = dynamic_cast<Node*>(loaded)) {
        if (Node* root = Node::Find("UIRoot")) {
            // Keeping the world placement can change the local scale to make up for the scale of
            // the new parent. The scale is therefore set to 1 after the move and not before it.
            node->SetParent(root, runtime::Keep::World);
        }
        node->Transform().SetLocalScale({1, 1, 1});
    }
}

void PanelTestScene::NewSuit() {
    const std::shared_ptr<DisplayConfigCsv> table = DisplayTable();
    // The row stays in the table after the first press, so it also marks that the test suit has
    // been created. Later presses end here.
    if (table->Contains(kSuitTestDisplay)) {
        return;
    }
    const auto row = std::make_shared<DISPLAYCONFIG>();
    row->_uID = kSuitTestDisplay;
    row->_uResID = 20000854;
    row->_sResName = "mg004";
    row->_strClass = row->_strInfo = "test";
    // The display is requested by its ID alone, so the row has to be in the table before
    // CreateDisplay runs.
    table->AddDisplayCSV(row);
    _suit_test = CreateDisplay(kSuitTestDisplay, {-1, 1}, 0);
}

void PanelTestScene::ChangeBody() {
    ToggleSuitPart(_suit_test.Get(), eBoneName::ePart_body, bBody);
}

void PanelTestScene::ChangeHelmet() {
    ToggleSuitPart(_suit_test.Get(), eBoneName::ePart_helmet, hair);
}

void demo::LateUpdate() {
    if (Engine() != nullptr) {
        PanelTestScene::LateUpdate();
        // Each routine waits for the end of one frame, makes one call and finishes, so a new one
        // is started every frame. It comes after the engine's own late step.
        runtime::StartRoutine(this, CallAtEndOfFrame(this));
    }
}

void demo::OnGUI() {
    // Frames without typed text would otherwise fill the log with empty lines.
    if (!runtime::Input::Typed().empty()) {
        runtime::Log::Information(runtime::Input::Typed());
    }
    PanelTestScene::OnGUI();
}

void demo::OnDisable() {
    PanelTestScene::OnDisable();
    // The flag is global and would otherwise stay set after the scene is gone.
    GlobalConfig::s_EngineInited = false;
}

// Types ----------------------------------------------------------------------------------------------------------

void EngineTestScene::Describe(runtime::TypeInfo<EngineTestScene>& type) {
    type.Name("EngineTestScene").Base<RuvoBehaviour>();
}

void EffectElementRunInGameMode::Describe(runtime::TypeInfo<EffectElementRunInGameMode>& type) {
    type.Name("EffectElementRunInGameMode").Base<EngineTestScene>();
}

void PanelTestScene::Describe(runtime::TypeInfo<PanelTestScene>& type) {
    type.Name("PanelTestScene").Base<EngineTestScene>();
}

void Release::Describe(runtime::TypeInfo<Release>& type) {
    // FindScene compares with this string, so renaming it changes the name that callers have to
    // pass.
    type.Name("Release").Base<PanelTestScene>();
}

void demo::Describe(runtime::TypeInfo<demo>& type) {
    type.Name("demo").Base<PanelTestScene>();
}

}  // namespace LightQz
