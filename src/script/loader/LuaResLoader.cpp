#include "script/loader/LuaResLoader.h"

#include <filesystem>
#include <fstream>

#include "host/config/BuildConfig.h"
#include "host/util/CLog.h"
#include "host/util/CryptoUtils.h"
#include "host/util/Global.h"
#include "runtime/bundle/BuiltIn.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"
#include "script/loader/LuaConst.h"

namespace LightQz {

using ZUroz::CLog;
using ZUroz::CryptoUtils;

std::optional<LuaResLoader::Bytes> LuaResLoader::ReadFile(std::string_view name) {
    if (!ZUroz::Global::isLoadLuaByDiscreteFile) {
        return ReadByZipFile(name);
    }
    return ZUroz::BuildConfig::IsEditor() ? ReadByEditorDiscreteFile(name) : ReadByDeviceDiscreteFile(name);
}

std::optional<LuaResLoader::Bytes> LuaResLoader::ReadByZipFile(std::string_view name) {
    const std::string path = WithoutEnding(name);
    const std::string location = GetLuaLocation(path).value_or("");
    if (location.empty()) {
        CLog::Info("lua定位信息为空；查找路径为:" + path);
        return std::nullopt;
    }
    const std::vector<std::string> parts = runtime::text::Split(location, "_");
    if (parts.size() != 2) {
        CLog::Info("lua定位信息异常且内容为：" + location + "；查找路径为:" + path);
        return std::nullopt;
    }
    Bytes bytes;
    try {
        bytes = ReadPackageRange(parts[0], parts[1]);
    } catch (const runtime::Error& error) {
        CLog::Info("lua定位信息为：" + location + "；查找路径为:" + path + "；异常信息为：" + error.what() +
                   "；异常堆栈为：LuaResLoader::ReadByZipFile");
        SharedPackage().fs.reset();  // the file may have been replaced
        return std::nullopt;
    }
    return CryptoUtils::DecryptSimple(std::move(bytes));
}

LuaResLoader::Bytes LuaResLoader::ReadPackageRange(std::string_view offsetText, std::string_view lengthText) {
    Package& package = SharedPackage();
    if (package.fs == nullptr) {
        const std::string path = ZUroz::BuildConfig::GetCopyLuaZipPath();
        package.fsSize = runtime::Files::Size(path);
        package.fs = std::make_unique<std::ifstream>(runtime::Files::Path(path), std::ios::binary);
    }
    const std::optional<int64_t> offset = runtime::ParseInt64(offsetText);
    const std::optional<int32_t> length = runtime::ParseInt(lengthText);
    if (!offset || !length) {
        throw runtime::ParseError("The offset or the length is not a number");
    }
    if (*offset < 0 || *length < 0 || *length > package.fsSize - *offset) {
        throw runtime::IoError("The range lies outside the package file");
    }
    Bytes bytes(static_cast<std::size_t>(*length));
    if (!package.fs->seekg(*offset).read(reinterpret_cast<char*>(bytes.data()), *length)) {
        throw runtime::IoError("The package file cannot be read");
    }
    return bytes;
}

std::optional<LuaResLoader::Bytes> LuaResLoader::ReadByDeviceDiscreteFile(std::string_view name) {
    std::optional<Bytes> bytes = ReadDownLoadFile(name);
    if (!bytes) {
        bytes = ReadResourceFile(name);
    }
    if (!bytes) {
        bytes = LuaFileUtils::ReadFile(name);
    }
    return bytes ? CryptoUtils::DecryptSimple(std::move(*bytes)) : std::nullopt;
}

std::optional<LuaResLoader::Bytes> LuaResLoader::ReadByEditorDiscreteFile(std::string_view name) {
    std::optional<Bytes> bytes = LuaFileUtils::ReadFile(name);
    if (!bytes) {
        bytes = ReadResourceFile(name);
    }
    return bytes ? bytes : ReadDownLoadFile(name);
}

std::optional<LuaResLoader::Bytes> LuaResLoader::ReadByZipCache(std::string_view name) {
    const std::string path = WithoutEnding(name);
    Package& package = SharedPackage();
    if (const auto cached = package.allLuaFile.find(path); cached != package.allLuaFile.end()) {
        if (!package.decryptDict.contains(path)) {
            std::optional<Bytes> plain = CryptoUtils::DecryptSimple(cached->second);
            if (!plain) {
                return std::nullopt;
            }
            cached->second = std::move(*plain);
            package.decryptDict.insert(path);
        }
        return cached->second;
    }
    std::optional<Bytes> bytes = ReadByDeviceDiscreteFile(path);
    if (bytes) {
        package.decryptDict.insert(path);
        AddLuaFile(path, *bytes);
    }
    return bytes;
}

std::optional<LuaResLoader::Bytes> LuaResLoader::ReadDownLoadFile(std::string_view name) {
    const std::string file = WithEnding(name);
    if (IsRooted(file)) {
        return ReadIfExists(file);
    }
    const std::string bindingScript = LuaConst::luaResLuabindDir() + "/" + file;
    return ReadIfExists(runtime::Files::Exists(bindingScript) ? bindingScript : LuaConst::luaResDir() + "/" + file);
}

std::optional<LuaResLoader::Bytes> LuaResLoader::ReadResourceFile(std::string_view name) {
    try {
        return runtime::BuiltIn::LoadText("Lua/" + WithEnding(name));
    } catch (const runtime::IoError& error) {
        CLog::Info(error.what());
        return std::nullopt;
    }
}

std::string LuaResLoader::FindFileError(std::string_view name) const {
    std::string text = LuaFileUtils::FindFileError(name);
    if (!IsRooted(name)) {
        for (const std::string& folder :
             {std::string("./Resources"), LuaConst::luaResLuabindDir(), LuaConst::luaResDir()}) {
            text += "\n\tno file '" + folder + "/" + WithEnding(name) + "'";
        }
    }
    return text;
}

}  // namespace LightQz
