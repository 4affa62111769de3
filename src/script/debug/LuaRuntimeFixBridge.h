#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace luaBridge {

/// Finds the Lua sources that changed, so that the scripts can reload them during development. Scripts reach it as the
/// module `luaBridge.LuaRuntimeFixBridge`.
class LuaRuntimeFixBridge {
public:
    /// Changes made before now are not reported.
    static void InitLastCheckTime();
    /// The names, as `require` takes them, of the modules in `LuaConst::luaDir` that changed since the last check.
    static std::vector<std::string> GetModNames();

private:
    static inline int64_t m_LastCheckTime = 0;  // milliseconds since 1970
};

}  // namespace luaBridge
