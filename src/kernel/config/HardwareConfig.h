#pragma once

#include <cstdint>
#include <string>

namespace LightQz {

/// Rates the device by its GPU or model, and reports its capabilities.
class HardwareConfig {
public:
    enum class DeviceLevel : int32_t { unknowed, low, normal, high };

    /// `GetGraphicsDeviceLevel` as a number.
    static int32_t GetPhoneLevel() { return static_cast<int32_t>(GetGraphicsDeviceLevel()); }
    static DeviceLevel GetGraphicsDeviceLevel();
    static DeviceLevel GetIOSDeviceLevel();
    /// "key:value" pairs joined by "|", always in the same order.
    static std::string GetSystemInfo();
};

}  // namespace LightQz
