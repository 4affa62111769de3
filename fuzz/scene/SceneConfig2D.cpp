// The scene configuration of a 2D map, through building the map, culling it and writing it back.

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "fuzz/scene/FuzzedWorld.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"
#include "scene/core/MapCsv.h"
#include "scene/world2d/MapStrategy2D.h"
#include "scene/world2d/blocks/SceneCfg2D.h"

using namespace LightQz;

namespace {

void BuildFuzzedMap2D(std::span<const uint8_t> bytes) {
    const auto world = FuzzedWorld::ForOneInput(true);
    const auto row = std::make_shared<MAPCSV_STRUCT>();
    row->iSize_W = row->iSize_H = 8;
    row->iBlockSize_X = row->iBlockSize_Y = 1;
    SceneCfg2D config(*row);
    RuvoStream stream(std::vector(bytes.begin(), bytes.end()), true);
    config.Initialize(stream);  // A 2D map also uses a configuration that could not be read to its end.

    MapStrategy2D strategy(row);
    const runtime::ScopeExit destroy([&strategy] { strategy.Destroy(); });
    strategy.BuildTerrain(&config);
    strategy.BuildExtentedData();
    for (const float x : {4.0f, 400.0f}) {
        RenderSingleton::Inst->GetMainCamera()->Transform().SetPosition({x, 4, -10});
        strategy.Update({}, 0.02f);
        strategy.LateUpdate();
    }
    RuvoStream written({}, false);
    config.WriteFileForRuvoStream(written);
}

const FuzzTarget fuzzSceneConfig2D("SceneConfig2D", &BuildFuzzedMap2D);

}  // namespace
