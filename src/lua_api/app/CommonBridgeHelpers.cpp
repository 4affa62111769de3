#include <cmath>

#include "host/platform/PhoneInterface.h"
#include "host/platform/SafeAreaUtils.h"
#include "host/util/CLog.h"
#include "host/util/CommonUtil.h"
#include "host/util/Global.h"
#include "host/util/Md5.h"
#include "host/util/ZipUtils.h"
#include "kernel/config/GlobalConfig.h"
#include "lua_api/app/CommonBridge.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/input/Input.h"
#include "runtime/lua/Module.h"
#include "runtime/net/HttpClient.h"
#include "runtime/platform/Device.h"

namespace luaBridge {

using runtime::Device;
using ZUroz::Global;
using ZUroz::PhoneInterface;
using ZUroz::SafeAreaUtils;

namespace {

/// Checks the syntax of a number for `TryParseDouble`, from left to right.
class NumberScanner {
public:
    explicit NumberScanner(std::string_view text) : rest_(text) {}

    bool IsNumber() {
        // A space may follow a leading sign only in an amount of money.
        while (((!hasSign_ || hasCurrency_) && TakeSpace()) || TakeSign() || TakeOpening() || TakeCurrency()) {
        }
        if (!TakeMantissa() || !TakeExponent()) {
            return false;
        }
        while (TakeSpace() || TakeSign() || TakeClosing() || TakeCurrency()) {
        }
        return rest_.empty() && !inParentheses_;
    }

private:
    bool Take(std::string_view token) {
        const bool found = rest_.starts_with(token);
        rest_.remove_prefix(found ? token.size() : 0);
        return found;
    }
    bool TakeOneOf(std::string_view characters) {
        return !rest_.empty() && characters.find(rest_[0]) != std::string_view::npos && Take(rest_.substr(0, 1));
    }
    bool TakeDigits() {
        const std::size_t before = rest_.size();
        while (TakeOneOf("0123456789")) {
        }
        return rest_.size() < before;
    }
    bool TakeSpace() { return TakeOneOf(" \t\n\v\f\r"); }
    bool TakeSign() { return !hasSign_ && (hasSign_ = TakeOneOf("+-")); }
    bool TakeCurrency() { return !hasCurrency_ && (hasCurrency_ = Take("¤")); }
    // Parentheses stand for the minus sign.
    bool TakeOpening() { return !hasSign_ && (hasSign_ = inParentheses_ = Take("(")); }
    bool TakeClosing() { return inParentheses_ && !(inParentheses_ = !Take(")")); }

    bool TakeMantissa() {
        const bool hasWholePart = TakeDigits();
        while (hasWholePart && Take(",")) {
            TakeDigits();
        }
        const bool hasFraction = Take(".") && TakeDigits();
        return hasWholePart || hasFraction;
    }
    /// Returns false for an exponent without digits.
    bool TakeExponent() {
        if (!TakeOneOf("eE")) {
            return true;
        }
        TakeOneOf("+-");
        return TakeDigits();
    }

