#include "data/files/FileHelper.h"

#include <algorithm>
#include <exception>

#include "data/stream/RuvoStream.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

using runtime::Files;
using runtime::ToText;

std::string DefaultVersionPath() {
    return Files::PersistentFolder() + "/res_version.Qz";
}

enum class VersionParts { HeaderOnly, All };

/// Returns none if the file is too short.
std::optional<InstalledVersions> ReadVersions(std::string_view path, VersionParts parts) {
    constexpr uint32_t kMinSize = 9;
    RuvoStream stream(Files::Read(path), true);
    if (stream.Length() < kMinSize) {
        return std::nullopt;
    }
    InstalledVersions versions;
    versions.base = stream.ReadInt();
    versions.extraPack = stream.ReadInt();
    versions.isExtraPackDownloaded = stream.ReadBool();
    if (parts == VersionParts::All && stream.GetRest() > 0) {
        const int32_t count = stream.ReadInt();
        if (count < 0) {
            throw OutOfRanceError("版本数量 " + ToText(count));
        }
        versions.single.emplace();
        for (uint32_t left = std::min(static_cast<uint32_t>(count), stream.GetRest() / 8); left > 0; --left) {
            const int32_t id = stream.ReadInt();
            const int32_t version = stream.ReadInt();
            if (!versions.single->Contains(id)) {
                versions.single->Set(id, version);
            }
        }
    }
    return versions;
}

InstalledVersions ReadVersionsOrThrow(std::string_view path, VersionParts parts) {
    std::optional<InstalledVersions> versions = ReadVersions(path, parts);
    if (!versions) {
        throw runtime::ParseError("The file is too short: " + std::string(path));
    }
    return std::move(*versions);
}

bool WriteVersions(std::string_view path, const InstalledVersions& versions) {
    RuvoStream stream({}, false);
    stream.WriteInt(versions.base);
    stream.WriteInt(versions.extraPack);
    stream.WriteBool(versions.isExtraPackDownloaded);
    if (versions.single) {
        stream.WriteInt(static_cast<int32_t>(versions.single->Size()));
        for (const auto& [id, version] : *versions.single) {
            stream.WriteInt(id);
            stream.WriteInt(version);
        }
    }
    return stream.SaveTo(path);
}

void LogSingle(std::string_view what, const InstalledVersions& versions) {
    if (versions.single) {
        for (const auto& [id, version] : *versions.single) {
            LDebug::Log(what, id, "," + ToText(version), 2);
        }
    }
}

}  // namespace

InstalledVersions InstalledVersions::InUse() {
    return {GlobalConfig::s_nResVersion, GlobalConfig::s_nResVersionB, GlobalConfig::s_bExtraPackDownloaded,
            GlobalConfig::s_mapResID2Version};
}

void InstalledVersions::Use() const {
    GlobalConfig::s_nResVersion = base;
    GlobalConfig::s_nResVersionB = extraPack;
    GlobalConfig::s_bExtraPackDownloaded = isExtraPackDownloaded;
    GlobalConfig::s_mapResID2Version = single;
}

bool FileHelper::UnpackLuaFile(std::string_view luaZipPath, std::string_view outputDir) {
    try {
        if (!Files::Exists(luaZipPath)) {
            LDebug::Warning(" UnpackLuaFile file not exist : ", luaZipPath, {}, 2);
            return false;
        }
        Files::MakeFolder(outputDir);
        return UnpackLuaStream(Files::Read(luaZipPath), outputDir);
    } catch (const std::exception& error) {
        LDebug::Error("UnpackLuaFile : ", error.what());
        return false;
    }
}

bool FileHelper::UnpackLuaStream(std::vector<uint8_t> bytes, std::string_view outputDir) {
    try {
        RuvoStream stream(std::move(bytes), true);
        stream.UncompressFromFunctionNameNew({});
        const std::string magic = stream.ReadString();
        if (magic != DataConfig::s_magicHeader) {
            runtime::Log::Error("magic header " + magic);
            return false;
        }
        for (int32_t left = stream.ReadInt(); left > 0; --left) {
            const std::string name = stream.ReadString();
            const int32_t length = stream.ReadInt();
            if (length < 0 || static_cast<uint32_t>(length) > stream.GetRest()) {
                throw OutOfRanceError(name + " 长度 " + ToText(length) + " ");
            }
            // Names may start with a separator. They are relative to the folder as well.
            const std::string_view below =
                std::string_view(name).substr(std::min(name.find_first_not_of("/\\"), name.size()));
            Files::WriteWithoutSync(Files::Inside(outputDir, below),
                                    stream.GetBuffer()->Next(static_cast<uint32_t>(length)));
        }
        return true;
    } catch (const std::exception& error) {
        LDebug::Error("UnpackLuaStream : ", error.what());
        return false;
    }
}

