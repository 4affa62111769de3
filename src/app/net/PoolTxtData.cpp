#include "app/net/PoolTxtData.h"

#include "app/net/PoolFirstTypeCC.h"
#include "app/net/PoolMessageManage.h"
#include "app/startup/screen/FirstAlert.h"
#include "host/config/BuildConfig.h"
#include "host/util/CLog.h"
#include "host/util/FileUtils.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"

namespace ZUroz {
namespace {

constexpr std::string_view kVersionFile = "messagever.txt", kSchemaFile = "messageLua.json";

std::string SchemaCachePath(std::string_view name) {
    return FileUtils::CombinePath(BuildConfig::GetWritePath(), name);
}

/// An unreadable file counts as missing, because the server sends its content again.
std::optional<std::string> ReadSchemaCache(std::string_view name) {
    try {
        if (const std::string path = SchemaCachePath(name); runtime::Files::Exists(path)) {
            return runtime::Files::ReadText(path);
        }
    } catch (const runtime::IoError&) {
        runtime::Log::Caught();
    }
    return std::nullopt;
}

bool WriteSchemaCache(std::string_view name, std::string_view text) {
    return FileUtils::CreateFile(SchemaCachePath(name), "",
                                 {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

bool DeleteSchemaCache(std::string_view name) {
    try {
        runtime::Files::Delete(SchemaCachePath(name));
        return true;
    } catch (const runtime::IoError&) {
        runtime::Log::Caught();
        return false;
    }
}

void ShowCacheError(const std::string& code) {
    FirstAlert::Show(
        "Failure to download Cache file. Please make sure you have enough storage space and the relevant permissions. "
        "error code：" +
            code,
        [] {}, [] {});
}

}  // namespace

PoolTxtData& PoolTxtData::Inst() {
    static PoolTxtData instance;
    return instance;
}

void PoolTxtData::InitData() {
    if (std::optional<std::string> version = ReadSchemaCache(kVersionFile)) {
        BuildConfig::messageVersion = std::move(*version);
    }
    if (std::optional<std::string> text = ReadSchemaCache(kSchemaFile)) {
        textStr = std::move(text);
    }
}

void PoolTxtData::UpdateMessage(std::string_view version, std::string_view text) {
    CLog::Info("当前协议版本号：" + BuildConfig::messageVersion + " 服务器版本号：" + std::string(version));
    if (!BuildConfig::messageVersion.empty() && BuildConfig::messageVersion == version) {
        DataFunc();
        if (PoolMessageManage::jsonData() != nullptr || text.empty()) {
            return;
        }
    }
    BuildConfig::messageVersion = version;
    textStr = text;
    UpdateLocalMessageVersion();
    DataFunc();
}

void PoolTxtData::UpdateLocalMessageVersion() {
    // The version file is removed first and written last, so that a kill never pairs a version with another's text.
    if (!DeleteSchemaCache(kVersionFile)) {
        ShowCacheError("VerError");
    } else if (!WriteSchemaCache(kSchemaFile, textStr.value_or(""))) {
        ShowCacheError("MessageError");
    } else if (!WriteSchemaCache(kVersionFile, BuildConfig::messageVersion)) {
        ShowCacheError("VerError");
    }
}

void PoolTxtData::DataFunc() {
    if (!textStr) {
        return;
    }
    try {
        PoolMessageManage::SetjsonData(PoolFirstTypeCC::Parse(*textStr));
    } catch (const runtime::ParseError&) {
        runtime::Log::Caught("The message schema");
        runtime::Log::Error("服务器协议json数据：" + *textStr);
        PoolMessageManage::SetjsonData(nullptr);
    }
    textStr.reset();
}

}  // namespace ZUroz
