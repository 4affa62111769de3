#pragma once

#include <cstdint>
#include <string_view>

#include "runtime/platform/Device.h"

namespace LightQz {

enum class eEnginePlatform : int32_t {
    eFlash,
    eAndroid,
    eIOS,
    eWindows,
    eWebGLWindows,
    eWebGLAndroid,
    eWebGLIOS,
    eWebGLNative,
    eErrorPlatform,
};

/// Conversions for `eEnginePlatform`.
struct EnginePlatform {
    /// Returns the platform's name for paths and logs. Windows has no name and gives "Error".
    static std::string_view GetPlatformName(eEnginePlatform platform);
    /// Returns `eErrorPlatform` for the editor.
    static eEnginePlatform GetEnginePlatformFromNative(runtime::RunningPlatform platform);
};

/// The platform that the engine assumes it runs on. The application may set it at start-up.
struct PlatformDefine {
    /// If the platform was never set, it is derived from the running platform, with a warning.
    static eEnginePlatform EngineRuntimePlatform();
    /// Logs an error if the value differs from the running platform, but stores it anyway.
    static void SetEngineRuntimePlatform(eEnginePlatform value);
    /// Whether the platform is Flash or one of the three WebGL platforms that have no bundles.
    static bool IsFlashOrWebGL();

    static inline eEnginePlatform s_RuntimePlatform = eEnginePlatform::eErrorPlatform;
};

}  // namespace LightQz
