/*
 * Works through a task list once per frame while started, within a budget of real time.
 * `RemoveTask` only marks a record and `Update` erases marked ones before its loop, so positions
 * stay valid while a running task adds or removes others.
 */
#include "app/startup/CPUUseManager.h"

#include <algorithm>

#include "runtime/core/Clock.h"

namespace ZUroz {

static const runtime::Described<CPUUseManager> describedCPUUseManager;

void CPUUseManager::AddTask(CPUTaskWithUpdate task, bool runOnce) {
    taskList.push_back({std::move(task), runOnce});
}

void CPUUseManager::RemoveTask(const CPUTaskWithUpdate& task) {
    if (const auto found = std::ranges::find(taskList, task, &CpuUseData::task); found != taskList.end()) {
        found->removed = true;
    }
}

void CPUUseManager::Update() {
    if (!canStart) {
        return;
    }
    constexpr double kBudgetSeconds = 1;
    const double start = runtime::Time::Real();
    std::erase_if(taskList, [](const CpuUseData& record) { return record.removed; });
    for (std::size_t i = 0; i < taskList.size(); ++i) {
        taskList[i].removed |= taskList[i].runOnce;
        if (const CPUTaskWithUpdate task = taskList[i].task) {  // a copy, because it may add tasks
            task();
        }
        // Checked after each task, so at least one runs per frame. With tasks of 0.4 s, the third
        // ends at 1.2 s and stops the loop.
        if (runtime::Time::Real() - start > kBudgetSeconds) {
            break;
        }
    }
}

void CPUUseManager::OnNodeDestroyed() {
    if (Instance == this) {
        Instance = nullptr;
    }
}

void CPUUseManager::Describe(runtime::TypeInfo<CPUUseManager>& type) {
    type.Name("ZUroz.Main.cpu.CPUUseManager").Base<runtime::Behaviour>();
}

}  // namespace ZUroz
