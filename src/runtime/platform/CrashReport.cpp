#include "runtime/platform/CrashReport.h"

#include <cstdlib>
#include <exception>

#include "runtime/core/DateText.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"

namespace runtime {
namespace {

/// Never destroyed, because the handler may run while the statics are being destroyed.
std::string& CrashApplicationId() {
    static std::string& id = *new std::string;
    return id;
}

[[noreturn]] void WriteCrashReport() {
    try {
        const std::string reason = std::current_exception() ? Log::CaughtText() : "The program was terminated.";
        Log::Exception(reason);
        Files::WriteText(CrashReport::FilePath(), "application: " + CrashApplicationId() +
                                                      "\ntime: " + FormatLocalTime("yyyy-MM-dd HH:mm:ss") +
                                                      "\nreason: " + reason + "\n");
    } catch (...) {
        Log::Caught("Writing the crash report");
    }
    std::abort();
}

}  // namespace

void CrashReport::Start(std::string_view applicationId) {
    CrashApplicationId() = applicationId;
    std::set_terminate(&WriteCrashReport);
}

std::string CrashReport::FilePath() {
    return Files::PersistentFolder() + "/crash_report.txt";
}

}  // namespace runtime
