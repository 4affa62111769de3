// The Lua modules of the file helpers, the client log and the log catcher.

#include "app/util/LogCatch.h"
#include "host/util/CLog.h"
#include "host/util/CLogger.h"
#include "host/util/FileUtils.h"
#include "host/util/HttpUtils.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/lua/Module.h"
#include "runtime/lua/Reference.h"
#include "runtime/scene/Routine.h"

namespace ZUroz {
namespace {

bool AppendFileForLua(std::string_view path, std::string_view fileName, const std::vector<uint8_t>& bytes) {
    return FileUtils::AppendFile(path, fileName, bytes);
}

bool CreateFileForLua(std::string_view path, std::string_view fileName, const std::vector<uint8_t>& bytes) {
    return FileUtils::CreateFile(path, fileName, bytes);
}

/// A script cannot start a routine, so the upload is started here.
void UploadLogFilesForLua(std::string url, std::string roleID, std::optional<runtime::Delegate<void()>> onComplete,
                          std::optional<runtime::Delegate<void()>> onError) {
    const auto toFunction = [](const auto& callback) { return callback ? std::function<void()>(*callback) : nullptr; };
    runtime::StartRoutine(&HttpUtils::Inst(), CLog::UploadFiles(std::move(url), std::move(roleID),
                                                                toFunction(onComplete), toFunction(onError)));
}

}  // namespace

// Paths are full paths. Files are read and written as strings.
const runtime::lua::Module kFileUtilsModule = runtime::lua::Module("ZUroz.Util.FileUtils")
                                                  // (folder, fileName, bytes): `folder` must end with "/". These two
                                                  // create missing folders, and return false if they fail.
                                                  .Function("AppendFile", &AppendFileForLua)
                                                  .Function("CreateFile", &CreateFileForLua)
                                                  // (folder, pattern): returns the paths of the files at and below the
                                                  // folder whose names match, such as "*.txt".
                                                  .Function("FindFile", &FileUtils::FindFile)
                                                  // (path): returns nil for a missing file.
                                                  .Function("ReadFile", &FileUtils::ReadFile)
                                                  // (folder, name)
                                                  .Function("CombinePath", &FileUtils::CombinePath)
                                                  // (folder): creates the folder, or deletes everything in it.
                                                  .Function("CreateEmptyPath", &FileUtils::CreateEmptyPath)
                                                  // (folder): deletes everything in the folder, which must exist.
                                                  .Function("DeletePath", &FileUtils::DeletePath)
                                                  // (folder): deletes only the files directly in it.
                                                  .Function("DeletePathFiles", &FileUtils::DeletePathFiles)
                                                  // (folder): deletes the folder, too.
                                                  .Function("DeletePathAndCurr", &FileUtils::DeletePathAndCurr)
                                                  // (path)
                                                  .Function("DeleteFile", &FileUtils::DeleteFile)
                                                  // (source, folder): copies a file, or what is in a folder, into the
                                                  // other folder.
                                                  .Function("CopyFileOrDirectory", &FileUtils::CopyFileOrDirectory)
                                                  // (url): adds the time to the address, so that no cache answers.
                                                  .Function("GetTimeUrl", &FileUtils::GetTimeUrl);

/// What scripts get for the client's one logger.
struct LoggerHandle final : runtime::lua::Shared {
    const runtime::Type& ExactType() const override { return runtime::TypeOf<LoggerHandle>(); }
};

const runtime::lua::Module kCLoggerModule =
    runtime::lua::Module("ZUroz.Log.CLogLib.CLogger")
        .Class<LoggerHandle>()
        .Function("InitFileInfo", [](LoggerHandle&, int32_t num) { CLog::logger().InitFileInfo(num); })
        .Function("Log", [](LoggerHandle&, const std::string& type, const std::string& text,
                            bool traceStack) { CLog::logger().Log(type, text, traceStack); })
        .Function("Dispose", [](LoggerHandle&) { CLog::logger().Dispose(); })
        .Function("GetLogFiles", [](LoggerHandle&) { return CLog::logger().GetLogFiles(); });

// The functions that begin with S also log the call stack of the client.
const runtime::lua::Module kCLogModule = runtime::lua::Module("ZUroz.Log.CLogLib.CLog")
                                             .Property(
                                                 "logger", [] { return std::make_shared<LoggerHandle>(); }, nullptr)
                                             .Property("T_DEBUG", &CLog::T_DEBUG)
                                             .Property("T_INFO", &CLog::T_INFO)
                                             .Property("T_WARN", &CLog::T_WARN)
                                             .Property("T_ERROR", &CLog::T_ERROR)
                                             .Function("Debug", &CLog::Debug)
                                             .Function("Info", &CLog::Info)
                                             // Writes to the terminal, too.
                                             .Function("InfoU", &CLog::InfoU)
                                             .Function("Warn", &CLog::Warn)
                                             .Function("Error", &CLog::Error)
                                             .Function("SDebug", &CLog::SDebug)
                                             .Function("SInfo", &CLog::SInfo)
                                             .Function("SWarn", &CLog::SWarn)
                                             .Function("SError", &CLog::SError)
                                             // Closes the log file.
                                             .Function("Dispose", &CLog::Dispose)
                                             .Function("GetLogFiles", &CLog::GetLogFiles)
                                             // (url, roleId, onComplete, onError): the last two are Lua functions or
                                             // nil.
                                             .Function("UploadFiles", &UploadLogFilesForLua);

const runtime::lua::Module kLogCatchModule =
    runtime::lua::Module("ZUroz.Log.LogCatch")
        .Class<LogCatch>()
        .Property(
            "Instance", [] { return LogCatch::Instance; }, nullptr)
        .Function("SetPlayerID", &LogCatch::SetPlayerID)
        .Function("SetPlayerName", &LogCatch::SetPlayerName)
        .Function("SendLog", &LogCatch::SendLog)
        .Function("RequestHttpLog", &LogCatch::RequestHttpLog)
        .Function("SendPlayerLog", &LogCatch::SendPlayerLog)
        .Function("IsUpLoad", &LogCatch::IsUpLoad)
        .Function("AppendLogFile",
                  [](LogCatch&, std::string_view path, std::string_view fileName, const std::vector<uint8_t>& bytes) {
                      return AppendFileForLua(path, fileName, bytes);
                  });

}  // namespace ZUroz
