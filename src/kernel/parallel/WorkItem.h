#pragma once

#include <string>

#include "kernel/pool/PoolBase.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"

namespace LightQz {

/// What runs on a worker thread. It owns what it touches: a runtime object may end at any time while it runs.
using WorkCallback = runtime::Delegate<void(const runtime::Value& state)>;
/// Runs on the main thread once the work is over, whether it succeeded or failed.
using OnWaitTaskDone = runtime::Delegate<void(int32_t)>;

/// One unit of work for a worker thread, from the object pools. All but `Execute` belongs to the main thread.
class WorkItem final : public PoolObject {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eThreadWorkItem;
    WorkItem() : PoolObject(kPoolType) {}

    void Initialize() override {}  // SetUp does it
    void SetUp(WorkCallback callback, OnWaitTaskDone end, runtime::Value state, std::string tips);
    /// Drops everything that the caller handed in.
    void Destroy() override;

    void Execute();
    void OnExecuteEnd();

private:
    void LogError(std::string_view step) const;

    bool _executed = false;
    WorkCallback _callback;
    OnWaitTaskDone _endCallback;
    runtime::Value m_state;
    std::string m_tips;  // in front of what is logged
};

using WorkItemPool = PoolOf<WorkItem>;

}  // namespace LightQz
