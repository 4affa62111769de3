/*
 * Keeps the schema text and its version in step between memory, two cache files and the installed
 * schema. `InitData` only loads what the files hold. Parsing waits for `UpdateMessage`, which
 * compares the server's version and text with the cached ones, takes the text over if it is new,
 * has `DataFunc` parse and install it, and only then writes the files. `m_isParsed` spares a
 * repeated announcement of the same text a second parse.
 */
#include "app/net/PoolTxtData.h"

#include <optional>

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
        SetMessageTxt(std::move(*text));
    }
}

void PoolTxtData::UpdateMessage(std::string_view version, std::string_view text) {
    CLog::Info("当前协议版本号：" + BuildConfig::messageVersion + " 服务器版本号：" + std::string(version));
    // An empty version in use matches nothing, not even an empty one from the server, so after a
    // failed parse the next text counts as new.
    const bool sameVersion = !BuildConfig::messageVersion.empty() && BuildConfig::messageVersion == version;
    // A server may correct a wrong schema without a new version.
    const bool isNew = !sameVersion || (!text.empty() && text != textStr);
    // With "7" in use, "7" and an empty text change nothing, "7" with a different text replaces
    // the text, and "8" replaces it in any case.
    if (isNew) {
        SetMessageTxt(std::string(text));
    }
    try {
        // This runs for a known version too, because after a start the cached text is loaded but
        // not yet parsed.
        DataFunc();
    } catch (const runtime::ParseError&) {
        BuildConfig::messageVersion.clear();  // Scripts send it to the server, which leaves out a text that is known.
        throw;
    }
    // The version and the files change only after the parse has succeeded, so a damaged text gets
    // into neither.
    if (isNew) {
        BuildConfig::messageVersion = version;
        UpdateLocalMessageVersion();
    }
}

void PoolTxtData::UpdateLocalMessageVersion() {
    // The version file is removed first and written last, so that a kill never pairs a version with another's text.
    if (!DeleteSchemaCache(kVersionFile)) {
        ShowCacheError("VerError");
    } else if (!WriteSchemaCache(kSchemaFile, textStr)) {
        ShowCacheError("MessageError");
    } else if (!WriteSchemaCache(kVersionFile, BuildConfig::messageVersion)) {
        ShowCacheError("VerError");
    }
}

void PoolTxtData::SetMessageTxt(std::string text) {
    textStr = std::move(text);
    m_isParsed = false;
}

void PoolTxtData::DataFunc() {
    if (m_isParsed) {
        return;
    }
    try {
        PoolMessageManage::SetjsonData(PoolFirstTypeCC::Parse(textStr));
    } catch (const runtime::ParseError&) {
        runtime::Log::Error("服务器协议json数据：" + textStr.substr(0, 500));  // The whole text may have megabytes.
        throw;
    }
    // Set only after success, so a text that failed is parsed again on the next call instead of
    // passing for installed.
    m_isParsed = true;
}

}  // namespace ZUroz
