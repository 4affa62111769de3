#pragma once

namespace LightQz {

class CsvWrapperManager;

/// Registers the factories of the six tables that the object registry owns.
void RegisterObjectTables(CsvWrapperManager& tables);

}  // namespace LightQz
