/*
 * Drives the real cut-scene service in tests, from encoded cut files to the camera, role and UI
 * state that results. The constructor registers the services and the package content, `AddCut`
 * stores files and queues their table rows, and `Start` loads the tables before it adds those
 * rows. `Play` then waits in frames of zero length until the cut is active, and `RunTo` moves its
 * clock in fixed steps. Contexts made here report their callbacks through `Record`, which fills
 * `events`. The accessors look up the current cut and cameras at each call, so they need a started
 * engine, and those for roles need a running cut.
 */
#pragma once

#include <gmock/gmock.h>

#include <cmath>

#include "cutscenes/player/CutScenes.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "elements/ElementCombineSingleton.h"
#include "objects/sound/SoundSingleton.h"
#include "objects/tables/CutSceneCsv.h"
#include "resources/tables/FeatureCsv.h"
#include "runtime/graphics/Camera.h"
#include "tests/support/CutSceneWriter.h"
#include "tests/support/ObjectFixture.h"
#include "tests/support/UIFacadeFixture.h"

MATCHER_P(IsAt, expected, "") {
    *result_listener << "which is " << runtime::ToText(arg);
    return Length(arg - expected) < 0.002f;
}

/// The cut-scene service and the services that it drives, with the cast of `ObjectContent`, a UI root, a panel and a
/// camera clip. A test adds its cuts and then starts:
///
///     AddCut("intro", {.length = 2, .items = {cut::Object(0, 2, 7, kStatue, {})}});
///     Start();
///     Play("intro");
///     RunTo(1);
class CutSceneFixture : public ObjectFixture {
protected:
    using Context = LightQz::CutScenesSingleton::Context;

    // The 77 is repeated as a literal in the panel's JSON in the constructor, so change both
    // together.
    static constexpr int kUIRoot = 115000001, kPanel = 115000002, kPanelUIID = 77;
    /// It moves the camera from x = 0 to x = 8 in one second.
    static constexpr int kCameraClip = 50000100;
    /// A power of two, so that the cut's clock reaches whole numbers exactly.
    static constexpr double kStep = 1.0 / 16;

    CutSceneFixture() {
        using namespace LightQz;
        AddService<UIObjectSingleton>().InitSingleton();
        AddService<SoundSingleton>().InitSingleton();
        AddService<ElementCombineSingleton>().InitSingleton();
        AddService<CutScenesSingleton>().InitSingleton();
        Service().RegManager(eResType::eWgtResource, std::make_unique<UIResourceManager>());
        CsvWrapperManager::Inst->AddCSVCreate<FeatureCsv>(eAllCSV::eFeatureInfo);

        const std::string camera =
            tree::Node("Camera", R"({"type": "NativeEngine.Camera", "fields": {"orthographic": true, "depth": 9}})");
        AddTree(kUIRoot, "uiroot", tree::Node("uiroot", tree::Component("UI.UIRoot") + "," + tree::Panel(), camera));
        AddTree(kPanel, "panel",
                tree::Node("panel", R"({"type": "ZUroz.TemplateBinder.TemplateStoryUI", "fields": {"UI_ID": 77}})",
                           tree::Node("line")));
        // `Start` asks for the root by this name, so the table's key and the name in `Start` have
        // to agree.
        catalogue.AddTable("uiinfo", "si", {{"uiroot", std::to_string(kUIRoot)}});
        AddCompressedFile({.id = kCameraClip, .name = "dolly", .type = "anim", .extra = 1000},
                          ClipRecord("dolly", "", "m_LocalPosition.x", 8).all);
    }

    static LightQz::CutScenesSingleton& Cuts() { return *LightQz::CutScenesSingleton::Inst; }

    // The name serves both as the file's name and as the asset's name inside the bundle.
    void AddTree(int id, const std::string& name, const std::string& json) {
        AddFile({.id = id, .name = name, .type = "wgt"},
                BundleWriter().Add(name, runtime::AssetKind::Tree, json).Bytes());
    }
    int AddCut(const std::string& name, const cut::File& file) { return AddCutBytes(name, file.Write()); }
    // Takes raw bytes, so a test can also store a file that `cut::File` would not write. Ids count
    // up from the rows queued so far: the first cut gets 145000001, the second 145000002. Only
    // `Start` copies the queued rows into the table, so add cuts before it.
    int AddCutBytes(const std::string& name, const Bytes& file) {
        const int id = 145000001 + static_cast<int>(cutRows_.size());
        AddCompressedFile({.id = id, .name = name, .type = "cut"}, file.all);
        cutRows_.push_back({name, id, 6000, 0});
        return id;
    }

    // The order matters: the base fixture starts first, the tables are loaded before rows are
    // added to them, and the log is cleared last so that a test sees only its own messages.
    void Start() {
        using namespace LightQz;
        ObjectFixture::Start();
        CsvWrapperManager::Inst->LoadCsvByNames();
        UIObjectSingleton::Inst->OnEngineInitedAndProLoadResLoaded();
        RenderSingleton::Inst->OnEngineInitedAndProLoadResLoaded();
        for (const CUTSCENEINFO& row : cutRows_) {
            CsvWrapperManager::Inst->GetCsv<CutSceneCsv>(eAllCSV::eCutSceneInfo)
                ->Add(std::make_shared<CUTSCENEINFO>(row));
        }
        UIObjectSingleton::Inst->CreateUIByName("uiroot", 0, {}, [](runtime::Object*, int, const runtime::Value&) {});
        // Frames run until the root or its camera child can be found by name, because the request
        // above need not finish at once.
        FramesUntil([] { return runtime::Node::Find("uiroot") != nullptr || runtime::Node::Find("Camera"); });
        log.Clear();
    }

