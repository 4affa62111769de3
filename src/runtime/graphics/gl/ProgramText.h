#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace runtime {

enum class VertexPlacement : uint8_t;

/// The material keywords that programs react to. Each enabled keyword becomes a `#define` of the same name.
constexpr std::string_view kProgramKeywords[] = {"HIGH_QUALITY", "ANTI_FLICKER", "LINEAR_COLOR"};

/// The GLSL source of a program, assembled from the files in shaders/. A uniform receives the material property of the
/// same name; "X_ST" receives scale and offset of the texture X, and "X_Count" the length of the array X. Uniforms that
/// the device sets itself start with "u".
struct ProgramText {
    std::string vertex;
    std::string fragment;
    std::size_t vertexBody = 0;  // The offset in `vertex` at which the common declarations end.
    uint32_t keywords = 0;       // One bit for each entry of `kProgramKeywords` that the source tests.
    bool oncePerPixel = false;   // Overlapping triangles blend into a pixel only once, as shadows need.
};

/// Returns false for an unknown name. `maxVertexUniforms` is the driver's limit of uniform vectors in a vertex shader.
bool FindProgramText(std::string_view name, int32_t maxVertexUniforms, ProgramText& text);

/// The variant of a program for meshes with this placement.
ProgramText WithPlacement(ProgramText text, VertexPlacement placement);

/// The magenta program that replaces one that is missing or does not compile.
ProgramText StandInText();

}  // namespace runtime
