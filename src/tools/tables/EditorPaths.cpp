/*
 * Builds the tools' file paths from fixed tables that map a short name to a folder and a file. The
 * public methods each pass their own table to one of two shared builders, which look the name up
 * and join the parts. The disk is not consulted: a non-empty result means only that the name is
 * listed, and the file may still be missing.
 */
#include "tools/tables/EditorPaths.h"

#include <span>

#include "kernel/config/ProjectQz.h"
#include "runtime/platform/Files.h"

namespace LightQz {

namespace {

// The folder has a slash at both ends, because the builders join the parts without adding one.
struct EditorFile {
    std::string_view name;
    const char *folder, *file;
};

constexpr const char *kBytesFolder = "/Editordata/bytes/", *kElementFolder = "/EditorData/Element/";
constexpr EditorFile kBytesFiles[] = {
    {"resinfo", kBytesFolder, "resinfo.bytes"},
    {"animevent", kBytesFolder, "animevent.bytes"},
    {"csv", kBytesFolder, "csv.bytes"},
    {"element", kBytesFolder, "element.bytes"},
    {"floatstring", kBytesFolder, "floatstring.bytes"},
    {"concomitantevent", kBytesFolder, "concomitantevent.bytes"},
};
// A key need not match its file: "ElementSceneConfig" stands for SceneConfig.txt. The key
// "element" is also in the bytes table, with another file, so the tables cannot simply be merged.
constexpr EditorFile kTextFiles[] = {
    {"ElementSceneConfig", kElementFolder, "SceneConfig.txt"},
    {"ElementSceneConfig2D", kElementFolder, "SceneConfig2D.txt"},
    {"element", kElementFolder, "element.ini"},
};
constexpr EditorFile kFallbackFiles[] = {
    {"defaulttex", "/lightqzdata/errorres/", "defaulttex.png"},
    {"mat_default_sprite", "/lightqzdata/default/", "mat_default_sprite.mat"},
};

const EditorFile* FindEditorFile(std::span<const EditorFile> files, std::string_view name) {
    for (const EditorFile& file : files) {
        if (file.name == name) {
            return &file;
        }
    }
    return nullptr;
}

std::string EditorFolderOf(std::span<const EditorFile> files, std::string_view name) {
    const EditorFile* found = FindEditorFile(files, name);
    return found != nullptr ? ProjectQz::Project() + found->folder : "";
}

// In the bytes table, "csv" gives the project's part plus "/Editordata/bytes/csv.bytes", and the
// full form puts the data folder before that. The lookup is tested before joining, so that an
// unknown name does not yield the bare data folder.
std::string EditorPathOf(std::span<const EditorFile> files, std::string_view name, bool relative) {
    const EditorFile* found = FindEditorFile(files, name);
    return found != nullptr ? (relative ? "" : EditorDataFolder()) + EditorFolderOf(files, name) + found->file : "";
}

}  // namespace

std::string EditorDataFolder() {
    return runtime::Files::PersistentFolder() + "/editor";
}

std::string BytesHelper::GetEditorBytePathByName(std::string_view name) {
    return EditorFolderOf(kBytesFiles, name);
}

std::string BytesHelper::GetEditorBytesPath(std::string_view name, bool relative) {
    return EditorPathOf(kBytesFiles, name, relative);
}

std::string TextHelper::GetEditorTextPathByName(std::string_view name) {
    return EditorFolderOf(kTextFiles, name);
}

std::string TextHelper::GetEditorTextPath(std::string_view name, bool relative) {
    return EditorPathOf(kTextFiles, name, relative);
}

std::string ErrorResHelper::GetEditorTextPathByName(std::string_view name) {
    return EditorFolderOf(kFallbackFiles, name);
}

std::string ErrorResHelper::GetEditorResPath(std::string_view name, bool relative) {
    return EditorPathOf(kFallbackFiles, name, relative);
}

}  // namespace LightQz
