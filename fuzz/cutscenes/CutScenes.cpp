// A cut-scene file of any version. What parses is played, moved by control data, and shown by the preview. The engine
// has no catalogue here, so roles and panels keep their placeholders.

#include "cutscenes/player/CutScenes.h"

#include "cutscenes/player/CutScenesResource.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "cutscenes/preview/BaseItemPreview.h"
#include "cutscenes/preview/CameraPreview.h"
#include "cutscenes/preview/CutScenePreview.h"
#include "data/csv/CsvWrapperManager.h"
#include "elements/ElementCombineSingleton.h"
#include "fuzz/Driver.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sound/SoundSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Scope.h"
#include "runtime/frame/FrameLoop.h"
#include "ui/resources/UIObjectSingleton.h"

using namespace LightQz;

namespace {

// Parses the input with only the table and resource services in place. If that succeeds, the other
// services are added, and the same parsed data is asked for its resources, played twice and
// previewed. The services are locals that enter themselves in the Inst pointer of their class and
// clear it when they go out of scope, so an error during an input leaves none of them behind.
template <class Service>
struct FuzzedService : Service {
    FuzzedService() { Service::Inst = this; }
    // Runs before the destructor of Service, which therefore finds Inst already null.
    ~FuzzedService() override { Service::Inst = nullptr; }
};

void PlayCut(const std::shared_ptr<CutScenesResource>& file, bool moved) {
    const auto context = std::make_shared<CutSceneContext>();
    context->mbUseCtrlData = moved;
    context->mYRotAngle = 30;
    const auto timeline = std::make_shared<CutScenes>(file);
    // Declared after the timeline, so it clears it before the pointer is released, also when a
    // step throws.
    const runtime::ScopeExit clear([&timeline] { timeline->Clear(); });
    timeline->Init(context);
    timeline->CheckActive(0);
    // At most 24 steps of a quarter of a second, 6 seconds in all. The pause follows the sixth
    // update, at 1.5 seconds.
    for (int step = 0; step < 24 && timeline->IsActive() && timeline->Update(0.25f); ++step) {
        if (step == 5) {
            timeline->Pause();
            timeline->Resume();
        }
    }
    timeline->Stop();
}

void PreviewCut(CutSceneData& data) {
    CutScenePreview preview;
    preview.mData = &data;
    preview.InitCSPreview();
    preview.InitEntityForPreview();
    // The times jump back as well as forward, so items are also shown at a moment before the last
    // one.
    for (const float time : {3.0f, 0.0f, 1.5f}) {
        for (const int32_t index : preview.UpdateSort()) {
            preview.ItemPreviews()[index]->UpDate(time);
        }
    }
}

void ReadCut(std::span<const uint8_t> bytes) {
    // Declared first, so it runs last, after the services below are gone, and also on the early
    // return.
    const runtime::ScopeExit reset([] {
        CameraPreview::Reset();
        runtime::FrameLoop::Reset();
    });
    FuzzedService<CsvWrapperManager> tables;
    FuzzedService<ResourceSingleton> resources;
    const auto row = std::make_shared<ResInfo>("cut", "", 1, eResType::eCutScene, 0, 145000001);
    const auto file = Resource::Make<CutScenesResource>(row);
    file->SetSkipCompressOnSetStream(true);
    file->SetStream(std::make_shared<RuvoStream>(MemoryBuffer({bytes.begin(), bytes.end()}), true));
    if (!file->LoadCustom()) {
        return;
    }

    FuzzedService<RenderSingleton> render;
    FuzzedService<ObjectSingleton> objects;
    FuzzedService<SoundSingleton> sounds;
    FuzzedService<ElementCombineSingleton> elements;
    FuzzedService<UIObjectSingleton> ui;
    FuzzedService<CutScenesSingleton> cuts;
    const auto mainWorld = std::make_shared<MainCameraWorld>();
    mainWorld->Init();
    render.AddCameraWorld(mainWorld);

    CutSceneResList needed;
    CutSceneResCount count;
    file->Data()->GetResList(needed, count);
    PlayCut(file, false);
    PlayCut(file, true);
    PreviewCut(*file->Data());
}

const FuzzTarget fuzzCutScenes("CutScenes", &ReadCut);

}  // namespace
