#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace ZUroz {

/// Number display, the time stamp and device capability queries, for the Lua bridges and the click stream.
class CommonUtil {
public:
    /// Texture format codes: ASTC 4x4, ASTC 6x6, ASTC 8x8 and ETC2 RGBA.
    static constexpr std::array<int32_t, 4> NeedCheckList = {48, 50, 51, 47};

    /// Returns the display text of a count: a whole number up to 9999, then in units of 万 (10^4), then of 亿 (10^8).
    /// A count in 万 has decimals only with `isDigitW`.
    static std::string GetRuleDecimalVal(double value, int32_t digits, bool isDigitW);
    /// Rounds to that many decimals in single precision, halves to the even neighbour.
    static double MathRound(double value, int32_t digits);

    /// The milliseconds since 1970 in decimal.
    static std::string GetTimeStamp();

    /// The OpenGL ES version in hexadecimal ("30002" for 3.2), or "0" when it cannot be read.
    static std::string GetOpenGLVer();
    /// One "1" or "0" for each format of `NeedCheckList`.
    static std::string GetSupportFormat();
    /// "1" when the device can render into depth textures, otherwise "0".
    static std::string GetSupportsRenderTextureFormat();
};

}  // namespace ZUroz
