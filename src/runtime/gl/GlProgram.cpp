/*
 * Compiles and links a pair of shaders, works out where each uniform gets its value, and sends
 * these values for a draw. Make builds the program and lets FindUniforms sort the uniforms by name
 * into device values, array lengths, texture scales and shader properties. Set walks that list for
 * a draw call and leaves to SetProperty what the device values don't cover. Numbers pass through
 * Upload, which skips what the program already holds. Uniform calls act on the program in use, so
 * this one must be current when Set runs.
 */
#include "runtime/gl/GlProgram.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "runtime/core/Log.h"

namespace runtime {

namespace {

// Appends the driver's log to `errors` if compiling fails, so one string can collect both stages.
// The shader is returned even then, and the caller must delete it.
GLuint Compile(GLenum kind, const std::string& text, std::string& errors) {
    // GLSL wants the version directive before anything else, so it goes in front and the text must
    // not bring its own.
    const char* parts[] = {"#version 300 es\n", text.c_str()};
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 2, parts, nullptr);
    glCompileShader(shader);
    GLint done = GL_FALSE;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done == GL_FALSE) {
        std::array<char, 2000> message{};
        glGetShaderInfoLog(shader, message.size(), nullptr, message.data());
        errors += message.data();
    }
    return shader;
}

}  // namespace

std::unique_ptr<GlProgram> GlProgram::Make(const ProgramText& text, const std::string& name) {
    std::string errors;
    const GLuint vertex = Compile(GL_VERTEX_SHADER, text.vertex, errors);
    const GLuint fragment = Compile(GL_FRAGMENT_SHADER, text.fragment, errors);
    // The object owns the program name from here on, so a failed build deletes it too when
    // `program` goes out of scope.
    std::unique_ptr<GlProgram> program(new GlProgram(glCreateProgram()));
    if (errors.empty()) {
        glAttachShader(program->name_, vertex);
        glAttachShader(program->name_, fragment);
        glLinkProgram(program->name_);
        GLint done = GL_FALSE;
        glGetProgramiv(program->name_, GL_LINK_STATUS, &done);
        if (done == GL_FALSE) {
            std::array<char, 2000> message{};
            glGetProgramInfoLog(program->name_, message.size(), nullptr, message.data());
            // The suffix keeps `errors` from being empty when the driver gives no log, since an
            // empty string counts as success below.
            errors = message.data() + std::string(" (linking)");
        }
    }
    // A shader that is attached is only marked here and lives on until the program is deleted; one
    // that was never attached goes at once.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    if (!errors.empty()) {
        Log::Error("The driver refuses the program " + name + ": " + errors);
        return nullptr;
    }
    program->FindUniforms();
    return program;
}

GlProgram::GlProgram(GLuint name) : name_(name) {}

GlProgram::~GlProgram() {
    glDeleteProgram(name_);
}

// Runs once after linking, since locations and active uniforms are known only then. It leaves this
// program in use.
void GlProgram::FindUniforms() {
    static constexpr std::pair<std::string_view, Source> kOwn[] = {
        {"uWorld", Source::World},
        {"uNormal", Source::Normal},
        {"uFogColor", Source::FogColor},
        {"uPremultiplied", Source::Premultiplied},
        {"uFadeScale", Source::FadeScale},
        {"uFadeOffset", Source::FadeOffset},
        {"uLightMap", Source::LightMap},
        {"uLightMapScaleOffset", Source::LightMapScaleOffset},
        {"uLightMapScale", Source::LightMapScale},
        {"uSceneDepth", Source::SceneDepth},
        {"uClips", Source::Clips},
        {"uHasUv2", Source::HasUv2},
        {"uInstances", Source::InstanceData},
        {"uFirstBone", Source::FirstBone},
        {"uBoneCount", Source::BoneCount},
    };
    constexpr std::string_view kCountEnd = "_Count";

    // The binding points are the same for all programs, so a buffer bound to 0 or 1 serves each of
    // them. A program that doesn't use a block has no index for it.
    for (const auto& [block, binding] : {std::pair{"Frame", 0}, std::pair{"Lights", 1}}) {
        const GLuint index = glGetUniformBlockIndex(name_, block);
        if (index != GL_INVALID_INDEX) {
            glUniformBlockBinding(name_, index, binding);
        }
    }
    // Needed for glUniform1i below, which writes to the current program.
    glUseProgram(name_);
    GLint count = 0;
    glGetProgramiv(name_, GL_ACTIVE_UNIFORMS, &count);
    int32_t units = 0;
    for (GLint i = 0; i < count; ++i) {
        Uniform uniform;
        std::array<char, 100> text{};
        glGetActiveUniform(name_, static_cast<GLuint>(i), text.size(), nullptr, &uniform.count, &uniform.type,
                           text.data());
        uniform.location = glGetUniformLocation(name_, text.data());
        if (uniform.location < 0) {
            continue;  // It is a member of a uniform block.
        }
        std::string_view name = text.data();
        // OpenGL reports an array as "name[0]". The location is looked up with that full name, the
        // tables with the part before the bracket.
        name = name.substr(0, name.find('['));
        const auto own = std::ranges::find(kOwn, name, &std::pair<std::string_view, Source>::first);
        if (own != std::end(kOwn)) {
            // The device's own names are tried first, so a material property of the same name
            // never reaches such a uniform.
            uniform.source = own->second;
        } else if (name.ends_with(kCountEnd)) {
            uniform.source = Source::Count;
            // For "_Points_Count" this stores the id of "_Points", whose length SetProperty then
            // sends.
            uniform.property = Shader::Id(name.substr(0, name.size() - kCountEnd.size()));
        } else {
            uniform.property = Shader::Id(name);
            // A result other than 0 is the id of the texture whose scale and offset this uniform
            // takes; it replaces the uniform's own id.
            if (const int32_t texture = Shader::ScaledTexture(uniform.property)) {
                uniform.source = Source::Scale;
                uniform.property = texture;
            }
        }
        if (uniform.type == GL_SAMPLER_2D) {
            // Units count up from 0 in each program, so different programs use the same units for
            // different textures. The sampler keeps its unit for good; later only the texture
            // bound there changes.
            uniform.unit = units++;
            glUniform1i(uniform.location, uniform.unit);
        }
        uniforms_.push_back(std::move(uniform));
    }
}

