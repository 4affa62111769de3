#pragma once

namespace LightQz {

class CsvWrapperManager;
class ResourceSingleton;

/// Registers the map table and the manager of the scene configurations. The engine facade calls it at start-up.
void RegisterSceneAssets(CsvWrapperManager& tables, ResourceSingleton& resources);

}  // namespace LightQz
