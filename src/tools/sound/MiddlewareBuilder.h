#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

/// Builds the banks of a sound project with the middleware's command-line studio tool, for the sound editor.
class MiddlewareBuilder {
public:
    /// Replaces the project's folder "Build", and blocks until the tool has ended, for nine minutes at most. Returns
    /// whether it succeeded; if not, the earlier output is restored. Throws IoError, before anything has changed, if
    /// the project file or the tool does not exist.
    static bool BuildMiddlewareProject(std::string_view platform, std::string_view projectPath);
    /// The names of the built banks without the master banks, in descending order.
    static std::vector<std::string> GetResName(std::string_view platform, std::string_view projectPath);
};

}  // namespace LightQz