/// The number of floats in one value of the type.
std::size_t GlProgram::FloatsIn(GLenum type) {
    switch (type) {
        case GL_FLOAT_VEC2: return 2;
        case GL_FLOAT_VEC3: return 3;
        case GL_FLOAT_VEC4: return 4;
        case GL_FLOAT_MAT4: return 16;
        default: return 1;
    }
}

/// Sets as many values as the uniform holds. Array elements beyond the given values keep their content.
void GlProgram::Upload(Uniform& uniform, const float* values, std::size_t floats) {
    const std::size_t width = FloatsIn(uniform.type);
    // Surplus floats are cut off: 4 floats for a vec3 give 4 / 3 = 1 value, so 3 are sent. Too few
    // for one value, such as 4 for a matrix, give 0 and leave the uniform as it is.
    const std::size_t count = std::min<std::size_t>(floats / width, static_cast<std::size_t>(uniform.count));
    floats = count * width;
    // The test for 0 comes first because `values` may be null for an empty array. `last` mirrors
    // what the program holds, which works because uniforms belong to the program and survive a
    // switch to another.
    if (floats == 0 ||
        (uniform.last.size() >= floats && std::memcmp(uniform.last.data(), values, floats * sizeof(float)) == 0)) {
        return;
    }
    // It never shrinks: after 8 floats and then 4, the last 4 still match the array elements that
    // OpenGL kept.
    if (uniform.last.size() < floats) {
        uniform.last.resize(floats);
    }
    std::copy_n(values, floats, uniform.last.begin());
    const auto number = static_cast<GLsizei>(count);
    switch (uniform.type) {
        case GL_FLOAT: glUniform1fv(uniform.location, number, values); break;
        case GL_FLOAT_VEC2: glUniform2fv(uniform.location, number, values); break;
        case GL_FLOAT_VEC3: glUniform3fv(uniform.location, number, values); break;
        case GL_FLOAT_VEC4: glUniform4fv(uniform.location, number, values); break;
        // Without transposing, OpenGL reads the 16 floats column by column.
        case GL_FLOAT_MAT4: glUniformMatrix4fv(uniform.location, number, GL_FALSE, values); break;
        case GL_INT: glUniform1i(uniform.location, static_cast<GLint>(*values)); break;
        default: break;
    }
}

