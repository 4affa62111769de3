// The scene configuration of a 3D map, through building the map, a culling pass and filling its grass.

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "fuzz/scene/FuzzedWorld.h"
#include "render/camera/CameraFrustum.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"
#include "scene/core/MapCsv.h"
#include "scene/world3d/MapStrategy3D.h"
#include "scene/world3d/blocks/PlantBlockData.h"
#include "scene/world3d/blocks/SceneCfg3D.h"
#include "scene/world3d/grass/GrassManager.h"

using namespace LightQz;

namespace {

void BuildFuzzedMap(std::span<const uint8_t> bytes) {
    const auto world = FuzzedWorld::ForOneInput();
    const auto row = std::make_shared<MAPCSV_STRUCT>();
    row->iSize_W = row->iSize_H = 8;
    row->iBlockSize_X = row->iBlockSize_Y = 1;
    SceneCfg3D config(*row);
    RuvoStream stream(std::vector(bytes.begin(), bytes.end()), true);
    // A true result ends the run here, so everything below works with a configuration for which
    // Initialize returned false.
    if (config.Initialize(stream)) {
        return;
    }

    runtime::Camera& camera = *RenderSingleton::Inst->GetMainCamera();
    camera.Transform().SetPosition({4, 2, -20});
    camera.Transform().SetEuler({});
    // The culler is updated after the camera has been placed and turned, because the view to cull
    // against comes from the camera.
    CameraFrustumCuller::Update();
    MapStrategy3D strategy(row);
    // Declared after the strategy and the configuration, so it runs before either is destructed,
    // on a normal end as well as when an exception unwinds.
    const runtime::ScopeExit destroy([&strategy] { strategy.Destroy(); });
    strategy.BuildTerrain(&config);
    for (int frame = 0; frame < 3; ++frame) {
        strategy.Update({4, 0, 4}, 0.02f);
        // The counter is static and outlives this input. Each frame sets it again just before
        // UpdateObjects, and ResetInitNum follows the loop so that the raised value does not reach
        // the next input.
        ObjectWrapper::s_nFrameObjectInitNums = INT32_MAX;
        ObjectSingleton::Inst->GetObjectFactory(eObjectType::eSceneObject3D)->UpdateObjects(0, 0.02f);
    }
    ObjectSingleton::Inst->RayCastPick(eWorldType::eTrueWorld, {});
    ObjectWrapper::ResetInitNum();

    // No texture can load here, so the steps above have left the grass and the light maps out.
    PlantData& plants = config.m_plantData->InnerData();
    for (int32_t layer = 0; layer < plants.UsableLayers(); ++layer) {
        GrassManager::FillMesh(plants, 8, 8, layer, 20);
    }
    // The renderer goes on a child of the same name, so ApplySetting gets a model whose root was
    // given no renderer.
    runtime::Node* model = runtime::Node::Create("thing");
    runtime::Node::Create("thing", model)
        ->Add<runtime::MeshRenderer>()
        ->SetSharedMaterial(runtime::Make<runtime::Material>());
    if (LightMapInfoCollection* lightMaps = config.m_entityList->GetLightMapData(0)) {
        lightMaps->ApplySetting(*model);
    }
    runtime::Destroy(model);
}

const FuzzTarget fuzzSceneConfig("SceneConfig", &BuildFuzzedMap);

}  // namespace