    std::string_view rest_;
    bool hasSign_ = false, hasCurrency_ = false, inParentheses_ = false;
};

std::array<int32_t, 4> GetSafeArea() {
    using runtime::ToInt;
    const runtime::Rect area = SafeAreaUtils::Get();
    return {ToInt(area.x), ToInt(area.y), ToInt(area.width), ToInt(area.height)};
}

float GetResolutionRate() {
    return static_cast<float>(runtime::Screen::Width()) / static_cast<float>(runtime::Screen::Height());
}

std::array<float, 3> GetMousePosition() {
    const runtime::Vec2 position = runtime::Input::MousePosition();
    return {position.x, position.y, 0};
}

template <std::string Device::*Field>
std::string GetDeviceString(bool lowerCase) {
    const std::string& text = Device::Current().*Field;
    return lowerCase ? runtime::text::ToLower(text) : text;
}

void SetDownLoadSpeed(int32_t speed) {
    LightQz::GlobalConfig::s_nDownloadSpeed = speed;
    ZUroz::CLog::Info("SetDownLoadSpeed =" + runtime::ToText(speed));
}

void SetEnterMap() {
    Global::isEnterGame = true;
    Global::isLowBrightness = PhoneInterface::IsHasWriteSettingsPermission();
}

}  // namespace

std::string CommonBridge::GetMD5(const std::vector<uint8_t>& bytes) {
    return runtime::text::ToLower(ZUroz::Md5::OfBytes(bytes));
}

std::string CommonBridge::ToFillInt(int32_t value, uint32_t digits) {
    constexpr uint32_t kMostDigits = 1000;
    if (digits > kMostDigits) {  // A negative count from Lua would ask for gigabytes of zeros.
        throw runtime::ArgumentError("The number of digits is out of range.");
    }
    std::string text = runtime::ToText(value);
    const std::size_t signLength = value < 0 ? 1 : 0;
    if (text.size() - signLength < digits) {
        text.insert(signLength, digits - (text.size() - signLength), '0');
    }
    return text;
}

bool CommonBridge::TryParseDouble(std::string_view text) {
    const std::string_view word = runtime::text::Trim(text);
    return word == "NaN" || word == "Infinity" || word == "-Infinity" || NumberScanner(text).IsNumber();
}

std::string CommonBridge::GetUTF8Str(std::string_view text) {
    return runtime::text::ToUtf8(runtime::text::ToUtf16(text));
}

std::optional<std::string> CommonBridge::DecompressFromGzip(const std::vector<uint8_t>& bytes) {
    try {
        return ZUroz::ZipUtils::UnCompressByGZip(bytes);
    } catch (const std::exception&) {
        runtime::Log::Error("DecompressFromGzip get server list");
        return std::nullopt;
    }
}

const runtime::lua::Module kCommonBridgeHelpersModule =
    runtime::lua::Module("luaBridge.EngineBridge.CommonBridge")
        // Takes a string and returns 32 hexadecimal digits.
        .Function("GetMD5", &CommonBridge::GetMD5)
        // The milliseconds since 1970.
        .Function("GetTimeStamp", &ZUroz::CommonUtil::GetTimeStamp)
        // Rounds a half to the even neighbour.
        .Function("GetRoundDouble", [](double number) { return std::nearbyint(number); })
        // (value, digits): pads the number with leading zeros.
        .Function("ToFillInt", &CommonBridge::ToFillInt)
        // Whether a text is a number.
        .Function("TryParseDouble", &CommonBridge::TryParseDouble)
        // Replaces the bytes that are not valid UTF-8.
        .Function("GetUTF8Str", &CommonBridge::GetUTF8Str)
        // Returns nil for bytes that cannot be decompressed.
        .Function("DecompressFromGzip", &CommonBridge::DecompressFromGzip)
        // Always returns nil.
        .Function("Decode", [](runtime::lua::StackValue /*bytes*/) { return runtime::Value(); })
        .Function("EscapeURL", &runtime::UrlEncode)
        // An array {x, y, width, height} in pixels.
        .Function("GetSafeArea", &GetSafeArea)
        // The width of the screen divided by its height.
        .Function("GetResolutionRate", &GetResolutionRate)
        // In megabytes.
        .Function("GetSystemInfoMemorySize", [] { return Device::Current().memoryMegabytes; })
        .Function("GetMousePosition", &GetMousePosition)
        // The flag of these three asks for lower case.
        .Function("GetDeviceModel", &GetDeviceString<&Device::model>)
        .Function("GetDeviceName", &GetDeviceString<&Device::name>)
        .Function("GetOperatingSystem", &GetDeviceString<&Device::operatingSystem>)
        .Function("IsNativeEditor", [] { return false; })
        .Function("IsInEditor", &PhoneInterface::isEditor)
        .Function("GetBuildConfigContent", [] { return std::string(); })
        .Function("SetNotchHeight", &SafeAreaUtils::SetNotchHeight)
        // In pixels.
        .Function("GetNotchHeight", [] { return SafeAreaUtils::notchHeight; })
        .Function("LuaCallCSGetGid", &PhoneInterface::GetGid)
        // The highest speed of downloads in bytes per second. 0 means no limit.
        .Function("SetDownLoadSpeed", &SetDownLoadSpeed)
        // The game calls this when the player has entered the world.
        .Function("SetEnterMap", &SetEnterMap)
        .Function("SetIsLowBrightnessWhenSaveEnergy", [](bool on) { Global::isLowBrightness = on; })
        .Function("GetIsLowBrightnessWhenSaveEnergy", [] { return Global::isLowBrightness; });

}  // namespace luaBridge
