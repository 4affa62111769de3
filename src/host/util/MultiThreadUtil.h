#pragma once

#include <cstdint>
#include <functional>

namespace ZUroz {

/// Processes the elements of a list on the thread pool, for callers that wait for the result.
class MultiThreadUtil {
public:
    using MultiThreadListRun = std::function<void(void* source, void* target, int32_t index)>;

    /// Calls `call` once for every index below `length`, concurrently, and returns when all calls have ended. Returns
    /// false when a call threw, which is logged, and without calling anything while another run is in progress.
    static bool MultiThreadRun(const MultiThreadListRun& call, int32_t length, void* source, void* target);
};

}  // namespace ZUroz
