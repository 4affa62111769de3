/*
 * Turns numbers and device abilities into short strings. Counts are shortened to units of 万 or 亿,
 * with MathRound doing the rounding for both units. The capability queries ask the runtime on each
 * call and answer in text, where a missing ability reads as "0".
 */
#include "host/util/CommonUtil.h"

#include <cmath>
#include <cstdio>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/Texture.h"
#include "runtime/platform/Device.h"
#include "runtime/plugin/Plugin.h"

namespace ZUroz {

// The size picks the unit, and negative values take the first branch, so they are not shortened.
// With `digits` 1 and `isDigitW`, 12345 is divided to 1.2345 and rounded to 1.2; without
// `isDigitW` it is rounded to 1.
std::string CommonUtil::GetRuleDecimalVal(double value, int32_t digits, bool isDigitW) {
    if (std::isnan(value)) {
        return "";
    }
    if (value <= 9999) {
        return runtime::ToText(runtime::ToInt64(value));
    }
    if (value <= 99999999) {
        return runtime::ToText(MathRound(value / 10000, isDigitW ? digits : 0)) + "万";
    }
    return runtime::ToText(MathRound(value / 100000000, digits)) + "亿";
}

// Scales up, rounds to a whole number and scales back: 1.26 with one digit goes through 12.6 and
// 13 to 1.3.
double CommonUtil::MathRound(double value, int32_t digits) {
    const int32_t factor = runtime::ToInt(std::pow(10.0, digits));
    const float scaled = static_cast<float>(value) * static_cast<float>(factor);
    return static_cast<double>(std::nearbyint(scaled)) / factor;
}

std::string CommonUtil::GetTimeStamp() {
    return runtime::ToText(runtime::Time::UtcMilliseconds());
}

std::string CommonUtil::GetOpenGLVer() {
    if (runtime::Device::Current().platform != runtime::RunningPlatform::Android) {
        return "0";
    }
    try {
        const int32_t version =
            runtime::Plugin::Call("android.content.pm.ConfigurationInfo", "reqGlEsVersion").As<int32_t>();
        // A 32-bit value has at most eight hexadecimal digits, so the text and its terminator fit.
        // 196610 prints as "30002".
        char text[16];
        std::snprintf(text, sizeof text, "%x", static_cast<unsigned>(version));
        return text;
    } catch (const std::exception& error) {
        runtime::Log::Error(error.what());
        return "0";
    }
}

std::string CommonUtil::GetSupportFormat() {
    std::string flags;
    // The position in the result is the position in the list: "1101" means that only the third
    // format is unsupported.
    for (const int32_t format : NeedCheckList) {
        flags += runtime::GraphicsDevice::Current().Supports(static_cast<runtime::PixelFormat>(format)) ? '1' : '0';
    }
    return flags;
}

std::string CommonUtil::GetSupportsRenderTextureFormat() {
    return runtime::Device::Current().supportsDepthTextures ? "1" : "0";
}

}  // namespace ZUroz
