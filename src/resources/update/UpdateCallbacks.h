#pragma once

#include <cstdint>
#include <string>

#include "runtime/core/Delegate.h"

namespace LightQz {

// The callbacks of `VersionManager`. All are called on the main thread and may start the next operation. Sizes are in
// kilobytes, and error texts are meant for the player. Progress runs from 0 to 1; during the reload it can exceed 1.

using OnCheckResUpdate = runtime::Delegate<void(bool needed, int32_t resVersion, int32_t packetSize)>;
/// `downloadedSize` is the share of `packetSize` that is on disk already.
using OnCheckExtraResUpdate =
    runtime::Delegate<void(bool needed, int32_t resVersion, int32_t packetSize, int32_t downloadedSize)>;
using OnCheckAppUpdate = runtime::Delegate<void(bool needed, int32_t appVersion)>;

using OnResUpdateSuccess = runtime::Delegate<void()>;
/// `type` is one of the `TYPE_` constants of `VersionManager`. The speed is in kilobytes per second.
using OnResUpdateProgress =
    runtime::Delegate<void(int32_t type, float totalProgress, int32_t totalPacketSize, float downloadSpeed)>;
using OnResUpdateError = runtime::Delegate<void(const std::string& error)>;

// The light and the deep repair. `type` is the state of the repair.
using OnResCheckSuccess = runtime::Delegate<void()>;
using OnResCheckProgress =
    runtime::Delegate<void(int32_t type, float totalProgress, int32_t curFileNum, int32_t totalFileNum)>;
using OnResCheckError = runtime::Delegate<void(const std::string& error)>;

}  // namespace LightQz
