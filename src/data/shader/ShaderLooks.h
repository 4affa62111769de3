#pragma once

#include <cstdint>

#include "runtime/graphics/BuiltInShaders.h"

namespace LightQz {

/// The built-in shader for an id whose purpose the engine fixes, whatever name the shader table gives it. Returns null
/// for other ids.
const runtime::ShaderLook* FindShaderLook(int32_t id);

}  // namespace LightQz
