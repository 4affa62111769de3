#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <mutex>
#include <vector>

#include "kernel/core/Singleton.h"
#include "kernel/parallel/WorkItem.h"

namespace LightQz {

/// Runs tasks on the platform's shared thread pool, at most one per processor, and calls their end callbacks on the
/// main thread. A task receives its handle and must report its end with `OnOneWaitEnd`, possibly after its callback has
/// returned. Everything except `OnOneWaitEnd` is main thread only.
class ParallelProcessing : public Singleton {
public:
    static inline ParallelProcessing* Inst = nullptr;

    ParallelProcessing();

    void InitSingleton() override;
    /// Abandons unfinished tasks and logs their number as an error.
    void UnInitSingleton() override;
    /// Calls the end callbacks of finished tasks. An exception from one propagates; the rest run in the next call.
    void UpdateForCreate(double fTime, float fDTime) override;
    /// Starts waiting tasks, the oldest first.
    void UpdateForDestroy(double fTime, float fDTime) override;

    /// Returns the task's handle, counted from 1. The callback is destroyed on the thread that ran it, so it must not
    /// be bound to a runtime object.
    int32_t AddParallelTask(WorkCallback taskcall, OnWaitTaskDone end);
    /// Reports that a task has finished. May be called from any thread.
    static void OnOneWaitEnd(int32_t nhandle);

private:
    std::map<int32_t, WorkCallback> m_dicWaitToDo;        // not yet started; the oldest has the lowest handle
    std::map<int32_t, OnWaitTaskDone> m_dicWaitCallBack;  // not yet finished
    std::deque<int32_t> m_nTempNotify;                    // finished tasks whose end callbacks are due
    int32_t m_nMaxThread = 4;
    int32_t m_nCurUseThread = 0;  // tasks started and not yet finished
    int32_t m_nTaskHandle = 0;

    static inline std::mutex ms_lock;
    static inline std::vector<int32_t> ms_nWaitNotify;  // handles reported by `OnOneWaitEnd`
};

}  // namespace LightQz
