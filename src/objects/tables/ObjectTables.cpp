/*
 * Registers the six object tables with the table manager, each under its own key. Lookups such as
 * DisplayConfigCsv::FindDisplay ask for the same pair of key and type, so a change to a pair here
 * must be made there too.
 */
#include "objects/tables/ObjectTables.h"

#include "data/csv/CsvWrapperManager.h"
#include "objects/tables/CutSceneCsv.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "objects/tables/ObjectAnimationResidCsv.h"
#include "objects/tables/Scene2DCsv.h"
#include "objects/tables/VirtualPointCsv.h"
#include "resources/tables/FeatureCsv.h"

namespace LightQz {

void RegisterObjectTables(CsvWrapperManager& tables) {
    tables.AddCSVCreate<DisplayConfigCsv>(eAllCSV::eDisplay);
    tables.AddCSVCreate<ObjectAnimationResidCsv>(eAllCSV::eObjectAnimationResID);
    tables.AddCSVCreate<VirtualPointCsv>(eAllCSV::eVirtualPoint);
    tables.AddCSVCreate<FeatureCsv>(eAllCSV::eFeatureInfo);
    tables.AddCSVCreate<CutSceneCsv>(eAllCSV::eCutSceneInfo);
    tables.AddCSVCreate<Scene2DCsv>(eAllCSV::eScene2DInfo);
}

}  // namespace LightQz
