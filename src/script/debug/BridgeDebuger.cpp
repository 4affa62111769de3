/*
 * Filters and writes the log lines of the script bridges. `Log` needs both the caller's `needLog`
 * and the shared `EnableLog`, which starts as false; `LogWarning` goes through it and so depends
 * on `EnableLog` alone. The other two ignore that flag.
 */
#include "script/debug/BridgeDebuger.h"

#include "host/config/BuildConfig.h"
#include "runtime/core/Log.h"
#include "runtime/lua/Module.h"

namespace luaBridge {

void BridgeDebuger::Log(std::string_view text, bool needLog) {
    if (needLog && EnableLog) {
        runtime::Log::Information(text);
    }
}

void BridgeDebuger::LogWarning(std::string_view text) {
    // Comes out at information level inside a red colour tag, unlike `LogEditWarning`, which uses
    // the warning level. The text is put together even while `EnableLog` is false.
    Log("<color=red>WARNING:" + std::string(text) + "</color>", true);
}

void BridgeDebuger::LogEditWarning(std::string_view text) {
    if (ZUroz::BuildConfig::IsEditor()) {
        runtime::Log::Warning(text);
    }
}

void BridgeDebuger::LogError(std::string_view text) {
    runtime::Log::Error(text);
}

namespace {

/// What the module's constructor returns. All operations are static, so the object has no state.
struct BridgeDebugerObject : runtime::lua::Shared {
    static void Describe(runtime::TypeInfo<BridgeDebugerObject>& type) { type.Name("luaBridge.log.BridgeDebuger"); }
    const runtime::Type& ExactType() const override { return runtime::TypeOf<BridgeDebugerObject>(); }
};

// The flags are bound by address, so scripts and C++ share the same values.
const runtime::lua::Module kBridgeDebugerModule =
    runtime::lua::Module("luaBridge.log.BridgeDebuger")
        .Class<BridgeDebugerObject>()
        .Function("New", [] { return std::make_shared<BridgeDebugerObject>(); })
        .Function("Log", &BridgeDebuger::Log)
        .Function("LogWarning", &BridgeDebuger::LogWarning)
        .Function("LogEditWarning", &BridgeDebuger::LogEditWarning)
        .Function("LogError", &BridgeDebuger::LogError)
        .Property("EnableLog", &BridgeDebuger::EnableLog)
        .Property("LOG_MESSAGE", &BridgeDebuger::LOG_MESSAGE);

}  // namespace
}  // namespace luaBridge
