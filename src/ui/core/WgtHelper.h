#pragma once

#include <cstdint>

namespace runtime {
class Shader;
}

namespace LightQz {

/// The default UI shaders, which draw calls and widgets fall back to, and the record tags of UI data.
class WgtHelper {
public:
    static constexpr uint16_t WGT_FINISH = 0, WGT_TYPE_SCENENODE = 1, WGT_TYPE_SCRIPT = 2, WGT_TYPE_TRANSFORM = 3,
                              WGT_TYPE_BOXCOLLIDER = 4, WGT_TYPE_AUDIOSOURCE = 5, WGT_TYPE_CAMERA = 6,
                              WGT_TYPE_ANIMATOR = 7, WGT_TYPE_ANIMATION = 8, WGT_TYPE_PARTICLESYSTEM = 9,
                              WGT_TYPE_MES33201HFILTER = 10, WGT_TYPE_MESHRENDER = 11;

    /// Whether every node record of UI data begins with a debug string.
    static constexpr bool IS_DEBUG = true;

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
