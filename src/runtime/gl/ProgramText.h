#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace runtime {

enum class VertexPlacement : uint8_t;

/// A macro that the source of a program tests. The device compiles one variant of the program for each combination of
/// switches that is drawn, so that no pixel pays for a feature that its material does not use.
struct ProgramSwitch {
    enum class Source {
        /// "HAS_X" is defined if the property "_X" is a texture, an array or a value other than zero.
        Property,
        /// "HIGH_QUALITY", "ANTI_FLICKER" and "LINEAR_COLOR" are defined if the material has that keyword.
        Keyword,
        Fog,       // "USES_FOG"
        LightMap,  // "USES_LIGHT_MAP"
    };
    std::string macro;
    Source source = Source::Property;
    int32_t property = 0;
};

/// The GLSL source of a program, assembled from the files in shaders/. A uniform receives the material property of the
/// same name; "X_ST" receives scale and offset of the texture X, and "X_Count" the length of the array X. Uniforms that
/// the device sets itself start with "u".
struct ProgramText {
    std::string vertex;
    std::string fragment;
    std::size_t vertexBody = 0;  // The offset in `vertex` at which the common declarations end.
    std::vector<ProgramSwitch> switches;
    bool oncePerPixel = false;  // Overlapping triangles blend into a pixel only once, as shadows need.
};

/// What distinguishes the compiled variants of one program.
struct ProgramVariant {
    uint64_t switches = 0;  // One bit for each entry of `ProgramText::switches` that is defined.
    VertexPlacement placement{};
    bool skinned = false;
    bool instanced = false;
    bool operator==(const ProgramVariant&) const = default;
};

/// Returns false for an unknown name. `maxVertexUniforms` is the driver's limit of uniform vectors in a vertex shader.
bool FindProgramText(std::string_view name, int32_t maxVertexUniforms, ProgramText& text);

/// The source of one variant.
ProgramText Specialized(ProgramText text, const ProgramVariant& variant);

/// The magenta program that replaces one that is missing or does not compile.
ProgramText StandInText();

}  // namespace runtime
