/*
 * Ties a sample's folder, its signing key and its two servers together. Bake passes the servers'
 * ports to the baker, and ClientCommand points the client at the resulting package and the data
 * folder.
 */
#include "sample/program/Sample.h"

#include <filesystem>

#include "runtime/platform/Files.h"
#include "sample/program/Baker.h"

namespace sample {

// `origin` is declared before `folder_`, so it reads the parameter before that is moved away. The
// default key path uses `folder_`, which is ready by then.
Sample::Sample(std::string folder, std::string codeKey)
    : origin(folder + "/origin"),
      folder_(std::move(folder)),
      codeKey_(codeKey.empty() ? folder_ + "/code_key.pem" : std::move(codeKey)) {}

void Sample::Bake(std::string_view changes) const {
    const std::string addresses = "settings{NACdnIpAddress = '127.0.0.1', NAResZLUrl = '127.0.0.1', cdnIpPort = " +
                                  std::to_string(origin.Port()) +
                                  ", NAserversUrl = '127.0.0.1:" + std::to_string(gameServer.Port()) + "'} ";
    // The addresses come first, so the caller's changes run after them.
    sample::Bake(folder_, codeKey_, addresses + std::string(changes));
}

void Sample::ForgetInstalledVersions() const {
    for (const char* file : {"/version_list_lua.txt", "/res_version.Qz"}) {
        runtime::Files::Delete(DataFolder() + file);
    }
}

std::vector<std::string> Sample::ClientCommand(const std::vector<std::string>& options) const {
    std::vector<std::string> command{ProgramFolder() + "/client", "--content", PackageFolder(), "--data", DataFolder()};
    command.insert(command.end(), options.begin(), options.end());
    return command;
}

std::string ProgramFolder() {
    // Linux links this path to the running executable, whatever the working directory is.
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().string();
}

}  // namespace sample
