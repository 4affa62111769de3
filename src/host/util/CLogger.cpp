#include "host/util/CLogger.h"

#include <execinfo.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <memory>
#include <system_error>

#include "host/util/Global.h"
#include "runtime/core/DateText.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"

namespace ZUroz {
namespace {

using runtime::Files;

/// Returns one line per frame, with the module and the offset that addr2line resolves.
[[gnu::noinline]] std::string CallStackText() {
    constexpr int kOwnFrames = 2;  // this function and CLogger::Log
    void* frames[64];
    const int count = backtrace(frames, static_cast<int>(std::size(frames)));
    const std::unique_ptr<char*, decltype(&std::free)> names(backtrace_symbols(frames, count), &std::free);
    std::string text;
    for (int i = kOwnFrames; names != nullptr && i < count; ++i) {
        text.append("   at ").append(names.get()[i]).append("\n");
    }
    return text;
}

/// This is no error line, because the log catcher would pass that back to the log that has just failed.
void ReportLoggerFailure(const runtime::IoError& error) {
    runtime::Log::Information(std::string("clog error：\n") + error.what() + "\n" + CallStackText());
}

}  // namespace

CLogger::CLogger(std::string_view name)
    : logName(name),
      folder_((CLogConfig::LOG_OUTPUT_PATH.empty() ? Files::PersistentFolder() : CLogConfig::LOG_OUTPUT_PATH) +
              "/CLOG") {
    DeleteOldFiles();
    InitFileInfo(0);
}

void CLogger::DeleteOldFiles() const {
    try {
        const std::vector<std::string> files = GetLogFiles();
        for (std::size_t i = 0; i + CLogConfig::LOG_FILE_NUM_MAX < files.size(); ++i) {
            std::remove(files[i].c_str());  // a file that cannot be deleted stays
        }
    } catch (const runtime::IoError& error) {
        ReportLoggerFailure(error);
    }
}

void CLogger::InitFileInfo(int32_t num) {
    Dispose();
    for (; num <= 4 && file_ == nullptr; ++num) {
        try {
            Open(num);
        } catch (const runtime::IoError& error) {
            ReportLoggerFailure(error);
            Dispose();
        }
    }
}

void CLogger::Open(int32_t num) {
    Files::MakeFolder(folder_);
    path_ = folder_ + "/" + logName + "_" + runtime::FormatLocalTime("yyyyMMdd") + "_" + std::to_string(num) + ".txt";
    file_ = std::fopen(Files::Path(path_).c_str(), "ae");
    if (file_ == nullptr || !Write("\n[start_time]" + runtime::FormatLocalTime("HH:mm:ss.fff"))) {
        throw runtime::IoError("Cannot write " + path_ + ": " + std::generic_category().message(errno));
    }
}

bool CLogger::Write(std::string_view text) {
    return std::fwrite(text.data(), 1, text.size(), file_) == text.size() && std::fflush(file_) == 0;
}

void CLogger::Log(std::string_view type, std::string_view text, bool traceStack) {
    if (file_ == nullptr) {
        return;
    }
    const std::string stack = traceStack ? CallStackText() : "";
    // On a full disk this entry is lost. The file stays open, and the next entry tries again.
    Write(std::string("\n").append(type).append("\t").append(text).append(stack));
    if (!Global::HasEnterSelectServer()) {
        Global::ClientLog += std::string("\n").append(type).append("\n").append(text).append("\n").append(stack);
    }
    if (std::ftell(file_) > CLogConfig::LOG_FILE_CAPACTITY) {
        RollOver();
    }
}

void CLogger::RollOver() {
    const std::string target = folder_ + "/" + logName + "_" + runtime::FormatLocalTime("yyyyMMdd_HHmmss") + ".txt";
    if (Files::Exists(target)) {
        return;  // the move would replace that file; an entry in a later second rolls over
    }
    Dispose();
    try {
        Files::Move(path_, target);
    } catch (const runtime::IoError& error) {
        ReportLoggerFailure(error);
    }
    DeleteOldFiles();
    InitFileInfo(0);
}

void CLogger::Dispose() {
    if (file_ != nullptr) {
        std::fclose(file_);
        file_ = nullptr;
    }
}

std::vector<std::string> CLogger::GetLogFiles() const {
    std::vector<std::pair<int64_t, std::string>> dated;
    for (const std::string& file : Files::List(folder_)) {
        dated.emplace_back(Files::CreationTime(file), file);
    }
    std::ranges::sort(dated);
    std::vector<std::string> files;
    for (auto& [time, file] : dated) {
        files.push_back(std::move(file));
    }
    return files;
}

}  // namespace ZUroz
