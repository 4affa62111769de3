#include "tools/sound/MiddlewareStudioStart.h"

#include "kernel/core/LDebug.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/Process.h"
#include "tools/sound/MiddlewarePaths.h"

namespace LightQz {

using runtime::Files;

MiddlewareStudioStart& MiddlewareStudioStart::_MiddlewareStudioMono() {
    static MiddlewareStudioStart instance;
    return instance;
}

bool MiddlewareStudioStart::_OpenMiddlewareStudio(const std::string& projectFile) {
    // The project is always the studio's argument, because this platform has no file association for it.
    return Run({FindStudio(), std::filesystem::absolute(Files::Path(projectFile)).string()});
}

std::string MiddlewareStudioStart::FindStudio() {
    using runtime::text::Replace;
    const std::string application = "Middleware Studio.exe", keys[] = {"Middleware.Project", "DefaultIcon"};
    // The icon of the project's file type names the application, followed by the index of the icon.
    const std::optional<std::string> icon = MiddlewarePaths::_GetData(RegistryKey::ClassesRoot(), "", keys);
    isReg = icon.has_value();
    if (isReg) {
        return Replace(Replace(*icon, application, "middlewarestudio.exe"), ",0", "");
    }
    const std::string path = MiddlewarePaths::StudioFolder() + application;
    if (!Files::Exists(path)) {
        LDebug::Log("路径不存在", path);
    }
    return path;
}

bool MiddlewareStudioStart::Run(const std::vector<std::string>& command) {
    if (!Files::Exists(command.front())) {
        throw runtime::IoError("Cannot start " + command.front() + ": it does not exist.");
    }
    if (runtime::Process(command).Wait() != 0) {
        runtime::Log::Error("打开声音编辑器失败");
        return false;
    }
    runtime::Log::Information("打开声音编辑器");
    return true;
}

}  // namespace LightQz
