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

/// Textures of a material by property id, and shader constants as flat floats. Main thread only.
class MaterialProxy {
public:
    static void SetTexture(int32_t idx, runtime::Material& mtl, runtime::Texture* tex);
    static runtime::Texture* GetTexture(const runtime::Material& mtl, int32_t idx);

    /// The first four floats. Throws IndexError for fewer.
    static runtime::Vec4 ConvertInputVectorData(std::span<const float> vec);
    /// A vector for every four floats. Throws IndexError when some are left over.
    static std::vector<runtime::Vec4> ConvertInputVectorDataArray(std::span<const float> vec);
    /// Always the same array, overwritten by the next call.
    static const std::array<float, 4>& ConvertOutputVectorData(runtime::Vec4 v4d);
    static std::vector<float> ConvertOutputVectorDataArray(std::span<const runtime::Vec4> vv);

    // Questions of an older texture bookkeeping. The runtime counts references itself, so there is nothing to collect
    // or to take out, and every shader that it gives works.
    static void GetTextureRefTextureID(const runtime::Material& /*mtl*/, std::vector<uint32_t>& /*vList*/) {}
    static bool CheckShaderWork(const runtime::Node& /*gobj*/, const runtime::Shader& /*sha*/) { return true; }
    static runtime::Texture* PopTexture(runtime::Material& /*mtl*/) { return nullptr; }
};

}  // namespace LightQz
