/*
 * Rates the device by looking up its GPU or model name in fixed tables, and writes its
 * capabilities as one line of text. Both ratings lower-case the name and pass a test to `Find`,
 * which walks the levels from low to high. GPU names get an exact pass and then a substring pass,
 * while model names must match exactly. The report walks a separate table in which each entry is a
 * constant or a function that reads the device, and values in the device's `more` map override
 * both.
 */
#include "kernel/config/HardwareConfig.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Device.h"

namespace LightQz {

namespace {

using Level = HardwareConfig::DeviceLevel;
using runtime::Device;
using runtime::ToText;

/// Names of one level, in lower case.
struct Rating {
    Level level;
    // The span does not own the names, so it must refer to an array that outlives the rating, as
    // the constant tables here do.
    std::span<const std::string_view> names;
};

// clang-format off
constexpr std::string_view kLowChips[] = {
    "adreno (tm) 130", "adreno (tm) 200", "adreno (tm) 203", "adreno (tm) 205", "adreno (tm) 220", "adreno (tm) 225",
    "adreno (tm) 302", "adreno (tm) 304", "adreno (tm) 305", "adreno (tm) 306", "adreno (tm) 308", "adreno (tm) 320",
    "adreno (tm) 405", "adreno (tm) 505", "sgx 530", "sgx 535", "sgx 540", "sgx 543", "powervr sgx 544mp", "sgx 544",
    "sgx 545", "g6110", "powervr rogue g6200", "g6230", "powervr rogue g6430", "mali-400 mp", "mali-450 mp",
    "mali-t604", "mali-t658", "mali-t622", "mali-t624", "mali-t628", "mali-t678", "mali-t720", "mali-t760",
    "mali-t820", "mali-t830", "mali-t860", "mali-g51",
};
// Entries such as "gx6400" have no vendor prefix, so a longer GPU name can match them only in the
// substring pass of `GetGraphicsDeviceLevel`.
constexpr std::string_view kNormalChips[] = {
    "adreno (tm) 330", "adreno (tm) 418", "adreno (tm) 506", "adreno (tm) 508", "adreno (tm) 509", "adreno (tm) 510",
    "powervr rogue gx6250", "gx6400", "gx6650", "gx6430", "gx6850", "ge8100", "mali-t880", "mali-g31", "mali-g71",
};
// "gt7600" also occurs inside "gt7600 plus", which is harmless because both have the same level.
// If a new chip's name contains an entry of a lower level, list its full name so that the exact
// pass finds it first.
constexpr std::string_view kHighChips[] = {
    "adreno (tm) 420", "adreno (tm) 430", "adreno (tm) 512", "adreno (tm) 530", "adreno (tm) 540", "adreno (tm) 605",
    "adreno (tm) 610", "adreno (tm) 615", "adreno (tm) 616", "adreno (tm) 630", "adreno (tm) 640", "adreno (tm) 547",
    "gt7600", "gt7800", "gt7600 plus", "gt7200", "gt7400 plus", "series8xe", "mali-g72", "mali-g76",
};
// clang-format on
/// The order matters: the first entry that occurs in the chip's full name decides the level.
constexpr Rating s_dicGraphicsDeviceNameLevelSet[] = {
    {Level::low, kLowChips}, {Level::normal, kNormalChips}, {Level::high, kHighChips}};

// clang-format off
constexpr std::string_view kLowModels[] = {
    "iphone3,1", "iphone3,2", "iphone3,3", "iphone4,1", "iphone5,1", "iphone5,2", "iphone5,3", "iphone5,4",
    "iphone6,1", "iphone6,2", "ipad1,1", "ipad1,2", "ipad2,1", "ipad2,2", "ipad2,3", "ipad2,4", "ipad2,5", "ipad2,6",
    "ipad2,7", "ipad3,1", "ipad3,2", "ipad3,3", "ipad3,4", "ipad3,5", "ipad3,6", "ipad4,1", "ipad4,2", "ipad4,4",
    "ipad4,5", "ipad4,6", "ipad4,7", "ipad4,8", "ipad4,9",
};
// The level does not follow from the generation number: "iphone9,4" is listed here, but
// "iphone9,1" to "iphone9,3" are in the high list. Add each new model by its full identifier.
constexpr std::string_view kNormalModels[] = {
    "iphone7,1", "iphone7,2", "iphone8,1", "iphone8,2", "iphone8,4", "ipad5,1", "ipad5,2", "ipad5,3", "ipad5,4",
    "ipad6,3", "ipad6,4", "ipad6,7", "ipad6,8", "ipad6,11", "ipad6,12", "iphone9,4", "iphone10,4", "iphone11,4",
};
constexpr std::string_view kHighModels[] = {
    "iphone9,1", "iphone9,2", "iphone9,3", "iphone10,1", "iphone10,2", "iphone10,3", "iphone10,5", "iphone10,6",
    "iphone11,2", "iphone11,6", "iphone11,8", "ipad7,1", "ipad7,2", "ipad7,3", "ipad7,4",
};
// clang-format on
constexpr Rating s_dicIOSModelNameLevelSet[] = {
    {Level::low, kLowModels}, {Level::normal, kNormalModels}, {Level::high, kHighModels}};

/// Returns the level of the first name that satisfies the test.
template <class Test>
Level Find(std::span<const Rating> ratings, Test test) {
    // Ratings are tried in table order, so a name that satisfies the test in two lists gets the
    // level of the earlier one. With the tables above, that is the lower level.
    for (const Rating& rating : ratings) {
        if (std::ranges::any_of(rating.names, test)) {
            return rating.level;
        }
    }
    // Callers take this value as "no match": the GPU lookup then tries substrings, and the model
    // lookup logs the name.
    return Level::unknowed;
}

/// One line of the report: either read from the device, or a constant that holds for all supported devices.
struct Capability {
    // Printed in the report and also used to look up an override in `Device::more`, so a changed
    // spelling disconnects an existing override.
    std::string_view key;
    std::string_view text;
    // Null for a constant entry, which makes the report use `text`. When a function is set, `text`
    // is ignored and left empty.
    std::string (*read)(const Device&) = nullptr;
};

constexpr std::string_view kYes = "True", kNo = "False";

// The order of entries is the order of the report. To add a constant, give a key and a text; to
// add a value read from the device, leave the text empty and give a function without captures,
// since it has to convert to a plain function pointer.
constexpr Capability kCapabilities[] = {
    {"supportsRawShadowDepthSampling", kYes},
    {"supportsMotionVectors", kNo},
    {"supportsRenderToCubemap", kYes},
    {"supportsImageEffects", {}, [](const Device& d) { return ToText(d.supportsImageEffects); }},
    {"supports3DTextures", kYes},
    {"supports2DArrayTextures", kYes},
    {"supports3DRenderTextures", kNo},
    {"supportsCubemapArrayTextures", kNo},
    {"copyTextureSupport", "Basic"},
    {"supportsComputeShaders", {}, [](const Device& d) { return ToText(d.supportsComputeShaders); }},
    {"supportsInstancing", kYes},
    {"supportsHardwareQuadTopology", kNo},
    {"supports32bitsIndexBuffer", kYes},
    {"supportsSparseTextures", kNo},
    {"supportedRenderTargetCount", "4"},
    {"supportsMultisampledTextures", kNo},
    {"supportsTextureWrapMirrorOnce", kNo},
    {"usesReversedZBuffer", kNo},
    {"npotSupport", "Full"},
    {"maxTextureSize", {}, [](const Device& d) { return ToText(d.maxTextureSize); }},
    {"maxCubemapSize", {}, [](const Device& d) { return ToText(d.maxTextureSize); }},
    {"supportsAsyncCompute", kNo},
    {"supportsGPUFence", kNo},
    {"supportsAsyncGPUReadback", kNo},
    {"supportsShadows", {}, [](const Device& d) { return ToText(d.supportsDepthTextures); }},
    {"graphicsMultiThreaded", kNo},
    {"graphicsShaderLevel", {}, [](const Device& d) { return ToText(d.shaderLevel); }},
    {"graphicsDeviceVersion", {}, [](const Device& d) { return d.graphicsVersion; }},
    {"batteryLevel", {}, [](const Device& d) { return ToText(d.batteryLevel); }},
    {"operatingSystem", {}, [](const Device& d) { return d.operatingSystem; }},
    {"operatingSystemFamily", "Linux"},
    {"processorFrequency", {}, [](const Device& d) { return ToText(d.processorMhz); }},
    {"processorCount", {}, [](const Device& d) { return ToText(d.processorCount); }},
    {"systemMemorySize", {}, [](const Device& d) { return ToText(d.memoryMegabytes); }},
    {"deviceUniqueIdentifier", {}, [](const Device& d) { return d.uniqueId; }},
    {"deviceName", {}, [](const Device& d) { return d.name; }},
    {"supportsAccelerometer", kNo},
    {"deviceModel", {}, [](const Device& d) { return d.model; }},
    {"supportsLocationService", kNo},
    {"supportsVibration", kNo},
    {"supportsAudio", kYes},
    {"deviceType", "Desktop"},
    {"graphicsMemorySize", {}, [](const Device& d) { return ToText(d.graphicsMemoryMegabytes); }},
    {"graphicsDeviceName", {}, [](const Device& d) { return d.graphicsName; }},
    {"graphicsDeviceVendor", {}, [](const Device& d) { return d.graphicsVendor; }},
    {"graphicsDeviceID", "0"},
    {"graphicsDeviceVendorID", "0"},
    {"graphicsDeviceType", "OpenGLES3"},
    {"graphicsUVStartsAtTop", kNo},
    {"supportsGyroscope", kNo},
    {"supportsASTC_RGBA_8x8",
     {},
     [](const Device&) {
         // Pixel format support comes from the current graphics device, so the `Device` argument
         // is not needed.
         return ToText(runtime::GraphicsDevice::Current().Supports(runtime::PixelFormat::AstcRgba8x8));
     }},
    {"supportsETC2_RGBA8", kYes},
};

}  // namespace

Level HardwareConfig::GetGraphicsDeviceLevel() {
    // The tables are in lower case and the comparisons are case-sensitive, so the name must be
    // converted first. For the same reason, an entry with a capital letter would never match.
    const std::string name = runtime::text::ToLower(Device::Current().graphicsName);
    // The exact pass covers all levels before any substring is tried, so a full name in the high
    // list wins over a fragment in the low list.
    const Level level = Find(s_dicGraphicsDeviceNameLevelSet, [&](std::string_view known) { return name == known; });
    if (level != Level::unknowed) {
        return level;
    }
    // Here the known name must occur inside the device's name, not the other way round. For
    // example, "mali-g72 mp12" equals no entry but contains "mali-g72", so it is rated high. If
    // nothing occurs in it, the result is `unknowed`, which `GetPhoneLevel` returns as 0.
    return Find(s_dicGraphicsDeviceNameLevelSet,
                [&](std::string_view known) { return name.find(known) != std::string::npos; });
}

Level HardwareConfig::GetIOSDeviceLevel() {
    const std::string& model = Device::Current().model;
    const std::string name = runtime::text::ToLower(model);
    // There is no substring pass, because identifiers can be prefixes of each other: "ipad7,11"
    // contains "ipad7,1" and would be rated high by accident. It stays unknown until it is listed.
    const Level level = Find(s_dicIOSModelNameLevelSet, [&](std::string_view known) { return name == known; });
    if (level == Level::unknowed) {
        // Logs the model in its original case, not the lower-case copy used for the lookup.
        runtime::Log::Information("unknowed model name:" + model);
    }
    return level;
}

std::string HardwareConfig::GetSystemInfo() {
    const Device& device = Device::Current();
    std::string info;
    for (const Capability& capability : kCapabilities) {
        // The separator goes before each entry except the first, when `info` is still empty.
        // Without overrides, the text starts
        // "supportsRawShadowDepthSampling:True|supportsMotionVectors:False".
        info.append(info.empty() ? "" : "|").append(capability.key).append(":");
        // An override wins over both the function and the constant, even if its value is empty.
        // Keys in `more` that are not in the table do not appear in the report.
        const auto set = device.more.find(std::string(capability.key));
        if (set != device.more.end()) {
            info += set->second;
        } else if (capability.read != nullptr) {
            info += capability.read(device);
        } else {
            info += capability.text;
        }
    }
    return info;
}

}  // namespace LightQz
