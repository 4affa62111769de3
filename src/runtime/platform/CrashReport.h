#pragma once

#include <string>
#include <string_view>

namespace runtime {

/// The desktop's replacement for the phone's crash-report service, which the phone plugin asks the client to start. It
/// records an exception that nothing catches in a file and sends nothing.
class CrashReport {
public:
    /// Installs the handler. `applicationId` names the build in the report.
    static void Start(std::string_view applicationId);
    /// The report of the latest crash, in the writable folder.
    static std::string FilePath();
};

}  // namespace runtime
