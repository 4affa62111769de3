#pragma once

#include <cstdint>

namespace LightQz {

/// Which lights count.
namespace LightSources {
enum : int32_t { LIGHTS = 1, PROBES = 2, ALL = LIGHTS | PROBES };
}

}  // namespace LightQz
