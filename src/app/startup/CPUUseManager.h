#pragma once

#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/scene/Component.h"

namespace ZUroz {

using CPUTaskWithUpdate = runtime::Delegate<void()>;

/// Runs queued tasks in order from its update, and leaves the rest to the next frame once a second has passed. The Lua
/// boot runs on it in slices. `Game` adds it to the root node.
class CPUUseManager : public runtime::Behaviour {
public:
    static inline CPUUseManager* Instance = nullptr;

    /// A task that is not `runOnce` runs in every frame until it is removed. One that a task adds runs in the same
    /// frame. A task that throws ends that frame's run, and counts as run.
    void AddTask(CPUTaskWithUpdate task, bool runOnce);
    /// Removes the first equal task at the start of the next run.
    void RemoveTask(const CPUTaskWithUpdate& task);

    /// No task runs before the first `CPUFree`.
    void CPUFree() { canStart = true; }
    void CPUBusy() { canStart = false; }

    void Update() override;

    static void Describe(runtime::TypeInfo<CPUUseManager>& type);

private:
    struct CpuUseData {
        CPUTaskWithUpdate task;
        bool runOnce = false;
        bool removed = false;
    };

    void Wake() override { Instance = this; }
    void OnNodeDestroyed() override;

    std::vector<CpuUseData> taskList;
    bool canStart = false;
};

}  // namespace ZUroz
