#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace runtime {

/// Keywords of a material that programs know; each becomes a define of that name.
constexpr std::string_view kProgramKeywords[] = {"HIGH_QUALITY", "ANTI_FLICKER", "LINEAR_COLOR"};

/// Where the vertex channels arrive, the same in every program.
enum Attribute : uint32_t { kPosition, kNormal, kTangent, kColor, kUv0, kUv1, kUv2, kUv3, kAttributeCount };

/// The GLSL of a program. What it reads of a material are uniforms of the properties' own names; "X_ST" holds scale and
/// offset of texture X, "X_Count" how many values an array has. The device's own start with "u".
struct ProgramText {
    std::string vertex;
    std::string fragment;
    uint32_t keywords = 0;      // one bit for each of `kProgramKeywords` that it asks for
    bool oncePerPixel = false;  // what lies twice over a pixel shows once there, as shadows do
};

/// False for a name outside the list of programs. `arrayRoom` is how many vectors the device lets a vertex shader have.
bool FindProgramText(std::string_view name, int32_t arrayRoom, ProgramText& text);

/// What draws in place of a program that is missing or broken.
ProgramText StandInText();

}  // namespace runtime
