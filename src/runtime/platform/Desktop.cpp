#include "runtime/platform/Desktop.h"

#include <SDL.h>

#include "runtime/core/Text.h"

namespace runtime {

namespace {

std::string& OwnClipboard() {
    static std::string text;
    return text;
}

}  // namespace

// Without a window the client keeps the text to itself.

std::string Desktop::Clipboard() {
    if (SDL_WasInit(SDL_INIT_VIDEO) == 0) {
        return OwnClipboard();
    }
    char* text = SDL_GetClipboardText();
    std::string copy = text != nullptr ? text : "";
    SDL_free(text);
    return copy;
}

void Desktop::SetClipboard(std::string_view text) {
    if (SDL_WasInit(SDL_INIT_VIDEO) == 0) {
        OwnClipboard() = text;
    } else {
        SDL_SetClipboardText(std::string(text).c_str());
    }
}

bool Desktop::OpenUrl(std::string_view url) {
    const bool isWeb =
        text::EqualNoCase(url.substr(0, 7), "http://") || text::EqualNoCase(url.substr(0, 8), "https://");
    return isWeb && SDL_OpenURL(std::string(url).c_str()) == 0;
}

}  // namespace runtime
