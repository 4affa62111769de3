#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/platform/Plugin.h"

namespace runtime {

/// Stands in for the phone on a desktop: the answers that `Plugin` gives until somebody sets others.
class DesktopPlugin {
public:
    /// What the login of the maker SDK reports, fields joined by "_". The last one, the eighth, is the service area;
    /// start-up waits until it is known. Set from the options of the client.
    static std::string loginData;

    /// A phone's SDK starts by itself, says so, and the client then asks it to log in. `main` calls this once the first
    /// scene stands; the word is repeated each frame until somebody has heard it.
    static void StartSdk();

    using Set = std::function<void(std::string_view className, std::string_view method, Plugin::Answer answer)>;
    /// Hands every answer to `set`. `Plugin` calls it at its first use and when it is reset.
    static void Install(const Set& set);
};

}  // namespace runtime
