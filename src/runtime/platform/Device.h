#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "runtime/math/Shapes.h"

namespace runtime {

enum class RunningPlatform : int32_t { Editor, Android, IPhone };
enum class ScreenOrientation : int32_t { Portrait = 1, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

/// Properties of the device. Those that exist only on a phone have plausible defaults, and all of them can be set.
struct Device {
    std::string model = "Desktop";
    std::string name = "Desktop";
    std::string uniqueId;  // made at first start, kept in the settings
    std::string operatingSystem;
    std::string processor;
    int32_t processorCount = 1;
    int32_t processorMhz = 0;
    int32_t memoryMegabytes = 0;
    std::string graphicsName = "Unknown";
    std::string graphicsVendor;
    std::string graphicsVersion;
    int32_t graphicsMemoryMegabytes = 0;
    int32_t shaderLevel = 30;
    bool supportsImageEffects = true;
    bool supportsHalfFloatTextures = true;
    bool supportsDepthTextures = true;
    bool supportsComputeShaders = false;
    int32_t maxTextureSize = 4096;
    float batteryLevel = 1;                      // -1 unknown
    int32_t reachability = 2;                    // 0 none, 1 mobile, 2 local network
    std::string language = "ChineseSimplified";  // that of the locale, if one is set
    RunningPlatform platform = RunningPlatform::Android;
    bool hasKeyboard = true;  // a physical one, so that text fields need no keyboard with a text box on the screen
    std::string applicationVersion = "1.0";
    std::string applicationId = "client";
    float dpi = 0;  // 0: unknown
    float brightness = 1;
    int32_t sleepTimeout = -2;  // seconds until the screen turns off; -1 never, -2 system setting
    ScreenOrientation orientation = ScreenOrientation::LandscapeLeft;
    // The requested cursor state. It is only stored: on a desktop the pointer replaces the finger and stays visible.
    bool cursorVisible = true;
    bool cursorLocked = false;
    bool developerConsoleVisible = false;     // only stored: the log goes to the standard error stream either way
    int32_t qualityLevel = 0;                 // the level that the client last selected
    Vec2 displayResolution;                   // of the whole display
    Vec2 startResolution;                     // of the window when the client started
    bool keepScreenSize = false;              // the user decides the window's size, so `SetResolution` is refused
    std::map<std::string, std::string> more;  // other properties, looked up by name

    static Device& Current();
    static void Reset();
};

/// The size of the surface that the client draws to, in pixels.
struct Screen {
    static int32_t Width();
    static int32_t Height();
    static bool SetResolution(int32_t width, int32_t height, bool fullScreen);
};

}  // namespace runtime
