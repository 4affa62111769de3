#pragma once

#include <string>
#include <string_view>

namespace runtime {

/// Access to the system clipboard and the web browser.
class Desktop {
public:
    static std::string Clipboard();
    static void SetClipboard(std::string_view text);

    /// Opens the URL in the system's browser. Returns false if it does not start with "http://" or "https://", or if
    /// there is no browser.
    static bool OpenUrl(std::string_view url);
};

}  // namespace runtime
