/*
 * Stores the project name and builds its "/project/" path, which is empty while no name is set.
 */
#include "kernel/config/ProjectQz.h"

#include "runtime/core/Log.h"

namespace LightQz {

std::string ProjectQz::Project() {
    return s_Project.empty() ? "" : "/project/" + s_Project;
}

void ProjectQz::SetProject(std::string_view value) {
    s_Project = value;
    runtime::Log::Information("project--" + s_Project);
}

}  // namespace LightQz
