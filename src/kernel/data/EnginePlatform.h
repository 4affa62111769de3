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

struct EnginePlatform {
    /// The platform's name in paths and logs; "Error" for Windows, too.
    static std::string_view GetPlatformName(eEnginePlatform platform);
    /// `eErrorPlatform` for the editor.
    static eEnginePlatform GetEnginePlatformFromNative(runtime::RunningPlatform platform);
};

/// The platform that the engine takes itself to run on. The application may set it at its start.
struct PlatformDefine {
    /// When nobody has set it, it is taken from the running platform, with a warning.
    static eEnginePlatform EngineRuntimePlatform();
    /// Logs an error when the running platform is another one, and keeps the value.
    static void SetEngineRuntimePlatform(eEnginePlatform value);

    static inline eEnginePlatform s_RuntimePlatform = eEnginePlatform::eErrorPlatform;
};

}  // namespace LightQz
