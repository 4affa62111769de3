/*
 * Compares version texts without regard to certain blanks and restores the shared fields to their
 * initial values.
 */
#include "host/util/StartConfig.h"

namespace ZUroz {

bool StartConfig::CompareServerVersion(std::string_view first, std::string_view second) {
    const auto withoutBlanks = [](std::string_view version) {
        std::string text(version);
        // Blanks inside the text go too, so "1. 2" equals "1.2"; a carriage return stays.
        std::erase_if(text, [](char c) { return c == ' ' || c == '\n' || c == '\t'; });
        return text;
    };
    return withoutBlanks(first) == withoutBlanks(second);
}

void StartConfig::Reset() {
    codeVersion = nlibVersion = csvVersion = resVersion = luaVersion = tag = 0;
    appVersionStr = "0";
    minAppVersion = serverVersion = content = language = "";
}

}  // namespace ZUroz