    /// A context that records its callbacks in `events`, such as "start intro" and "ui+ 3".
    Context NewContext(const std::string& next = "", Context nextContext = nullptr) {
        const auto context = std::make_shared<LightQz::CutSceneContext>();
        context->funOnCutSceneStart = [this](const std::string& name, int, int) { Record("start " + name); };
        context->funOnCutSceneEnd = [this](const std::string& name, int, int) { Record("end " + name); };
        context->funUICreated = [this](int, int id, runtime::Node&) { Record("ui+ " + std::to_string(id)); };
        context->funUIDestroyed = [this](int, int id, runtime::Node&) { Record("ui- " + std::to_string(id)); };
        context->mSucceedingCut = next;
        // A follow-up cut without a context of its own gets a recording one. That inner call
        // passes no next cut, so the recursion ends after one level. Without a follow-up,
        // `nextContext` is passed on as it is, normally null.
        context->mSucceedingCutContext = next.empty() || nextContext != nullptr ? nextContext : NewContext();
        return context;
    }
    // The event is stored before the hook runs, so `onEvent` finds it in `events.back()`.
    void Record(std::string event) {
        events.push_back(std::move(event));
        if (onEvent) {
            onEvent();
        }
    }

    /// Runs frames in which no time passes, so that loads complete while the cut stands still.
    template <class Condition>
    static void Await(const Condition& condition) {
        // The limit is in real time, because the cut's own clock does not move here.
        const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            // `ASSERT_LT` returns from the function it stands in, which is why this one returns
            // void and hands results over through the condition.
            ASSERT_LT(std::chrono::steady_clock::now(), limit) << "The condition never held.";
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            Frames(1, 0);
        }
    }
    static void AwaitStart() {
        // The mode is tested first, so the current cut is only dereferenced once there is one.
        Await([] { return Cuts().IsInCutSceneMode() && Cuts().CurrentCutScene()->IsActive(); });
    }
    /// Starts the cut, with its clock at 0.
    void Play(const std::string& name, Context context = nullptr) {
        Cuts().ActiveCutScenes(name, context != nullptr ? context : NewContext());
        AwaitStart();
    }
    /// Plays until the cut's clock reads this time, or the cut has ended.
    static void RunTo(float time) {
        // The cut is remembered so that the loop also stops when another one takes over; its clock
        // is read only after the check that it is still current. From 0, `RunTo(1)` takes 16
        // frames, while `RunTo(0.1f)` takes two and ends at 0.125. The margin of 0.001 absorbs
        // rounding in the requested time.
        const LightQz::CutScenes* cut = Cuts().CurrentCutScene();
        while (cut != nullptr && Cuts().CurrentCutScene() == cut && cut->CurrentTime() < time - 0.001f) {
            Frames(1, kStep);
        }
    }

    // The id is the `role` that was given to `cut::Object`, not the display id.
    static LightQz::CutSceneRoleInfo& Role(int id) {
        return *Cuts().CurrentCutScene()->Data()->RoleManager().GerRoleInfo(id);
    }
    /// Waits until the role's display object has replaced its placeholder.
    static LightQz::DisplayObjectQz& LoadedRole(int id) {
        // A missing node and a node whose name starts with "_Fake" both count as not loaded yet.
        Await([id] { return Role(id).sceneNode() != nullptr && !Role(id).sceneNode()->Name().starts_with("_Fake"); });
        return *Role(id).RoleDisplayObj();
    }
    // Does not wait, so before `LoadedRole` this can be the placeholder's transform.
    static runtime::Transform& RoleNode(int id) { return Role(id).sceneNode()->Transform(); }
    static runtime::Camera& MainCamera() { return *LightQz::RenderSingleton::Inst->GetMainCamera(); }
    static runtime::Camera& CutCamera() {
        return *LightQz::RenderSingleton::Inst->GetCamera(LightQz::eWorldType::eCutSceneWorld);
    }
    static runtime::Transform& CutView() { return CutCamera().GetNode().Transform(); }
    /// The number of users of a resource.
    static int Users(int resID) {
        const auto resource = Service().GetResource(resID);
        // Two references are not counted as users, so a count of 3 means one user. The count is
        // read before the resource is given back below.
        const int users = resource != nullptr ? resource->GetRef() - 2 : 0;
        Service().UnLoadResource(resource);
        return users;
    }

    std::vector<std::string> events;
    // Runs inside the service's callback, which lets a test act in the middle of a start, an end
    // or a UI change.
    std::function<void()> onEvent;

private:
    // Its size also determines the next cut's id.
    std::vector<LightQz::CUTSCENEINFO> cutRows_;
};
