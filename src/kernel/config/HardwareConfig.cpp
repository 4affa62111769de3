#include "kernel/config/HardwareConfig.h"

#include <string_view>
#include <utility>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Device.h"

namespace LightQz {

namespace {

using Level = HardwareConfig::DeviceLevel;
using runtime::Device;
using runtime::ToText;

constexpr Level kLow = Level::low, kNormal = Level::normal, kHigh = Level::high;

using Rating = std::pair<std::string_view, Level>;

/// In this order, since the first name that occurs within a chip's full name counts.
constexpr Rating s_dicGraphicsDeviceNameLevelSet[] = {
    {"adreno (tm) 130", kLow},
    {"adreno (tm) 200", kLow},
    {"adreno (tm) 203", kLow},
    {"adreno (tm) 205", kLow},
    {"adreno (tm) 220", kLow},
    {"adreno (tm) 225", kLow},
    {"adreno (tm) 302", kLow},
    {"adreno (tm) 304", kLow},
    {"adreno (tm) 305", kLow},
    {"adreno (tm) 306", kLow},
    {"adreno (tm) 308", kLow},
    {"adreno (tm) 320", kLow},
    {"adreno (tm) 405", kLow},
    {"adreno (tm) 505", kLow},
    {"sgx 530", kLow},
    {"sgx 535", kLow},
    {"sgx 540", kLow},
    {"sgx 543", kLow},
    {"powervr sgx 544mp", kLow},
    {"sgx 544", kLow},
    {"sgx 545", kLow},
    {"g6110", kLow},
    {"powervr rogue g6200", kLow},
    {"g6230", kLow},
    {"powervr rogue g6430", kLow},
    {"mali-400 mp", kLow},
    {"mali-450 mp", kLow},
    {"mali-t604", kLow},
    {"mali-t658", kLow},
    {"mali-t622", kLow},
    {"mali-t624", kLow},
    {"mali-t628", kLow},
    {"mali-t678", kLow},
    {"mali-t720", kLow},
    {"mali-t760", kLow},
    {"mali-t820", kLow},
    {"mali-t830", kLow},
    {"mali-t860", kLow},
    {"mali-g51", kLow},
    {"adreno (tm) 330", kNormal},
    {"adreno (tm) 418", kNormal},
    {"adreno (tm) 506", kNormal},
    {"adreno (tm) 508", kNormal},
    {"adreno (tm) 509", kNormal},
    {"adreno (tm) 510", kNormal},
    {"powervr rogue gx6250", kNormal},
    {"gx6400", kNormal},
    {"gx6650", kNormal},
    {"gx6430", kNormal},
    {"gx6850", kNormal},
    {"ge8100", kNormal},
    {"mali-t880", kNormal},
    {"mali-g31", kNormal},
    {"mali-g71", kNormal},
    {"adreno (tm) 420", kHigh},
    {"adreno (tm) 430", kHigh},
    {"adreno (tm) 512", kHigh},
    {"adreno (tm) 530", kHigh},
    {"adreno (tm) 540", kHigh},
    {"adreno (tm) 605", kHigh},
    {"adreno (tm) 610", kHigh},
    {"adreno (tm) 615", kHigh},
    {"adreno (tm) 616", kHigh},
    {"adreno (tm) 630", kHigh},
    {"adreno (tm) 640", kHigh},
    {"adreno (tm) 547", kHigh},
    {"gt7600", kHigh},
    {"gt7800", kHigh},
    {"gt7600 plus", kHigh},
    {"gt7200", kHigh},
    {"gt7400 plus", kHigh},
    {"series8xe", kHigh},
    {"mali-g72", kHigh},
    {"mali-g76", kHigh},
};

constexpr Rating s_dicIOSModelNameLevelSet[] = {
    {"iphone3,1", kLow},    {"iphone3,2", kLow},     {"iphone3,3", kLow},     {"iphone4,1", kLow},
    {"iphone5,1", kLow},    {"iphone5,2", kLow},     {"iphone5,3", kLow},     {"iphone5,4", kLow},
    {"iphone6,1", kLow},    {"iphone6,2", kLow},     {"ipad1,1", kLow},       {"ipad1,2", kLow},
    {"ipad2,1", kLow},      {"ipad2,2", kLow},       {"ipad2,3", kLow},       {"ipad2,4", kLow},
    {"ipad2,5", kLow},      {"ipad2,6", kLow},       {"ipad2,7", kLow},       {"ipad3,1", kLow},
    {"ipad3,2", kLow},      {"ipad3,3", kLow},       {"ipad3,4", kLow},       {"ipad3,5", kLow},
    {"ipad3,6", kLow},      {"ipad4,1", kLow},       {"ipad4,2", kLow},       {"ipad4,4", kLow},
    {"ipad4,5", kLow},      {"ipad4,6", kLow},       {"ipad4,7", kLow},       {"ipad4,8", kLow},
    {"ipad4,9", kLow},      {"iphone7,1", kNormal},  {"iphone7,2", kNormal},  {"iphone8,1", kNormal},
    {"iphone8,2", kNormal}, {"iphone8,4", kNormal},  {"ipad5,1", kNormal},    {"ipad5,2", kNormal},
    {"ipad5,3", kNormal},   {"ipad5,4", kNormal},    {"ipad6,3", kNormal},    {"ipad6,4", kNormal},
    {"ipad6,7", kNormal},   {"ipad6,8", kNormal},    {"ipad6,11", kNormal},   {"ipad6,12", kNormal},
    {"iphone9,4", kNormal}, {"iphone10,4", kNormal}, {"iphone11,4", kNormal}, {"iphone9,1", kHigh},
    {"iphone9,2", kHigh},   {"iphone9,3", kHigh},    {"iphone10,1", kHigh},   {"iphone10,2", kHigh},
    {"iphone10,3", kHigh},  {"iphone10,5", kHigh},   {"iphone10,6", kHigh},   {"iphone11,2", kHigh},
    {"iphone11,6", kHigh},  {"iphone11,8", kHigh},   {"ipad7,1", kHigh},      {"ipad7,2", kHigh},
    {"ipad7,3", kHigh},     {"ipad7,4", kHigh},
};

template <std::size_t kCount>
Level Find(const Rating (&ratings)[kCount], std::string_view name) {
    for (const auto& [known, level] : ratings) {
        if (known == name) {
            return level;
        }
    }
    return Level::unknowed;
}

/// One line of the report: read from the device, or the same for every device that this client draws on.
struct Capability {
    std::string_view key;
    std::string_view text;
    std::string (*read)(const Device&) = nullptr;
};

constexpr std::string_view kYes = "True", kNo = "False";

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
    {"supportsASTC_RGBA_8x8", kNo},
    {"supportsETC2_RGBA8", kYes},
};

}  // namespace

Level HardwareConfig::GetGraphicsDeviceLevel() {
    const std::string name = runtime::text::ToLower(Device::Current().graphicsName);
    if (const Level level = Find(s_dicGraphicsDeviceNameLevelSet, name); level != Level::unknowed) {
        return level;
    }
    for (const auto& [known, level] : s_dicGraphicsDeviceNameLevelSet) {
        if (name.find(known) != std::string::npos) {
            return level;
        }
    }
    return Level::unknowed;
}

Level HardwareConfig::GetIOSDeviceLevel() {
    const std::string& model = Device::Current().model;
    const Level level = Find(s_dicIOSModelNameLevelSet, runtime::text::ToLower(model));
    if (level == Level::unknowed) {
        runtime::Log::Information("unknowed model name:" + model);
    }
    return level;
}

std::string HardwareConfig::GetSystemInfo() {
    const Device& device = Device::Current();
    std::string info;
    for (const Capability& capability : kCapabilities) {
        info.append(info.empty() ? "" : "|").append(capability.key).append(":");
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
