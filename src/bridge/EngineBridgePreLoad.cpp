/*
 * Preloads resources and releases their locks, using two independent load processes.
 * PreLoadResource collects what displays, elements and sounds need in m_newPreLoadProcess, whose
 * progress the caller polls. PreLoadResources uses m_tryPreLoadProcess and reports through one
 * stored callback, which the frame update fires. Both turn display or element ids into resource
 * ids first, and the unlocking methods repeat that derivation to find the same resources again.
 */
#include <algorithm>
#include <string>
#include <utility>

#include "bridge/EngineBridge.h"
#include "data/csv/CsvWrapperManager.h"
#include "elements/ElementCombineSingleton.h"
#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "objects/tables/ObjectAnimationResidCsv.h"
#include "resources/core/LoadProcess.h"
#include "resources/core/ResourceSingleton.h"
#include "scene/core/MapCsv.h"

namespace LightQz {

namespace {

// A missing row is logged but still returned as null, so callers must test the result.
DisplayConfigCsv::Row FindDisplayOrWarn(int32_t displayId) {
    DisplayConfigCsv::Row row = DisplayConfigCsv::FindDisplay(displayId);
    if (row == nullptr) {
        LDebug::Warning("PreLoadResource 形象信息没找到 displayID = ", displayId, {}, 2);
    }
    return row;
}

// Flattens the attachments of all bones into one list. With {bone A: 7, 8} and {bone B: 7} the
// result is 7, 8, 7, since duplicates are kept.
std::vector<int32_t> DefaultAttachments(const DISPLAYCONFIG& display) {
    std::vector<int32_t> ids;
    for (const auto& [bone, attachments] : display._mapDefaultDisplay) {
        ids.insert(ids.end(), attachments.begin(), attachments.end());
    }
    return ids;
}

/// The warning is followed by the id.
bool IsAvailableOrWarn(int32_t id, std::string_view warning) {
    const bool available = ResourceSingleton::Inst->HasResource(id);
    if (!available) {
        LDebug::Warning(warning, id, {}, 2);
    }
    return available;
}

// Returns false both when there is no process and when the process does not release the id, which
// lets UnPreLoadResources try the next process.
bool UnLockIfHeld(const std::shared_ptr<LoadProcess>& process, int32_t id) {
    return process != nullptr && process->UnLockResource(id);
}

}  // namespace

// The preload before a map change -------------------------------------------------------------------------------------

void EngineBridge::PreLoadResource(std::span<const int32_t> displayIds, std::span<const int32_t> elementIds, bool lock,
                                   std::span<const std::string> soundNames) {
    // The process is created on first use and then reused, so later calls add to what is already
    // queued.
    if (m_newPreLoadProcess == nullptr) {
        m_newPreLoadProcess = std::make_shared<LoadProcess>();
    }
    m_newPreLoadProcess->m_bDone = false;  // An earlier call may have completed it.
    // Every resource goes in through this helper with the same count of 1 and the caller's lock
    // choice.
    const auto add = [&](int32_t id, const char* description) {
        m_newPreLoadProcess->AddNeedDownLoadResources(id, 1, lock, {}, description);
    };

    for (const int32_t id : ElementCombineSingleton::Inst->GetElementsNeedResIDs(elementIds)) {
        if (IsAvailableOrWarn(id, "预加载元素资源不存在,请检查是否在A包中, resID=")) {
            add(id, "跳地图预加载元素资源");
        }
    }
    for (const int32_t displayId : displayIds) {
        const DisplayConfigCsv::Row display = FindDisplayOrWarn(displayId);
        // Without a row there is no resource id to work from, so only this display is skipped.
        if (display == nullptr) {
            continue;
        }
        if (IsAvailableOrWarn(display->_uResID, "预加载形象资源不存在,请检查是否在A包中, 形象ID=" +
                                                    std::to_string(displayId) + ",resID=")) {
            add(display->_uResID, "跳地图预加载形象资源");
        }
        // Attachments are queued even if the display's own resource is unavailable. If resource
        // 100 is missing and the attachments are 7 and 8, there is a warning for 100, and 7 and 8
        // are still checked and added.
        for (const int32_t id : DefaultAttachments(*display)) {
            if (IsAvailableOrWarn(id, "预加载形象挂接物不存在, 请检查是否在A包中, resID = ")) {
                add(id, "跳地图预加载形象的预编辑挂接物的资源");
            }
        }
        // Animations are looked up by the display's resource id, not by its display id, and are
        // added without the availability check.
        for (const int32_t id : ObjectAnimationResidCsv::FindMainAnimations(display->_uResID)) {
            add(id, "");
        }
    }
    PreloadSounds(soundNames);
}

float EngineBridge::GetPreLoadProgress() {
    // With no process there is nothing to wait for, which counts as complete.
    return m_newPreLoadProcess != nullptr ? m_newPreLoadProcess->GetPercent() : 1;
}

void EngineBridge::UnLockResource(std::span<const uint32_t> roleHandles, std::span<const int32_t> displayIds,
                                  std::span<const int32_t> elementIds) {
    // Releases from m_newPreLoadProcess only; ids it does not hold are ignored.
    const auto unlock = [this](const std::vector<int32_t>& ids) {
        for (const int32_t id : ids) {
            UnLockIfHeld(m_newPreLoadProcess, id);
        }
    };
    // The three sources of ids mirror those in PreLoadResource. A kind of resource added there
    // must be added here as well, or its lock is not released one by one.
    unlock(ElementCombineSingleton::Inst->GetElementsNeedResIDs(elementIds));
    for (const int32_t displayId : displayIds) {
        if (const DisplayConfigCsv::Row display = FindDisplayOrWarn(displayId)) {
            unlock({display->_uResID});
            unlock(DefaultAttachments(*display));
            unlock(ObjectAnimationResidCsv::FindMainAnimations(display->_uResID));
        }
    }
    for (const uint32_t handle : roleHandles) {
        if (const DisplayObjectQz* role = ObjectSingleton::Inst->GetDisplayObject(handle)) {
            // Role resources may have been locked by either process, so they go through the method
            // that tries both.
            UnPreLoadResources(role->GetNeededResID());
        } else {
            LDebug::Warning("PreLoadResource 无效的角色handle = ", handle, {}, 2);
        }
    }
    // Cleared last, because the unlocking above works through the process and needs its entries.
    if (m_newPreLoadProcess != nullptr) {
        m_newPreLoadProcess->Clear();
    }
}

// The preload with a callback -----------------------------------------------------------------------------------------

void EngineBridge::PreLoadResources(std::span<const int32_t> ids, bool lock, OnResLoaded loaded,
                                    runtime::Value userData) {
    // An empty request completes inside this call. It returns before any state is touched, so a
    // preload already under way keeps its callback.
    if (ids.empty()) {
        if (loaded) {
            loaded(userData);
        }
        return;
    }
    if (m_tryPreLoadProcess == nullptr) {
        m_tryPreLoadProcess = std::make_shared<LoadProcess>();
    }
    // The process holds one request at a time. A new call resets it and replaces the stored
    // callback and user data of a preload that has not finished.
    m_tryPreLoadProcess->ResetLoadProcess();
    m_PreLoadProcessDownLoad = std::move(loaded);
    m_preLoadUserData = std::move(userData);
    m_PreLoadProcessLoading = true;
    for (const int32_t id : ids) {
        // Missing resources are left out with a warning and do not hold up the callback. If none
        // of the ids is available, nothing is queued and the next poll can report completion.
        if (IsAvailableOrWarn(id, "预加载资源不存在,请检查是否在A包中, resID=")) {
            m_tryPreLoadProcess->AddNeedDownLoadResources(id, 2, lock, 1, "");
        }
    }
}

void EngineBridge::PreLoadElementsResource(std::span<const int32_t> elementIds, bool lock, OnResLoaded loaded,
                                           runtime::Value userData) {
    PreLoadResources(ElementCombineSingleton::Inst->GetElementsNeedResIDs(elementIds), lock, std::move(loaded),
                     std::move(userData));
}

void EngineBridge::UnPreLoadResources(std::span<const int32_t> ids) {
    for (const int32_t id : ids) {
        // The second process is tried only if the first released nothing, so each id in the list
        // gives up a lock in at most one process.
        if (!UnLockIfHeld(m_tryPreLoadProcess, id)) {
            UnLockIfHeld(m_newPreLoadProcess, id);
        }
    }
}

void EngineBridge::UnLockPreLoadElementsResource(std::span<const int32_t> elementIds) {
    UnPreLoadResources(ElementCombineSingleton::Inst->GetElementsNeedResIDs(elementIds));
}

// Availability --------------------------------------------------------------------------------------------------------

bool EngineBridge::HasResource(int32_t id) const {
    return ResourceSingleton::Inst->HasResource(id);
}

bool EngineBridge::HasResourceByDisplayId(int32_t displayId) const {
    const DisplayConfigCsv::Row display = DisplayConfigCsv::FindDisplay(displayId);
    // The display's own resource is tested first, and all default attachments must be present too.
    // A display without attachments depends on its own resource alone.
    return display != nullptr && HasResource(display->_uResID) &&
           std::ranges::all_of(DefaultAttachments(*display), [this](int32_t id) { return HasResource(id); });
}

bool EngineBridge::HasResourceBySceneId(int32_t mapId) const {
    const auto table = CsvWrapperManager::Inst->GetCsv<MapCsv>(eAllCSV::eMap);
    // A table that is not loaded is treated like an unknown map, and both give false.
    const MapCsv::Row map = table != nullptr ? table->GetMapCsv(mapId) : nullptr;
    return map != nullptr && HasResource(map->uSceneCfgResID);
}

int32_t EngineBridge::GetResIDByAttachName(const std::string& name) const {
    return ResourceSingleton::Inst->GetResIDByAttachName(name);
}

bool EngineBridge::IsUIDataLoaded() const {
    return ResourceSingleton::Inst->IsUIDataLoaded();
}

float EngineBridge::GetUIDataLoadProgress() const {
    return ResourceSingleton::Inst->GetUIDataLoadProgress();
}

}  // namespace LightQz
