#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ZUroz {

/// Small text files in the settings folder, the runtime's stored settings and the device's own address, for Lua and the
/// settings store.
class LoginBridge {
public:
    /// The first IPv4 address of the device's host name, or the empty string.
    static std::string GetLocalIp();

    /// The settings folder, with a final "/".
    static std::string GetDirectoryPath();

    // `path` is relative to the settings folder. File errors, and a path that leads out of the folder, throw IoError.
    /// Returns nothing for a missing file.
    static std::optional<std::string> LoadSavedInfo(std::string_view path);
    static void AppendInfo(std::string_view path, std::string_view info);
    /// Replaces the file atomically.
    static void SaveInfo(std::string_view path, std::string_view info);

    /// Takes a full path. A failure is only logged.
    static void DeleteFile(std::string_view filePath);

    static void SetStringSavedSettings(std::string_view key, std::string_view value);
    /// Returns the empty string for an unknown key.
    static std::string GetStringSavedSettings(std::string_view key);
    static void ClearAllPrefs();
};

}  // namespace ZUroz
