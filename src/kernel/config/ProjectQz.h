#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

/// The project that the tools work on. Their folders are located under the project's path.
class ProjectQz {
public:
    /// Returns "/project/" followed by the name, or an empty string if no project is set.
    static std::string Project();
    static void SetProject(std::string_view value);
    static bool IsTrunk() { return s_Project.empty(); }

    static inline std::string s_Project;
    static inline std::vector<std::string> s_AllProject;
};

struct VersionConfig {
    static constexpr std::string_view VersionDefine = "LightQzVersion--0156:1906.02.2.0/我也";
};

/// Holds build-specific settings. It is empty because no build defines any.
struct CustomSettingsEx {};

}  // namespace LightQz
