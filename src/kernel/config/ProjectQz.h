#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

/// The project that the tools work on; their folders lie below it.
class ProjectQz {
public:
    /// "/project/" and the name; empty when no project is set.
    static std::string Project();
    static void SetProject(std::string_view value);
    static bool IsTrunk() { return s_Project.empty(); }

    static inline std::string s_Project;
    static inline std::vector<std::string> s_AllProject;
};

struct VersionConfig {
    static constexpr std::string_view VersionDefine = "LightQzVersion--0156:1906.02.2.0/我也";
};

/// A place for settings of single builds; none are needed so far.
struct CustomSettingsEx {};

}  // namespace LightQz
