#pragma once

#include <string_view>

#include "kernel/core/LDebug.h"

namespace LightQz {

/// Logs a warning at the level that the engine log shows by default.
inline void CutSceneWarning(std::string_view text) {
    LDebug::Warning(text, {}, {}, 2);
}

}  // namespace LightQz
