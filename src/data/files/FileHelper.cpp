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

/// The content of a version file.
struct Versions {
    int32_t a = 1;
    int32_t b = 1;
    bool downloadedB = false;
    std::optional<runtime::OrderedMap<int32_t, int32_t>> single;  // by resource id

    static constexpr uint32_t kMinSize = 9;

    static std::string DefaultPath() { return Files::PersistentFolder() + "/res_version.Qz"; }

    enum class Parts { HeaderOnly, All };

    /// Returns none if the file is too short.
    static std::optional<Versions> Read(std::string_view path, Parts parts) {
        RuvoStream stream(Files::Read(path), true);
        if (stream.Length() < kMinSize) {
            return std::nullopt;
        }
        Versions versions;
        versions.a = stream.ReadInt();
        versions.b = stream.ReadInt();
        versions.downloadedB = stream.ReadBool();
        if (parts == Parts::All && stream.GetRest() > 0) {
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
    static Versions ReadOrThrow(std::string_view path, Parts parts) {
        std::optional<Versions> versions = Read(path, parts);
        if (!versions) {
            throw runtime::ParseError("The file is too short: " + std::string(path));
        }
        return std::move(*versions);
    }

    bool Write(std::string_view path) const {
        RuvoStream stream({}, false);
        stream.WriteInt(a);
        stream.WriteInt(b);
        stream.WriteBool(downloadedB);
        if (single) {
            stream.WriteInt(static_cast<int32_t>(single->Size()));
            for (const auto& [id, version] : *single) {
                stream.WriteInt(id);
                stream.WriteInt(version);
            }
        }
        return stream.SaveTo(path);
    }
};

void LogSingle(std::string_view what, const Versions& versions) {
    if (versions.single) {
        for (const auto& [id, version] : *versions.single) {
            LDebug::Log(what, id, "," + ToText(version), 2);
        }
    }
}

}  // namespace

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
        const std::string path = Versions::DefaultPath();
        if (!Files::Exists(path)) {
            LDebug::Log("ReadVersionConf 传入的路径不存在: ", path);
            return kNone;
        }
        const Versions versions = Versions::ReadOrThrow(path, Versions::Parts::HeaderOnly);
        LDebug::Log("引擎读取的版本信息，A包:", versions.a, ", B包:" + ToText(versions.b), 2);
        return {versions.a, versions.b, versions.downloadedB};
    } catch (const std::exception& error) {
        LDebug::Error("逻辑层读取版本信息异常:", error.what());
        return kNone;
    }
}

int32_t FileHelper::WriteVersionConf(int32_t va, int32_t vb, bool bDownloadedB) {
    try {
        const std::string path = Versions::DefaultPath();
        if (!Files::Exists(path)) {
            LDebug::Log("WriteVersionConf ", path, " 文件不存在。");
            return 0;
        }
        const Versions old = Versions::ReadOrThrow(path, Versions::Parts::All);
        if (!Versions{va, vb, bDownloadedB, old.single}.Write(path)) {
            throw runtime::IoError("Cannot write " + path);
        }
        LDebug::Log("逻辑层设置版本信息: A包", old.a,
                    " -> " + ToText(va) + ", B包 " + ToText(old.b) + " -> " + ToText(vb) + ",B包下载标志 " +
                        ToText(old.downloadedB) + " -> " + ToText(bDownloadedB),
                    2);
        return 1;
    } catch (const std::exception& error) {
        LDebug::Error("逻辑层设置版本信息异常:", error.what());
        return -1;
    }
}

int32_t FileHelper::LoadVersion(std::string_view loadPath) {
    std::optional<Versions> versions;
    if (Files::Exists(loadPath)) {
        try {
            versions = Versions::Read(loadPath, Versions::Parts::All);
        } catch (const OutOfRanceError& error) {
            // The client starts with the resources of its package, and the next update replaces the file.
            LDebug::Error("The version file " + std::string(loadPath) + " is damaged: ", error.what());
        }
    }
    if (versions) {
        LogSingle("初始化单独热更文件的resID和版本号：", *versions);
        LDebug::Log("资源大版本号:", versions->a,
                    ", B包版本号:" + ToText(versions->b) + " B包下载标志:" + ToText(versions->downloadedB), 2);
        GlobalConfig::s_mapResID2Version = std::move(versions->single);
    } else {
        LDebug::Warning("res_version配置not exist : ", loadPath, {}, 2);
        versions.emplace();
    }
    GlobalConfig::s_nResVersion = versions->a;
    GlobalConfig::s_nResVersionB = versions->b;
    GlobalConfig::s_bExtraPackDownloaded = versions->downloadedB;
    return versions->a;
}

bool FileHelper::SaveVersion(std::string_view savePath,
                             const std::optional<runtime::OrderedMap<int32_t, int32_t>>& mapResID2Version) {
    const Versions versions{GlobalConfig::s_nResVersion, GlobalConfig::s_nResVersionB,
                            GlobalConfig::s_bExtraPackDownloaded, mapResID2Version};
    LogSingle("保存单独热更文件的resID和version：", versions);
    return versions.Write(savePath);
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
