#pragma once

#include <cstdint>

namespace LightQz {

/// Flags that select the kinds of light sources.
namespace LightSources {
enum : int32_t { LIGHTS = 1, PROBES = 2, ALL = LIGHTS | PROBES };
}

}  // namespace LightQz
