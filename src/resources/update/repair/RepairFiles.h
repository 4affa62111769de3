#pragma once

#include <string>
#include <string_view>

namespace LightQz {

// What the light and the deep repair do with cache files. Any thread.

/// Whether a path that a catalogue row has given stays inside the writable folder, also through symbolic links. If it
/// does not, a warning names the row.
bool IsInsideCache(const std::string& writablePath, const std::string& path, const std::string& rowName);

/// Deletes the file if it exists. A failed attempt is logged after `logPrefix` and repeated 2 ms later. The IoError of
/// the fiftieth attempt is thrown.
void DeleteWithRetries(const std::string& path, std::string_view logPrefix);

}  // namespace LightQz
