/*
 * Provides small value types for colour, sound and platform settings, with no behaviour beyond
 * storing what their constructors receive. No field is computed from another, so a caller that
 * changes one must update related ones itself.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace LightQz {

// Further types that engine signatures mention: plain records and empty types.

struct ColorTransform {
    // Parameters run red, green, blue, alpha, first multipliers and then offsets, while the fields
    // are declared alphabetically. Initialisers follow the declaration order. `color` stays 0 and
    // is not derived from the offsets.
    ColorTransform(float _redMultiplier, float _greenMultiplier, float _blueMultiplier, float _alphaMultiplier,
                   float _redOffset, float _greenOffset, float _blueOffset, float _alphaOffset)
        : alphaMultiplier(_alphaMultiplier),
          alphaOffset(_alphaOffset),
          blueMultiplier(_blueMultiplier),
          blueOffset(_blueOffset),
          greenMultiplier(_greenMultiplier),
          greenOffset(_greenOffset),
          redMultiplier(_redMultiplier),
          redOffset(_redOffset) {}

    float alphaMultiplier, alphaOffset, blueMultiplier, blueOffset;
    uint32_t color = 0;
    float greenMultiplier, greenOffset, redMultiplier, redOffset;
};

struct SoundTransform {
    // Volume comes first here, although `pan` is declared first. Panning does not change the four
    // channel gains, which stay 0.
    SoundTransform(float vol, float panning) : pan(panning), volume(vol) {}

    float leftToLeft = 0, leftToRight = 0, pan, rightToLeft = 0, rightToRight = 0, volume;
};

struct AVTrackInfo {
    static constexpr std::string_view DTI_608_CAPTIONS = "DTI_608_CAPTIONS";
};

struct Capabilities {
    static inline const std::string version;
};

struct Endian {  // BIG_ENDIAN and LITTLE_ENDIAN are macros of the C library
    static constexpr std::string_view BigEndian = "bigEndian", LittleEndian = "littleEndian";
};

struct ApplicationDomain {};
struct H264Level {};
struct LQzFlashEvent {};
struct LQzFlashNet {};
struct LQzFlashUI {};

}  // namespace LightQz