// Handles uniforms that depend on the material or the call's properties. Scales come first because
// their `property` is the id of a texture, and lengths before plain values because theirs is the
// id of the array.
void GlProgram::SetProperty(Uniform& uniform, const DrawCall& call, GlTextures& textures) {
    if (uniform.source == Source::Scale) {
        const PropertyBlock::TextureSlot slot = call.FindTexture(uniform.property);
        const Vec4 scaleOffset{slot.scale.x, slot.scale.y, slot.offset.x, slot.offset.y};
        Upload(uniform, &scaleOffset.x, 4);
        return;
    }
    const PropertyBlock::Data* data = call.Find(uniform.property);
    if (uniform.source == Source::Count) {
        const auto* vectors = std::get_if<std::vector<Vec4>>(data);
        const auto* floats = std::get_if<std::vector<float>>(data);
        // A single value, a missing one and an empty array all count as 1. std::get_if accepts the
        // null pointer that stands for a missing value.
        const std::size_t length = vectors != nullptr ? vectors->size() : floats != nullptr ? floats->size() : 1;
        const auto count = static_cast<float>(std::max<std::size_t>(length, 1));
        Upload(uniform, &count, 1);
        return;
    }

    const runtime::Shader* shader = call.material->Shader();
    // The fallback is the value the shader declares, then white for a texture and zeros for
    // anything else.
    const auto missing = [&] {
        const ShaderProperty* property = shader != nullptr ? shader->FindProperty(uniform.property) : nullptr;
        return property != nullptr ? property->value : uniform.unit >= 0 ? Vec4(kWhite) : Vec4();
    };
    if (uniform.unit >= 0) {
        const Texture* texture = call.FindTexture(uniform.property).texture.Get();
        const Vec4 color = texture == nullptr ? missing() : Vec4();
        textures.Bind(uniform.unit, texture, {color.x, color.y, color.z, color.w});
        return;
    }
    // If a float is given for a vector or a vector for a float, the first component is used.
    const auto upload = [&uniform](const auto& value) {
        using T = std::remove_cvref_t<decltype(value)>;
        if constexpr (std::is_same_v<T, float>) {
            // Widened to four floats, because one float would be too few for a vector and Upload
            // would send nothing. A float uniform still takes just the first.
            const Vec4 wide{value, 0, 0, 0};
            Upload(uniform, &wide.x, 4);
        } else if constexpr (std::is_same_v<T, Vec4>) {
            Upload(uniform, &value.x, 4);
        } else if constexpr (std::is_same_v<T, Mat4>) {
            Upload(uniform, value.m, 16);
        } else if constexpr (std::is_same_v<T, std::vector<float>>) {
            Upload(uniform, value.data(), value.size());
        } else if constexpr (std::is_same_v<T, std::vector<Vec4>>) {
            Upload(uniform, value.empty() ? nullptr : &value[0].x, value.size() * 4);
        } else if constexpr (std::is_same_v<T, std::vector<Mat4>>) {
            Upload(uniform, value.empty() ? nullptr : value[0].m, value.size() * 16);
        }
    };
    if (data != nullptr) {
        std::visit(upload, *data);
    } else {
        upload(missing());
    }
}

void GlProgram::Set(const DrawCall& call, const DeviceValues& values, GlTextures& textures) {
    for (Uniform& uniform : uniforms_) {
        switch (uniform.source) {
            case Source::World: Upload(uniform, values.world.m, 16); break;
            case Source::Normal: Upload(uniform, values.normalMatrix.m, 16); break;
            case Source::FogColor: Upload(uniform, &values.fogColor.x, 4); break;
            case Source::Premultiplied: Upload(uniform, &values.premultiplied, 1); break;
            case Source::FadeScale: Upload(uniform, &values.fadeScale.x, 4); break;
            case Source::FadeOffset: Upload(uniform, &values.fadeOffset.x, 4); break;
            case Source::LightMap: textures.Bind(uniform.unit, values.lightMap, kWhite); break;
            case Source::LightMapScaleOffset: Upload(uniform, &values.lightMapScaleOffset.x, 4); break;
            case Source::LightMapScale: Upload(uniform, &values.lightMapScale, 1); break;
            case Source::SceneDepth:
                // A name of 0 means there is no depth texture. The unit is still bound, or it
                // would keep the texture of an earlier draw.
                if (values.sceneDepth != 0) {
                    textures.BindName(uniform.unit, values.sceneDepth);
                } else {
                    textures.Bind(uniform.unit, nullptr, kWhite);
                }
                break;
            case Source::Clips: Upload(uniform, &values.clips.x, 4); break;
            case Source::InstanceData: textures.BindName(uniform.unit, values.instanceData); break;
            case Source::FirstBone: {
                // Each instance fills 4 texels ahead of the bones in the texture from
                // GlInstanceData, so 3 instances put the first bone at texel 12.
                const auto first = static_cast<float>(4 * call.instances.size());
                Upload(uniform, &first, 1);
                break;
            }
            case Source::BoneCount: {
                const std::size_t meshes = std::max<std::size_t>(call.instances.size(), 1);
                // The bones are shared out evenly among the instances, and a draw without
                // instances counts as one mesh. The last matrix of each share is not counted: 60
                // matrices for 3 instances give 60 / 3 - 1 = 19.
                const auto count = static_cast<float>(call.bones.size() / meshes - 1);
                Upload(uniform, &count, 1);
                break;
            }
            case Source::HasUv2: {
                const float has = call.mesh->Uvs(2).empty() ? 0 : 1;
                Upload(uniform, &has, 1);
                break;
            }
            default: SetProperty(uniform, call, textures); break;
        }
    }
}

}  // namespace runtime
