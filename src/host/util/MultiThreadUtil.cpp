#include "host/util/MultiThreadUtil.h"

#include <atomic>
#include <memory>

#include "runtime/core/Log.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/platform/Device.h"

namespace ZUroz {
namespace {

/// The state of one run. Workers share it, because one may start only after the run has ended; such a worker finds no
/// index left and touches nothing else.
struct ListRun {
    const MultiThreadUtil::MultiThreadListRun& call;
    void* source;
    void* target;
    int32_t totalCount;
    std::atomic<int64_t> curTop = 0;
    std::atomic<int32_t> okCount = 0;
    std::atomic<bool> failed = false;

    void Work() {
        for (int64_t index = curTop++; index < totalCount; index = curTop++) {
            try {
                call(source, target, static_cast<int32_t>(index));
            } catch (...) {
                runtime::Log::Caught("MultiThreadRun");
                failed = true;
            }
            if (++okCount == totalCount) {
                okCount.notify_one();
            }
        }
    }
};

std::atomic<bool> listRunInProgress = false;

}  // namespace

bool MultiThreadUtil::MultiThreadRun(const MultiThreadListRun& call, int32_t length, void* source, void* target) {
    if (listRunInProgress.exchange(true)) {
        runtime::Log::Error("暂不支持同时调用该接口");
        return false;
    }
    const std::shared_ptr<ListRun> run(new ListRun{call, source, target, length});
    for (int32_t i = 1; i < runtime::Device::Current().processorCount && i < length; ++i) {
        runtime::ThreadPool::Queue([run] { run->Work(); });
    }
    // The caller takes part, so the run also ends with a single processor or a busy pool.
    run->Work();
    for (int32_t done = run->okCount; done < length; done = run->okCount) {
        run->okCount.wait(done);
    }
    listRunInProgress = false;
    return !run->failed;
}

}  // namespace ZUroz
