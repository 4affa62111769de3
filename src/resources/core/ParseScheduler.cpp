/*
 * Takes fetched resources through parsing to their end. `OnFetched` parses a resource or defers
 * it, and `Update` retries the deferred ones and then advances the slots. `Parse` picks one of
 * three ways, which normally meet in `FinishLoad`, where the resource ends as loaded or failed.
 * Callbacks from there may change the deferred list, so loops over it must expect that.
 */
#include "resources/core/ParseScheduler.h"

#include <algorithm>

#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/parallel/ThreadPoolSingleton.h"
#include "resources/core/Resource.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

/// Ends the load as `eNoFile`. The subclass's `OnLoaded` is left out, because it would build content from partial data.
void EndAsFailed(Resource& res) {
    res.SetFailed(true);
    res.Resource::OnLoaded(0);
}

/// Runs one step of a load. An exception fails that resource alone and does not stop the work of the frame.
template <class Step>
void RunLoadStep(Resource& res, Step step) {
    try {
        step();
    } catch (...) {
        runtime::Log::Caught("Loading " + res.name());
        EndAsFailed(res);
    }
}

void FinishLoad(Resource& res) {
    // The resource may have been destroyed while a worker or a slot was still parsing it.
    if (res.IsDestroyed()) {
        return;
    }
    if (res.HasFailed()) {
        EndAsFailed(res);
    } else {
        RunLoadStep(res, [&res] { res.OnLoaded(0); });
    }
}

void ParseAtOnce(Resource& res) {
    if (res.LoadCustom()) {
        FinishLoad(res);
        return;
    }
    res.LogDamaged();
    if (res.IsLoaded()) {  // A resource that was fetched again still has its old content.
        res.NotifyEnded();
    } else {
        EndAsFailed(res);
    }
}

void ParseInParallel(const std::shared_ptr<Resource>& res) {
    // Both lambdas own the resource, so it lives until the second has run. `FinishLoad` learns of
    // a failed parse through `HasFailed`.
    ThreadPoolSingleton::Inst->QueueWorkItem([res](const runtime::Value& state) { res->ParseOnWorker(state); },
                                             [res](int32_t) { FinishLoad(*res); }, eWorkerThreadType::eWorkerLogic);
}

}  // namespace

void ParseScheduler::OnFetched(const std::shared_ptr<Resource>& res) {
    if (res == nullptr || res->IsDestroyed()) {
        return;
    }
    if (CanParse(*res)) {
        Parse(res);
        StepSlots();
    } else {
        Defer(res);
    }
}

void ParseScheduler::Update() {
    StartDeferred();
    StepSlots();
}

void ParseScheduler::RemoveDeferred(const Resource& res) {
    // Entries are compared by address, and every match goes, since `Defer` does not check for
    // duplicates.
    std::erase_if(m_DelayNotifyDownLoaded, [&res](const auto& deferred) { return deferred.get() == &res; });
}

void ParseScheduler::Clear() {
    ClearDeferred();
    for (ResourceTimeOut& slot : m_slots) {
        slot.PopRes();
    }
}

ResourceTimeOut* ParseScheduler::FreeSlot() {
    const auto found = std::ranges::find(m_slots, false, &ResourceTimeOut::IsBusy);
    return found != m_slots.end() ? &*found : nullptr;
}

bool ParseScheduler::CanParse(const Resource& res) {
    return !res.IsNeedLoadAB() && res.HasNeedResourceLoaded() && (!res.IsSupportTimeOutLoad() || FreeSlot() != nullptr);
}

void ParseScheduler::StartDeferred() {
    auto& deferred = m_DelayNotifyDownLoaded;
    int32_t allowed = EngineQualitySet::s_LoadSpeed;
    // Runs from the back. A taken entry is overwritten with the front one, which is then popped:
    // from A B C D, taking D leaves B C A, and the next index, 2, meets A. No entry is skipped or
    // seen twice.
    for (std::size_t i = deferred.size(); i-- > 0;) {
        if (i >= deferred.size()) {  // A callback has removed entries.
            runtime::Log::Information("m_DelayNotifyDownLoaded 长度不正确");
            return;
        }
        // A copy, because the list slot is overwritten below and the resource must survive its own
        // parse.
        const std::shared_ptr<Resource> res = deferred[i];
        if (!res->IsDestroyed()) {
            RunLoadStep(*res, [&res] { res->TryLoadAB(); });
            if (!CanParse(*res)) {
                continue;
            }
        }

        deferred[i] = deferred.front();
        deferred.pop_front();
        if (!res->IsDestroyed()) {
            Parse(res);
        }
        // Destroyed entries use up the allowance too, while those that still have to wait do not.
        if (--allowed < 1) {
            return;
        }
    }
}

void ParseScheduler::Parse(const std::shared_ptr<Resource>& res) {
    // Clears the mark of an earlier attempt, so that `FinishLoad` judges this one alone.
    res->SetFailed(false);
    res->DropFailedDependencies();
    if (res->IsSupportParallel()) {
        ParseInParallel(res);
    } else if (res->IsSupportTimeOutLoad() && !GlobalConfig::UseDevelop()) {
        // Relies on `CanParse` having just found a free slot; without that check the pointer could
        // be null.
        FreeSlot()->StartResourceLoad(res);
    } else {
        RunLoadStep(*res, [&res] { ParseAtOnce(*res); });
    }
}

void ParseScheduler::StepSlots() {
    for (ResourceTimeOut& slot : m_slots) {
        if (slot.IsLoaded()) {
            // `PopRes` is evaluated before `FinishLoad`, so callbacks from the load meet the slot
            // after the pop. A slot that completes in `OnInterval` is finished on the next call.
            FinishLoad(*slot.PopRes());
        } else if (slot.IsBusy()) {
            slot.OnInterval();
        }
    }
}

}  // namespace LightQz
