#include "script/loader/LuaFileUtils.h"

#include <algorithm>
#include <fstream>

#include "host/util/CLog.h"
#include "host/util/FileUtils.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

constexpr std::string_view kLuaEnding = ".lua";
constexpr std::size_t kExpectedModules = 6000;

std::unique_ptr<LuaFileUtils>& CurrentLoader() {
    static std::unique_ptr<LuaFileUtils> loader;
    return loader;
}

}  // namespace

LuaFileUtils::Package::Package()
    : allLuaFile(kExpectedModules), decryptDict(kExpectedModules), luaLocationDict(kExpectedModules) {}

LuaFileUtils::Package::~Package() = default;

LuaFileUtils::Package& LuaFileUtils::SharedPackage() {
    static Package package;
    return package;
}

LuaFileUtils& LuaFileUtils::Instance() {
    if (CurrentLoader() == nullptr) {
        CurrentLoader() = std::make_unique<LuaFileUtils>();
    }
    return *CurrentLoader();
}

void LuaFileUtils::SetInstance(std::unique_ptr<LuaFileUtils> loader) {
    CurrentLoader() = std::move(loader);
}

void LuaFileUtils::AddLuaLocation(std::string path, std::string location) {
    SharedPackage().luaLocationDict.try_emplace(std::move(path), std::move(location));
}

std::optional<std::string> LuaFileUtils::GetLuaLocation(std::string_view path) {
    const auto& locations = SharedPackage().luaLocationDict;
    const auto found = locations.find(std::string(path));
    return found != locations.end() ? std::optional(found->second) : std::nullopt;
}

void LuaFileUtils::ClearLuaLocation(std::string_view filePath) {
    SharedPackage().fs.reset();
    SharedPackage().luaLocationDict.clear();
    ZUroz::FileUtils::DeleteFile(filePath);
}

void LuaFileUtils::AddLuaFile(std::string path, Bytes bytes) {
    SharedPackage().allLuaFile.try_emplace(std::move(path), std::move(bytes));
}

std::optional<LuaFileUtils::Bytes> LuaFileUtils::GetLuaFile(std::string_view name) {
    const auto& files = SharedPackage().allLuaFile;
    auto found = files.find(std::string(name));
    if (found == files.end()) {
        found = files.find(WithoutEnding(name));
    }
    return found != files.end() ? std::optional(found->second) : std::nullopt;
}

void LuaFileUtils::ClearCacheData() {
    SharedPackage().allLuaFile.clear();
    SharedPackage().decryptDict.clear();
}

bool LuaFileUtils::AddSearchPath(std::string_view pathTemplate, bool front) {
    if (std::ranges::find(searchPaths, pathTemplate) != searchPaths.end()) {
        return false;
    }
    searchPaths.emplace(front ? searchPaths.begin() : searchPaths.end(), pathTemplate);
    return true;
}

bool LuaFileUtils::RemoveSearchPath(std::string_view pathTemplate) {
    return std::erase(searchPaths, pathTemplate) != 0;
}

std::optional<std::string> LuaFileUtils::FindFile(std::string_view name) const {
    if (name.empty()) {
        return "";
    }
    if (IsRooted(name)) {
        return WithEnding(name);
    }
    for (const std::string& pathTemplate : searchPaths) {
        std::string path = runtime::text::Replace(pathTemplate, "?", WithoutEnding(name));
        if (runtime::Files::Exists(path)) {
            return path;
        }
    }
    return std::nullopt;
}

std::optional<LuaFileUtils::Bytes> LuaFileUtils::ReadFile(std::string_view name) {
    if (auto cached = GetLuaFile(name)) {
        return cached;
    }
    const std::optional<std::string> path = FindFile(name);
    return path ? ReadIfExists(*path) : std::nullopt;
}

std::string LuaFileUtils::FindFileError(std::string_view name) const {
    if (IsRooted(name)) {
        return std::string(name);
    }
    std::string text;
    for (const std::string& pathTemplate : searchPaths) {
        text += "\n\tno file '" + pathTemplate + "'";
    }
    return runtime::text::Replace(text, "?", WithoutEnding(name));
}

std::string LuaFileUtils::WithEnding(std::string_view name) {
    return WithoutEnding(name).append(kLuaEnding);
}

std::string LuaFileUtils::WithoutEnding(std::string_view name) {
    return std::string(name.ends_with(kLuaEnding) ? name.substr(0, name.size() - kLuaEnding.size()) : name);
}

std::optional<LuaFileUtils::Bytes> LuaFileUtils::ReadIfExists(std::string_view path) {
    try {
        return runtime::Files::Exists(path) ? std::optional(runtime::Files::Read(path)) : std::nullopt;
    } catch (const runtime::IoError& error) {
        ZUroz::CLog::Info(error.what());
        return std::nullopt;
    }
}

}  // namespace LightQz
