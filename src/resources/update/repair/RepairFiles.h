#pragma once

#include <string>

namespace LightQz {

/// If the package lacks the base resources, has the next start download them again. Main thread only.
void DownloadBaseAgain();

/// Whether the installed release of the base resources or of the extra pack may be installed again, although its
/// content may lack the file that is missing. True once for each release, because such a release would otherwise be
/// downloaded at every start. Throws IoError. Main thread only.
bool MayReinstall(bool isBase);

/// Whether a path that a catalogue row has given stays inside the writable folder, also through symbolic links. If it
/// does not, a warning names the row. Any thread.
bool IsInsideCache(const std::string& writablePath, const std::string& path, const std::string& rowName);

}  // namespace LightQz
