/*
 * Registers what scenes need at startup: the map table only in engine mode 0, and the scene
 * configuration manager, whose ownership passes to the resources, in every mode.
 */
#include "scene/core/SceneAssets.h"

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "resources/core/ResourceSingleton.h"
#include "scene/core/MapCsv.h"
#include "scene/core/SceneCfgResource.h"

namespace LightQz {

void RegisterSceneAssets(CsvWrapperManager& tables, ResourceSingleton& resources) {
    if (GlobalConfig::s_EngineMode == 0) {
        tables.AddCSVCreate<MapCsv>(eAllCSV::eMap);
    }
    resources.RegManager(eResType::eSceneCfg, std::make_unique<SceneCfgResourceManager>());
}

}  // namespace LightQz