void FileHelper::CheckCreateDir(std::string_view filePath) {
    std::size_t end = filePath.rfind('/');
    if (end == std::string_view::npos) {
        end = filePath.rfind('\\');
    }
    if (end == std::string_view::npos) {
        return;
    }
    try {
        Files::MakeFolder(filePath.substr(0, end));
    } catch (const runtime::IoError& error) {
        LDebug::Log(error.what());
    }
}

std::array<int32_t, 3> FileHelper::ReadVersionConf() {
    constexpr std::array<int32_t, 3> kNone{-1, -1, 0};
    try {
        const std::string path = DefaultVersionPath();
        if (!Files::Exists(path)) {
            LDebug::Log("ReadVersionConf 传入的路径不存在: ", path);
            return kNone;
        }
        const InstalledVersions versions = ReadVersionsOrThrow(path, VersionParts::HeaderOnly);
        LDebug::Log("引擎读取的版本信息，A包:", versions.base, ", B包:" + ToText(versions.extraPack), 2);
        return {versions.base, versions.extraPack, versions.isExtraPackDownloaded};
    } catch (const std::exception& error) {
        LDebug::Error("逻辑层读取版本信息异常:", error.what());
        return kNone;
    }
}

int32_t FileHelper::WriteVersionConf(int32_t va, int32_t vb, bool bDownloadedB) {
    try {
        const std::string path = DefaultVersionPath();
        if (!Files::Exists(path)) {
            LDebug::Log("WriteVersionConf ", path, " 文件不存在。");
            return 0;
        }
        const InstalledVersions old = ReadVersionsOrThrow(path, VersionParts::All);
        if (!WriteVersions(path, {va, vb, bDownloadedB, old.single})) {
            throw runtime::IoError("Cannot write " + path);
        }
        LDebug::Log("逻辑层设置版本信息: A包", old.base,
                    " -> " + ToText(va) + ", B包 " + ToText(old.extraPack) + " -> " + ToText(vb) + ",B包下载标志 " +
                        ToText(old.isExtraPackDownloaded) + " -> " + ToText(bDownloadedB),
                    2);
        return 1;
    } catch (const std::exception& error) {
        LDebug::Error("逻辑层设置版本信息异常:", error.what());
        return -1;
    }
}

int32_t FileHelper::LoadVersion(std::string_view loadPath) {
    std::optional<InstalledVersions> versions;
    if (Files::Exists(loadPath)) {
        try {
            versions = ReadVersions(loadPath, VersionParts::All);
        } catch (const OutOfRanceError& error) {
            // The client starts with the resources of its package, and the next update replaces the file.
            LDebug::Error("The version file " + std::string(loadPath) + " is damaged: ", error.what());
        }
    }
    if (versions) {
        LogSingle("初始化单独热更文件的resID和版本号：", *versions);
        LDebug::Log(
            "资源大版本号:", versions->base,
            ", B包版本号:" + ToText(versions->extraPack) + " B包下载标志:" + ToText(versions->isExtraPackDownloaded),
            2);
    } else {
        LDebug::Warning("res_version配置not exist : ", loadPath, {}, 2);
        versions.emplace().single = GlobalConfig::s_mapResID2Version;
    }
    versions->Use();
    return versions->base;
}

bool FileHelper::SaveVersion(std::string_view savePath, const InstalledVersions& versions) {
    LogSingle("保存单独热更文件的resID和version：", versions);
    return WriteVersions(savePath, versions);
}

void FileHelper::ClearFilesByPreSuffix(std::string_view dirPath, std::string_view prefix, std::string_view suffix) {
    if (dirPath.empty() || prefix.empty() || suffix.empty()) {
        return;
    }
    try {
        if (!Files::FolderExists(dirPath)) {
            throw runtime::IoError("There is no folder " + std::string(dirPath));
        }
        std::vector<std::string> files = Files::List(dirPath);
        std::reverse(files.begin(), files.end());
        for (const std::string& file : files) {
            const std::string_view name = std::string_view(file).substr(file.rfind('/') + 1);
            if (name.starts_with(prefix) && name.ends_with(suffix)) {
                Files::Delete(file);
            }
        }
    } catch (const std::exception& error) {
        LDebug::Warning(" ", error.what(), {}, 2);
    }
}

}  // namespace LightQz
