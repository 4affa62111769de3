#pragma once

#include <string>

#include "kernel/pool/PoolManager.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"

namespace LightQz {

/// Runs on a worker thread. It must own the data it uses, because runtime objects can be destroyed while it runs.
using WorkCallback = runtime::Delegate<void(const runtime::Value& state)>;
/// Runs on the main thread once the work is over, whether it succeeded or failed.
using OnWaitTaskDone = runtime::Delegate<void(int32_t)>;

/// A pooled unit of work for a worker thread. Everything except `Execute` is main thread only.
class WorkItem final : public PoolObject {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eThreadWorkItem;
    WorkItem() : PoolObject(kPoolType) {}

    void Initialize() override {}  // `SetUp` sets every field
    void SetUp(WorkCallback callback, OnWaitTaskDone end, runtime::Value state, std::string tips);
    /// Releases the callbacks and the state.
    void Destroy() override;

    void Execute();
    void OnExecuteEnd();

private:
    void LogError(std::string_view step) const;

    bool _executed = false;
    WorkCallback _callback;
    OnWaitTaskDone _endCallback;
    runtime::Value m_state;
    std::string m_tips;  // prefix of logged errors
};

class WorkItemPool final : public PoolOf<WorkItem> {
public:
    using PoolOf::PoolOf;

    /// Releases what the item holds, so that idle items keep nothing alive.
    void Delete(PoolObject* obj) override;
};

}  // namespace LightQz
