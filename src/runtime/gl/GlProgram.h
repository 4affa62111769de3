#pragma once

#include <GLES3/gl3.h>

#include <memory>
#include <vector>

#include "runtime/gl/GlTextures.h"
#include "runtime/gl/ProgramText.h"
#include "runtime/graphics/Graphics.h"

namespace runtime {

/// The uniform values that come from the device rather than from the material.
struct DeviceValues {
    Mat4 world;
    Mat4 normalMatrix;
    Vec4 fogColor;
    float premultiplied = 0;
    Vec4 fadeScale, fadeOffset;  // Applied to the final colour of each pixel.
    Texture* lightMap = nullptr;
    Vec4 lightMapScaleOffset;
    float lightMapScale = 0;
    GLuint instanceData = 0;  // The texture that holds `DrawCall::instances` and `DrawCall::bones`.
    GLuint sceneDepth = 0;
    Vec4 clips;  // The near and far clip planes of `sceneDepth`.
};

/// A linked OpenGL program. Each uniform stores the id of its property, so that drawing does no string lookups, and its
/// last value, so that unchanged values are not set again.
class GlProgram {
public:
    /// Logs an error and returns null if the source does not compile or link.
    static std::unique_ptr<GlProgram> Make(const ProgramText& text, const std::string& name);
    ~GlProgram();
    GlProgram(const GlProgram&) = delete;
    GlProgram& operator=(const GlProgram&) = delete;

    GLuint Name() const { return name_; }
    /// Sets the uniforms and binds the textures for a draw call. The program must be current.
    void Set(const DrawCall& call, const DeviceValues& values, GlTextures& textures);

private:
    enum class Source {
        Property,
        Scale,  // "X_ST"
        Count,  // "X_Count"
        World,
        Normal,
        FogColor,
        Premultiplied,
        FadeScale,
        FadeOffset,
        LightMap,
        LightMapScaleOffset,
        LightMapScale,
        SceneDepth,
        Clips,
        HasUv2,
        InstanceData,
        FirstBone,
        BoneCount,
    };
    struct Uniform {
        Source source = Source::Property;
        GLenum type = 0;
        GLint location = 0;
        GLint count = 1;       // The length of an array.
        int32_t property = 0;  // For "X_ST" and "X_Count", the id of X.
        int32_t unit = -1;     // The texture unit of a sampler.
        std::vector<float> last;
    };

    explicit GlProgram(GLuint name);
    void FindUniforms();
    void SetProperty(Uniform& uniform, const DrawCall& call, GlTextures& textures);
    static void Upload(Uniform& uniform, const float* values, std::size_t floats);
    static std::size_t FloatsIn(GLenum type);

    GLuint name_;
    std::vector<Uniform> uniforms_;
};

}  // namespace runtime
