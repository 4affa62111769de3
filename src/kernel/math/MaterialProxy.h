#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "runtime/math/Vectors.h"

namespace runtime {
class Material;
class Node;
class Shader;
class Texture;
}  // namespace runtime

namespace LightQz {

/// Accesses material textures by property id and converts shader constants to and from flat floats. Main thread only.
class MaterialProxy {
public:
    static void SetTexture(int32_t idx, runtime::Material& mtl, runtime::Texture* tex);
    static runtime::Texture* GetTexture(const runtime::Material& mtl, int32_t idx);

    /// Converts the first four floats. Throws IndexError if there are fewer.
    static runtime::Vec4 ConvertInputVectorData(std::span<const float> vec);
    /// Converts every four floats to a vector. Throws IndexError if the count is not a multiple of four.
    static std::vector<runtime::Vec4> ConvertInputVectorDataArray(std::span<const float> vec);
    /// Returns a shared array that the next call overwrites.
    static const std::array<float, 4>& ConvertOutputVectorData(runtime::Vec4 v4d);
    static std::vector<float> ConvertOutputVectorDataArray(std::span<const runtime::Vec4> vv);

    // These do nothing, because the runtime itself counts the references to textures and returns only working
    // shaders.
    static void GetTextureRefTextureID(const runtime::Material& /*mtl*/, std::vector<uint32_t>& /*vList*/) {}
    static bool CheckShaderWork(const runtime::Node& /*gobj*/, const runtime::Shader& /*sha*/) { return true; }
    static runtime::Texture* PopTexture(runtime::Material& /*mtl*/) { return nullptr; }
};

}  // namespace LightQz
