#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "runtime/math/Shapes.h"

namespace runtime {

enum class RunningPlatform : int32_t { Editor, Android, IPhone };
enum class ScreenOrientation : int32_t { Portrait = 1, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

/// Facts of the device. Those that only a phone has hold plausible values; every one can be set.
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
    float batteryLevel = 1;    // -1 unknown
    int32_t reachability = 2;  // 0 none, 1 mobile, 2 local network
    std::string language = "ChineseSimplified";
    RunningPlatform platform = RunningPlatform::Android;
    std::string applicationVersion = "1.0";
    std::string applicationId = "client";
    float dpi = 0;  // 0: unknown
    float brightness = 1;
    int32_t sleepTimeout = -2;  // seconds until the screen goes dark; -1 never, -2 as the device is set
    ScreenOrientation orientation = ScreenOrientation::LandscapeLeft;
    // What the client wants of the mouse pointer. On a desktop that is the player's finger and stays in sight.
    bool cursorVisible = true;
    bool cursorLocked = false;
    int32_t qualityLevel = 0;                 // as the client last chose it
    Vec2 displayResolution;                   // of the whole display
    Vec2 startResolution;                     // of the window when the client started
    Rect safeArea;                            // empty: the whole screen
    std::map<std::string, std::string> more;  // whatever else a caller asks for by name

    static Device& Current();
    static Rect SafeArea();
    static void Reset();
};

/// The picture the client draws into, in pixels.
struct Screen {
    static int32_t Width();
    static int32_t Height();
    static bool SetResolution(int32_t width, int32_t height, bool fullScreen);
};

}  // namespace runtime
