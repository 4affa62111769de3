#pragma once

#include <GLES3/gl3.h>

#include <memory>
#include <vector>

#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/gl/GlTextures.h"
#include "runtime/graphics/gl/ProgramText.h"

namespace runtime {

/// What the device itself gives to a program, next to the values of the material.
struct DeviceValues {
    Mat4 world;
    float normal[9] = {};  // turns normals to world space
    Vec4 fogColor;
    float premultiplied = 0;
    Texture* lightMap = nullptr;
    Vec4 lightMapPlace;
    float lightMapScale = 0;
    GLuint sceneDepth = 0;
    Vec4 clips;  // the distances between which the scene's depth runs
};

/// A linked program. Each of its uniforms knows the number of the property it takes, so that a draw looks up nothing by
/// text; what has not changed since the last draw is not set again.
class GlProgram {
public:
    /// Null, and a line in the log, when the driver refuses the text.
    static std::unique_ptr<GlProgram> Make(const ProgramText& text, uint32_t keywords, const std::string& name);
    ~GlProgram();
    GlProgram(const GlProgram&) = delete;
    GlProgram& operator=(const GlProgram&) = delete;

    GLuint Name() const { return name_; }
    /// The program is in use.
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
        LightMap,
        LightMapPlace,
        LightMapScale,
        SceneDepth,
        Clips,
    };
    struct Uniform {
        Source source = Source::Property;
        GLenum type = 0;
        GLint location = 0;
        GLint count = 1;       // of an array
        int32_t property = 0;  // of a scale, its texture
        int32_t unit = -1;     // of a texture
        std::vector<float> last;
    };

    explicit GlProgram(GLuint name);
    void FindUniforms();
    void SetProperty(Uniform& uniform, const DrawCall& call, GlTextures& textures);
    static void Put(Uniform& uniform, const float* values, std::size_t floats);
    static std::size_t Width(GLenum type);

    GLuint name_;
    std::vector<Uniform> uniforms_;
};

}  // namespace runtime
