#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// The load state of a resource.
enum class eResourceState : int32_t {
    eLoading,            // The file is being fetched or parsed.
    eWaitNeedResources,  // The same for a resource that has dependencies.
    eLoaded,
    eNone,    // No load has been started.
    eNoFile,  // The file is missing or damaged. Once all users have released the resource, a request starts afresh.
};

/// The state of a resumable HTTP download.
enum class eResHttpLoadStateType : int32_t {
    eIdle = 1,
    eHttpLoading,
    eUncomplessing,
    eDone,
    eHttpError,
    eUncomplessError,
    eHttpStop,
    eHttpTryAgain,
};

/// Names the states of an HTTP download for the log.
struct ResHttpLoadStateType {
    /// Throws OutOfRanceError for `eHttpTryAgain` and for values outside the enumeration.
    static std::string_view TypeToString(eResHttpLoadStateType type);
};

}  // namespace LightQz
