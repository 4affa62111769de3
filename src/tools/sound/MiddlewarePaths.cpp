/*
 * Derives the folders, files and build arguments of a sound project from the project file's path
 * and the platform, and looks up values in a registry tree held in memory. The paths are put
 * together as text, without a check that they exist.
 */
#include "tools/sound/MiddlewarePaths.h"

#include <filesystem>

#include "runtime/core/Text.h"

namespace LightQz {

RegistryKey& RegistryKey::ClassesRoot() {
    static RegistryKey root;
    return root;
}

// Each member builds on those declared before it, so their order in the struct matters. With
// "D:\snd\a.proj" and "Mobile", `m_projectDir` is "D:/snd/" and `m_bankDir` is
// "D:/snd/Build/Mobile/". A path without a separator gives an empty `m_projectDir`, because `npos`
// + 1 is 0.
MiddlewarePaths::MiddlewarePaths(std::string_view projectFilePath, std::string_view platform)
    : m_projectFile(runtime::text::Replace(projectFilePath, "\\", "/")),
      m_projectDir(m_projectFile.substr(0, m_projectFile.rfind('/') + 1)),
      m_outputDir(m_projectDir + "Build/"),
      m_bankDir(m_outputDir + std::string(platform) + "/"),
      m_eventMetaDir(m_projectDir + "Metadata/Event/"),
      m_guidFile(m_outputDir + "GUIDs.txt"),
      m_studioPath(_GetMiddlewareStudio()),
      m_buildArguments{"-build", "-export-guids", "-platforms", std::string(platform), m_projectFile} {}

std::string MiddlewarePaths::StudioFolder() {
    return std::filesystem::current_path().string() + "/../bin/EnginePackageTool/Sound/Middleware/";
}

std::optional<std::string> MiddlewarePaths::_GetData(const RegistryKey& root, const std::string& name,
                                                     std::span<const std::string> path) {
    const RegistryKey* key = &root;
    for (const std::string& step : path) {
        const auto found = key->keys.find(step);
        if (found == key->keys.end()) {
            return std::nullopt;
        }
        key = &found->second;
    }
    const auto value = key->values.find(name);
    return !path.empty() && value != key->values.end() ? std::optional(value->second) : std::nullopt;
}

}  // namespace LightQz
