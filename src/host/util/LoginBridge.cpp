/*
 * Stores small texts in files below one folder, passes key and value pairs on to the runtime's
 * stored settings, and looks up an IPv4 address of the device. The calls that take a relative path
 * turn it into a full one through a shared helper, which anchors it in a folder that depends on
 * the platform. No state is kept here, so the folder is worked out again for each call.
 */
#include "host/util/LoginBridge.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <unistd.h>

#include <algorithm>

#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/Settings.h"

namespace ZUroz {
namespace {

using runtime::Files;

// "/a/b.txt" becomes "a/b.txt". For separators alone the search returns npos, and the minimum then
// removes exactly the whole path.
std::string SavedInfoPath(std::string_view path) {
    // The path is appended to the folder, so a leading separator does not make it absolute.
    path.remove_prefix(std::min(path.find_first_not_of("/\\"), path.size()));
    return Files::Inside(LoginBridge::GetDirectoryPath(), path);
}

}  // namespace

std::string LoginBridge::GetLocalIp() {
    char hostName[256] = {};
    addrinfo wanted{};
    // The cast to `sockaddr_in` below relies on this restriction to IPv4.
    wanted.ai_family = AF_INET;
    addrinfo* found = nullptr;
    // The zeroed last byte terminates even a truncated host name. A failed lookup leaves nothing
    // to free.
    if (gethostname(hostName, sizeof hostName - 1) != 0 || getaddrinfo(hostName, nullptr, &wanted, &found) != 0) {
        return "";
    }
    char address[INET_ADDRSTRLEN] = {};
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr, address, sizeof address);
    freeaddrinfo(found);
    return address;
}

std::string LoginBridge::GetDirectoryPath() {
    if (runtime::Device::Current().platform != runtime::RunningPlatform::Editor) {
        return Files::PersistentFolder() + "/";
    }
    const std::string folder = Files::StreamingFolder() + "/../pack/setting/";
    Files::MakeFolder(folder);
    return folder;
}

std::optional<std::string> LoginBridge::LoadSavedInfo(std::string_view path) {
    const std::string file = SavedInfoPath(path);
    return Files::IsMissing(file) ? std::nullopt : std::optional(Files::ReadText(file));
}

void LoginBridge::AppendInfo(std::string_view path, std::string_view info) {
    Files::Append(SavedInfoPath(path), info);
}

void LoginBridge::SaveInfo(std::string_view path, std::string_view info) {
    Files::WriteText(SavedInfoPath(path), info);
}

void LoginBridge::DeleteFile(std::string_view filePath) {
    try {
        // A missing file is passed over without a log line.
        if (Files::Exists(filePath)) {
            Files::Delete(filePath);
        }
    } catch (const runtime::IoError& error) {
        runtime::Log::Information(std::string("删除文件失败:") + error.what());
    }
}

void LoginBridge::SetStringSavedSettings(std::string_view key, std::string_view value) {
    runtime::Settings::SetText(key, value);
}

std::string LoginBridge::GetStringSavedSettings(std::string_view key) {
    return runtime::Settings::Text(key);
}

void LoginBridge::ClearAllPrefs() {
    runtime::Settings::Clear();
}

}  // namespace ZUroz
