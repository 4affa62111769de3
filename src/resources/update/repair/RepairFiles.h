#pragma once

#include <string>

namespace LightQz {

/// Whether the package lacks the base resources and the next check has to download them. Throws IoError. Main thread
/// only.
bool IsBaseMissing();
/// Stores whether the base resources that the package lacks are there. Throws IoError. Main thread only.
void MarkBaseDownloaded(bool isDownloaded);

/// Whether a path that a catalogue row has given stays inside the writable folder, also through symbolic links. If it
/// does not, a warning names the row. Any thread.
bool IsInsideCache(const std::string& writablePath, const std::string& path, const std::string& rowName);

}  // namespace LightQz
