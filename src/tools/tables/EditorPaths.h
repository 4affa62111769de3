#pragma once

#include <string>
#include <string_view>

// Where the authoring tools keep the sources of the engine's data. Every function returns an empty string for a name
// that it does not know. A relative path starts with the project's part; a full one has the data folder before that.

namespace LightQz {

/// The tools' data folder, "editor" in the writable folder. The tools never write into the installed package.
std::string EditorDataFolder();

/// The binary data files.
struct BytesHelper {
    /// The relative folder.
    static std::string GetEditorBytePathByName(std::string_view name);
    static std::string GetEditorBytesPath(std::string_view name, bool relative);
};

/// The text files of the element editor.
struct TextHelper {
    /// The relative folder.
    static std::string GetEditorTextPathByName(std::string_view name);
    static std::string GetEditorTextPath(std::string_view name, bool relative);
};

/// The two fallback resources.
struct ErrorResHelper {
    /// The relative folder.
    static std::string GetEditorTextPathByName(std::string_view name);
    static std::string GetEditorResPath(std::string_view name, bool relative);
};

}  // namespace LightQz
