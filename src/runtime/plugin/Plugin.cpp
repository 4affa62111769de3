/*
 * Keeps a table of handlers by class and method name and sends each call to the matching one. The
 * table fills itself with the desktop defaults on first use; Set overwrites single entries, and
 * Reset replaces the whole table with a fresh one.
 */
#include "runtime/plugin/Plugin.h"

#include <map>
#include <string>
#include <utility>

#include "runtime/core/Errors.h"
#include "runtime/plugin/DesktopPlugin.h"

namespace runtime {

namespace {

struct Handlers {
    std::map<std::string, std::map<std::string, Plugin::Handler, std::less<>>, std::less<>> byClass;

    Handlers() {
        // Writes to this object directly. Plugin::Set would enter Get while its static is still
        // being constructed.
        DesktopPlugin::Install(
            [this](auto className, auto method, auto handler) { Set(className, method, std::move(handler)); });
    }
    void Set(std::string_view className, std::string_view method, Plugin::Handler handler) {
        byClass[std::string(className)].insert_or_assign(std::string(method), std::move(handler));
    }
    static Handlers& Get() {
        static Handlers handlers;
        return handlers;
    }
};

}  // namespace

Value Plugin::Call(std::string_view className, std::string_view method, std::span<const Value> arguments) {
    const Handlers& handlers = Handlers::Get();
    const auto found = handlers.byClass.find(className);
    if (found != handlers.byClass.end()) {
        auto handler = found->second.find(method);
        if (handler == found->second.end()) {
            // For an unknown method of a known class, the entry with the empty name answers, if
            // there is one.
            handler = found->second.find("");
        }
        if (handler != found->second.end()) {
            const Handler call = handler->second;  // a copy, because the call may replace the handler
            return call(arguments);
        }
    }
    throw NotSupportedError("Nobody answers the phone's " + std::string(className) + "." + std::string(method));
}

void Plugin::Set(std::string_view className, std::string_view method, Handler handler) {
    Handlers::Get().Set(className, method, std::move(handler));
}

void Plugin::Reset() {
    // Handlers added through Set are dropped too, not only replaced defaults.
    Handlers::Get() = Handlers();
}

}  // namespace runtime
