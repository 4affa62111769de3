/*
 * Keeps one process-wide platform value and answers questions about it. The value is either set
 * explicitly or worked out on the first query from the running device and the global configuration
 * flags. Setting it also raises the matching configuration flag, which other code can read without
 * asking for the platform.
 */
#include "kernel/data/EnginePlatform.h"

#include <string>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

using runtime::RunningPlatform;

// The three bundle-less WebGL platforms share one name, so a name cannot be turned back into a
// single platform.
std::string_view EnginePlatform::GetPlatformName(eEnginePlatform platform) {
    switch (platform) {
        case eEnginePlatform::eFlash: return "Flash";
        case eEnginePlatform::eAndroid: return "Android";
        case eEnginePlatform::eIOS: return "IOS";
        case eEnginePlatform::eWebGLWindows:
        case eEnginePlatform::eWebGLAndroid:
        case eEnginePlatform::eWebGLIOS: return "TS";
        case eEnginePlatform::eWebGLNative: return "WebGL";
        default: return "Error";
    }
}

eEnginePlatform EnginePlatform::GetEnginePlatformFromNative(RunningPlatform platform) {
    switch (platform) {
        case RunningPlatform::Android: return eEnginePlatform::eAndroid;
        case RunningPlatform::IPhone: return eEnginePlatform::eIOS;
        default: return eEnginePlatform::eErrorPlatform;
    }
}

// The derived value is stored, so later calls return it directly. If the device maps to
// eErrorPlatform, nothing is settled and the next call warns and tries again.
eEnginePlatform PlatformDefine::EngineRuntimePlatform() {
    if (s_RuntimePlatform == eEnginePlatform::eErrorPlatform) {
        LDebug::Warning("没有初始化当前平台，尝试从现有信息恢复", {}, {}, 2);
        const RunningPlatform running = runtime::Device::Current().platform;
        // The editor has no native counterpart, so the configuration flags decide there. Flash is
        // tested first and wins if both flags are set.
        if (running != RunningPlatform::Editor) {
            s_RuntimePlatform = EnginePlatform::GetEnginePlatformFromNative(running);
        } else if (GlobalConfig::s_PlatformFlash) {
            s_RuntimePlatform = eEnginePlatform::eFlash;
        } else if (GlobalConfig::s_PlatformWebGL) {
            s_RuntimePlatform = eEnginePlatform::eWebGLWindows;
        } else {
            s_RuntimePlatform = eEnginePlatform::eWindows;
        }
    }
    return s_RuntimePlatform;
}

bool PlatformDefine::IsFlashOrWebGL() {
    const eEnginePlatform platform = EngineRuntimePlatform();
    // The range test relies on the three WebGL members being adjacent in the enumeration;
    // eWebGLNative lies just outside it.
    return platform == eEnginePlatform::eFlash ||
           (platform >= eEnginePlatform::eWebGLWindows && platform <= eEnginePlatform::eWebGLIOS);
}

void PlatformDefine::SetEngineRuntimePlatform(eEnginePlatform value) {
    s_RuntimePlatform = value;
    const RunningPlatform running = runtime::Device::Current().platform;
    const eEnginePlatform native = EnginePlatform::GetEnginePlatformFromNative(running);
    // The editor is exempt because it maps to eErrorPlatform, which would differ from any real
    // platform chosen for testing.
    if (running != RunningPlatform::Editor && native != value) {
        LDebug::Error("当前设置的平台与Native运行时平台不一致，有可能导致不可预知的错误\n设置的平台是" +
                      std::string(EnginePlatform::GetPlatformName(value)) + "Native当前运行平台是" +
                      std::string(EnginePlatform::GetPlatformName(native)));
    }
    // Flags are only raised here; choosing another platform later does not lower one that is
    // already set.
    if (value == eEnginePlatform::eFlash) {
        GlobalConfig::s_PlatformFlash = true;
    } else if (value >= eEnginePlatform::eWebGLWindows && value <= eEnginePlatform::eWebGLIOS) {
        GlobalConfig::s_PlatformWebGL = true;
    }
}

}  // namespace LightQz
