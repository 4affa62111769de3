#pragma once

#include <memory>

#include "kernel/parallel/ThreadPoolSingleton.h"

namespace LightQz {

/// Base of the state that one piece of background work shares with the object that started it. The work item keeps the
/// job alive, so that object may be reset or destroyed at any time. Until `done` is set, the worker owns every member
/// that is not atomic.
struct WorkerJob {
    bool done = false;  // main thread only

    /// Calls `job->Run()` on a worker and sets `done` on the main thread in a later frame.
    template <class Job>
    static void Queue(const std::shared_ptr<Job>& job, eWorkerThreadType worker) {
        ThreadPoolSingleton::Inst->QueueWorkItem([job](const runtime::Value&) { job->Run(); },
                                                 [job](int32_t) { job->done = true; }, worker);
    }
};

}  // namespace LightQz
