#pragma once

#include <string>
#include <string_view>

namespace runtime {

/// What the client shares with the other programs of the device.
class Desktop {
public:
    static std::string Clipboard();
    static void SetClipboard(std::string_view text);

    /// Shows the page in the system's browser. Only addresses of the web ("http://", "https://") are opened; false when
    /// this is none or there is no browser.
    static bool OpenUrl(std::string_view url);
};

}  // namespace runtime
