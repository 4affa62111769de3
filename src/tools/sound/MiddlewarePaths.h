#pragma once

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

/// The middleware's build platforms, which are also the names of their bank folders.
struct MiddlewarePlatforms {
    static constexpr std::string_view s_Desktop = "Desktop", s_Mobile = "Mobile";
};

/// A key of the registry in which the studio's installer records its location. This platform has no registry, so
/// `ClassesRoot` is empty unless the authoring host fills it.
struct RegistryKey {
    static RegistryKey& ClassesRoot();

    std::map<std::string, std::string> values;  // The default value has the empty name.
    std::map<std::string, RegistryKey> keys;
};

/// The folders and files of a sound project, with "/" as the separator.
struct MiddlewarePaths {
    MiddlewarePaths(std::string_view projectFilePath, std::string_view platform);

    /// The command-line studio tool.
    static std::string _GetMiddlewareStudio() { return StudioFolder() + "middlewarestudio.exe"; }
    /// The folder of the studio's programs, with a final "/". It is relative to the working directory.
    static std::string StudioFolder();
    /// The value of the key that `path` leads to. None for an empty path, a missing key and a missing value.
    static std::optional<std::string> _GetData(const RegistryKey& root, const std::string& name,
                                               std::span<const std::string> path);

    std::string m_projectFile;
    std::string m_projectDir, m_outputDir, m_bankDir, m_eventMetaDir;  // each with a final "/"
    std::string m_guidFile;
    std::string m_studioPath;
    std::vector<std::string> m_buildArguments;
};

}  // namespace LightQz
