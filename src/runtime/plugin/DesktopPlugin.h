#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/plugin/Plugin.h"

namespace runtime {

/// The default handlers of `Plugin`, which simulate the phone's native plugins on a desktop.
class DesktopPlugin {
public:
    /// The login result that the maker SDK reports, as fields joined by "_". The eighth and last field is the service
    /// area, which start-up waits for.
    static std::string loginData;
    /// Set when the client quits in order to be started again. `main` reports it in the exit status.
    static inline bool restartRequested = false;

    /// Simulates the phone's SDK announcing that it has started, after which the client asks it to log in. `main` calls
    /// this once the first scene exists. The message is repeated every frame until it has been received.
    static void StartSdk();

    using Set = std::function<void(std::string_view className, std::string_view method, Plugin::Handler handler)>;
    /// Passes every default handler to `set`. `Plugin` calls this on first use and when it is reset.
    static void Install(const Set& set);
};

}  // namespace runtime
