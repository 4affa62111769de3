#pragma once

#include <array>
#include <deque>
#include <memory>

#include "resources/core/ResourceTimeOut.h"

namespace LightQz {

class Resource;

/// Decides when and where fetched resources are parsed: on a logic worker, at once, or over several frames in one of
/// three parse slots. A resource whose dependencies are not loaded, or for which no slot is free, waits in a list.
/// `ResourceSingleton` owns it and updates it once a frame.
class ParseScheduler {
public:
    /// Starts parsing the resource now if possible, and defers it otherwise.
    void OnFetched(const std::shared_ptr<Resource>& res);
    void Defer(std::shared_ptr<Resource> res) { m_DelayNotifyDownLoaded.push_back(std::move(res)); }
    void RemoveDeferred(const Resource& res);
    void ClearDeferred() { m_DelayNotifyDownLoaded.clear(); }
    /// Starts at most `EngineQualitySet::s_LoadSpeed` deferred resources and steps the parse slots.
    void Update();
    /// Drops the deferred resources and those in the parse slots.
    void Clear();

private:
    ResourceTimeOut* FreeSlot();
    bool CanParse(const Resource& res);
    void StartDeferred();
    void Parse(const std::shared_ptr<Resource>& res);
    void StepSlots();

    std::deque<std::shared_ptr<Resource>> m_DelayNotifyDownLoaded;
    std::array<ResourceTimeOut, 3> m_slots;
};

}  // namespace LightQz
