#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "sample/servers/GameServer.h"
#include "sample/servers/HttpServer.h"

namespace sample {

/// The sample in one folder, with its two servers running. The sample's program and the tests of the whole client
/// create it, bake it and start a client on it.
class Sample {
public:
    /// `codeKey` is the file with the key that signs code modules. By default, it is in the folder.
    explicit Sample(std::string folder, std::string codeKey = "");

    /// Bakes the package with the addresses of the servers, and the origin's files. `changes` is Lua code in the
    /// vocabulary of content.lua, such as "settings{hotload = true}".
    void Bake(std::string_view changes = "") const;
    /// Makes the next client install the scripts and releases of the last bake, although the versions that it has
    /// installed before have the same numbers. It keeps its settings.
    void ForgetInstalledVersions() const;

    std::string PackageFolder() const { return folder_ + "/package"; }
    /// The client's writable folder. Baking leaves it as it is.
    std::string DataFolder() const { return folder_ + "/data"; }
    /// The command that starts the client on the sample. The client is the program "client" beside the running one.
    std::vector<std::string> ClientCommand(const std::vector<std::string>& options) const;

    HttpServer origin;
    GameServer gameServer;

private:
    const std::string folder_, codeKey_;
};

/// The folder of the running program.
std::string ProgramFolder();

}  // namespace sample
