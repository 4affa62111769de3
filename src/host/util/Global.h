#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "runtime/math/Vectors.h"

namespace LightQz {
class EngineBridge;
}

namespace ZUroz {

class SystemTimerBridge;

/// Application state that the shell, the start-up steps and the Lua bridges share. Main thread only.
class Global {
public:
    /// Creates and registers the application's services. The Lua start step calls it once. It is defined in
    /// app/startup, where those services are known.
    static void Init();
    static void Exit() { stopWatch.reset(); }

    /// The milliseconds since Init. Throws NullReferenceError before Init and after Exit.
    static int64_t ElapsedMilliseconds();

    /// True once the loading screen is gone. Until then the client log also collects its entries in ClientLog.
    static bool HasEnterSelectServer() { return _HasEnterSelectServer; }
    static void SetHasEnterSelectServer(bool value) { _HasEnterSelectServer = value; }

    /// Restores the initial values. For tests.
    static void Reset();

    /// The engine facade, or null before the engine start step has created it. Not owned.
    static inline LightQz::EngineBridge* m_Engine = nullptr;
    static inline SystemTimerBridge* timerBridge = nullptr;
    /// The real time in seconds at which Init ran; empty before Init and after Exit.
    static inline std::optional<double> stopWatch;
    static inline runtime::Vec3 lastClickPosition;
    /// Whether Lua scripts are separate files. By default they are a package that is held in memory.
    static inline bool isLoadLuaByDiscreteFile = false;
    static inline std::string ClientLog;
    static inline int savedBrightness = -3;
    static inline bool isEnterGame = false;
    /// Whether the screen is dimmed while the player is idle.
    static inline bool isLowBrightness = false;
    static inline runtime::Vec2 originalScreenSize;
    /// False while the reload steps replace the Lua state.
    static inline bool isReStartLuaSingleton = true;
    /// The frame driver's own flag, so that the two cannot differ.
    static bool& isQuitGame;

private:
    static inline bool _HasEnterSelectServer = false;
};

}  // namespace ZUroz
