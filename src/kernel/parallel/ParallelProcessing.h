#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <mutex>
#include <vector>

#include "kernel/core/Singleton.h"
#include "kernel/parallel/WorkItem.h"

namespace LightQz {

/// Runs tasks on the platform's shared threads, as many at once as there are processors, and calls their end callbacks
/// on the main thread. A task gets its handle and says itself when it is over, with `OnOneWaitEnd`: that may be later
/// than its callback returns. Main thread only but for that.
class ParallelProcessing : public Singleton {
public:
    static inline ParallelProcessing* Inst = nullptr;

    ParallelProcessing();

    void InitSingleton() override;
    /// Tasks that are not over by now are given up, with an error line that counts them.
    void UnInitSingleton() override;
    /// Calls the end callbacks of the tasks that are over.
    void UpdateForCreate(float fTime, float fDTime) override;
    /// Starts waiting tasks, the oldest first.
    void UpdateForDestroy(float fTime, float fDTime) override;

    /// The task's handle, from 1. The callback is dropped on the thread that has run it, so it must not be bound to
    /// what the runtime owns.
    int32_t AddParallelTask(WorkCallback taskcall, OnWaitTaskDone end);
    /// Any thread.
    static void OnOneWaitEnd(int32_t nhandle);

private:
    std::map<int32_t, WorkCallback> m_dicWaitToDo;        // not yet started; the oldest has the lowest handle
    std::map<int32_t, OnWaitTaskDone> m_dicWaitCallBack;  // not yet over
    std::deque<int32_t> m_nTempNotify;  // finished tasks whose end callbacks are due
    int32_t m_nMaxThread = 4;
    int32_t m_nCurUseThread = 0;  // tasks that are started and not over
    int32_t m_nTaskHandle = 0;

    static inline std::mutex ms_lock;
    static inline std::vector<int32_t> ms_nWaitNotify;  // tasks that said they are over
};

}  // namespace LightQz
