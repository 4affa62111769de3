#include "tools/sound/MiddlewareBuilder.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "kernel/core/LDebug.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/Process.h"
#include "tools/sound/MiddlewarePaths.h"

namespace LightQz {

using runtime::Files;

namespace {

constexpr int32_t kBuildLimitMinutes = 9;

/// Returns whether the tool ended in time and with the status 0. A tool that hangs is killed, so that it cannot write
/// into the restored output.
bool RunBuildTool(const MiddlewarePaths& paths) {
    std::vector<std::string> command = paths.m_buildArguments;
    command.insert(command.begin(), paths.m_studioPath);
    const double start = runtime::Time::Real();
    runtime::Process tool(command);
    int32_t reported = 0;
    while (!tool.HasEnded()) {
        const int32_t minutes = runtime::ToInt((runtime::Time::Real() - start) / 60);
        if (minutes > reported) {
            LDebug::Log("Middleware导出已经等待" + std::to_string(minutes) + "分钟，Middleware导出结束:False");
            reported = minutes;
        }
        if (minutes >= kBuildLimitMinutes) {
            LDebug::Warning("已经等待8分钟，Middleware导出结束False，请立刻查看Build目录是否有文件，以确认是否正常导出",
                            {}, {}, 2);
            return false;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    const int status = tool.Wait();
    if (status != 0) {
        LDebug::Error("The sound build ended with the status " + std::to_string(status) + ".");
        return false;
    }
    if (Files::List(paths.m_bankDir, true).empty()) {
        LDebug::Error("The sound build has written no banks to " + paths.m_bankDir);
        return false;
    }
    return true;
}

}  // namespace

bool MiddlewareBuilder::BuildMiddlewareProject(std::string_view platform, std::string_view projectPath) {
    const MiddlewarePaths paths(projectPath, platform);
    for (const std::string& file : {paths.m_projectFile, paths.m_studioPath}) {
        if (!Files::Exists(file)) {
            throw runtime::IoError("Cannot build the sound banks: " + file + " does not exist.");
        }
    }
    // The earlier output waits beside the new one. If it is there already, the last build was interrupted, and what
    // that has written is incomplete.
    const std::string output = paths.m_projectDir + "Build", earlier = output + ".earlier", old = output + ".old";
    if (Files::FolderExists(output) && !Files::FolderExists(earlier)) {
        Files::Move(output, earlier);
    }
    Files::DeleteFolder(output);

    const bool succeeded = RunBuildTool(paths);
    // Neither folder is whole while it is deleted, so it first gives up its name.
    Files::DeleteFolder(old);
    if (const std::string& obsolete = succeeded ? earlier : output; Files::FolderExists(obsolete)) {
        Files::Move(obsolete, old);
    }
    if (Files::FolderExists(earlier)) {
        Files::Move(earlier, output);
    }
    Files::DeleteFolder(old);
    return succeeded;
}

std::vector<std::string> MiddlewareBuilder::GetResName(std::string_view platform, std::string_view projectPath) {
    std::vector<std::string> names;
    for (const std::string& file : Files::List(MiddlewarePaths(projectPath, platform).m_bankDir)) {
        const std::string name = Files::Path(file).filename().string();
        if (name.find("Master") == std::string::npos && !name.ends_with(".meta")) {
            names.push_back(name.substr(0, name.find('.')));
        }
    }
    std::reverse(names.begin(), names.end());
    return names;
}

}  // namespace LightQz
