#pragma once

#include <cstdint>

namespace runtime {
class Shader;
}

namespace LightQz {

/// The default UI shaders, which draw calls and widgets fall back to.
class WgtHelper {
public:
    // Ids in the shader table.
    static constexpr int32_t s_DefaultShaderID = 33201;
    static constexpr int32_t s_DefaultShaderT2ID = 33221;
    static constexpr int32_t s_DefaultPhotoShaderID = 33263;

    // These return null until the shader service has the shader.
    static runtime::Shader* DefaultShader();
    /// The shader of textures that show a photo stage.
    static runtime::Shader* DefaultPhotoShader();
};

}  // namespace LightQz
