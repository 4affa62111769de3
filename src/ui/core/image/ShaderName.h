#pragma once

#include <string_view>

#include "runtime/graphics/Material.h"

namespace LightQz {

// UI shaders state their properties in their names. Atlases, textures and fonts test for them with these functions.

inline bool ShaderNameContains(const runtime::Shader* shader, std::string_view word) {
    return shader != nullptr && shader->Name().find(word) != std::string::npos;
}

inline bool ShaderNameContains(const runtime::Material* material, std::string_view word) {
    return material != nullptr && ShaderNameContains(material->Shader(), word);
}

inline constexpr std::string_view kPremultipliedShaderWord = "Premultiplied";

}  // namespace LightQz
