/*
 * Loads cut files, turns them into cached timelines and answers those who wait for them. A request
 * enters m_mapLoadingCutRes; when the file ends, OnCutFileEnded moves the cut to m_mapCS, reports
 * it to the chain's check and starts loading its resources. Preloads leave their callbacks on the
 * resource that FindLoadingCut returns, or are answered at once if it returns null. A file load is
 * kept as long as a preload or the chain needs it.
 */
#include <unordered_set>
#include <utility>
#include <vector>

#include "cutscenes/data/CutSceneLog.h"
#include "cutscenes/player/CutScenes.h"
#include "cutscenes/player/CutScenesResource.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "data/csv/CsvWrapperManager.h"
#include "objects/tables/CutSceneCsv.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Numbers.h"

// Plays, inspections and preloads share one load of a cut's file and one timeline.

namespace LightQz {
namespace {

/// In kilobytes.
constexpr float kPreloadSizeToWarnAt = 15360;

std::shared_ptr<CutSceneCsv> CutCsv() {
    auto table = CsvWrapperManager::Inst->GetCsv<CutSceneCsv>(eAllCSV::eCutSceneInfo);
    if (table == nullptr) {
        LDebug::Error("CutScenesSingleton() 没有找到 CutSceneCsv！");
    }
    return table;
}

}  // namespace

// Returns 0 if the table is missing. Callers treat 0 as an unknown cut, so a missing table makes
// names unknown instead of failing.
int32_t CutScenesSingleton::ResIDOf(const std::string& cutName) {
    const std::shared_ptr<CutSceneCsv> table = CutCsv();
    return table != nullptr ? table->GetResIdByName(cutName) : 0;
}

std::shared_ptr<CutScenes> CutScenesSingleton::FindTimeline(int32_t resID) const {
    const std::shared_ptr<CutScenes>* cached = m_mapCS.Find(resID);
    return cached != nullptr ? *cached : nullptr;
}

void CutScenesSingleton::RequestCutFile(int32_t resID, bool isPreload) {
    // Must be read before the indexing below, which inserts the entry.
    const bool isNew = !m_mapLoadingCutRes.Contains(resID);
    FileLoad& load = m_mapLoadingCutRes[resID];
    // The mark is only ever raised here, so a chain's request cannot turn a running preload into a
    // load that DropFileLoads may release. A joining request does not change the weight of the
    // first one.
    load.isPreload = load.isPreload || isPreload;
    if (isNew) {
        load.file.Request(
            resID, [this, resID](bool loaded) { OnCutFileEnded(resID, loaded); },
            isPreload ? ResInfo::kMostUrgentWeight : 2);
    }
}

void CutScenesSingleton::OnCutFileEnded(int32_t resID, bool loaded) {
    // The use is moved out before its entry is removed, so that the resource stays held until the
    // timeline takes it over.
    ResourceUse use = std::move(m_mapLoadingCutRes.At(resID).file);
    m_mapLoadingCutRes.Remove(resID);
    const auto file = std::dynamic_pointer_cast<CutScenesResource>(use.Get());
    if (!loaded || file == nullptr) {
        LDebug::Error("CutScenesSingleton 不是有效的剧情资源 resID = " + std::to_string(resID));
        OnCutInspected(resID, false);
        if (file != nullptr) {
            file->AnswerWaiting();
        }
        return;
    }
    const auto timeline = std::make_shared<CutScenes>(file, std::move(use));
    m_mapCS.Set(resID, timeline);
    timeline->CheckExistenceOfAllRes();
    OnCutInspected(resID, timeline->ActivePermition());
    // A file can end while its own play is being stopped. The timeline is then cached but not made
    // current.
    if (mPlay && mPlay->resID == resID && m_curCutScene == nullptr && !mbInEndCallback) {
        m_curCutScene = timeline;
        timeline->Init(mPlay->context);
    }
    timeline->LoadAllResource();  // This comes last, because it may call the callbacks of plays and preloads.
}

// A cut loads in two stages, first its file and then the resources of its timeline. The same
// resource object keeps the callbacks through both.
std::shared_ptr<CutScenesResource> CutScenesSingleton::FindLoadingCut(int32_t resID) const {
    if (const FileLoad* load = m_mapLoadingCutRes.Find(resID)) {
        return std::dynamic_pointer_cast<CutScenesResource>(load->file.Get());
    }
    const std::shared_ptr<CutScenes> timeline = FindTimeline(resID);
    return timeline != nullptr && !timeline->HasLoadEnded() ? timeline->CutResource() : nullptr;
}

bool CutScenesSingleton::IsAwaited(int32_t resID) const {
    return mResInspectionGroup.contains(resID) || (mPlay && mPlay->resID == resID);
}

// IsAwaited is asked before the id is erased, because it looks in the group. A loss is final for
// the check: if 12 of the group {10, 12} fails, the later success of 10 empties the group but
// leaves eSomeLost.
void CutScenesSingleton::OnCutInspected(int32_t resID, bool playable) {
    if (!playable && IsAwaited(resID)) {
        mCheckResult = eCutSceneResInspectionResult::eSomeLost;
    }
    if (mResInspectionGroup.erase(resID) != 0 && mResInspectionGroup.empty() &&
        mCheckResult == eCutSceneResInspectionResult::eChecking) {
        mCheckResult = eCutSceneResInspectionResult::eAllExist;
    }
}

void CutScenesSingleton::DropFileLoads() {
    for (auto entry = m_mapLoadingCutRes.begin(); entry != m_mapLoadingCutRes.end();) {
        // The iterator moves on before its entry may be removed.
        const auto& [resID, load] = *entry++;
        if (!load.isPreload && !IsAwaited(resID)) {
            m_mapLoadingCutRes.Remove(resID);
        }
    }
}

// The caller must hold its own pointer, since a reference into m_mapCS would die with the entry.
// The comparison leaves a newer timeline with the same id in the map.
void CutScenesSingleton::DestroyTimeline(const std::shared_ptr<CutScenes>& timeline) {
    if (FindTimeline(timeline->ID()) == timeline) {
        m_mapCS.Remove(timeline->ID());
    }
    timeline->Destroy();
}

void CutScenesSingleton::LoadCutSceneResource(const std::string& cutName, luaBridge::CallbackId callbackID,
                                              OnCutSceneResLoaded callback, std::shared_ptr<CutListLoadResInfo> group) {
    const int32_t resID = ResIDOf(cutName);
    if (resID == 0) {
        CutSceneWarning("CutScenesSingleton.LoadCutSceneResource CutSceneInfo.csv 中没有该剧情的资源ID：" + cutName);
    } else if (FindTimeline(resID) == nullptr) {
        RequestCutFile(resID, true);
    }
    // Asked after the request, because the file may already have ended by now. Unknown cuts,
    // failed files and finished cuts give null and are answered below.
    if (const auto loading = FindLoadingCut(resID)) {
        loading->AddWaiting(std::move(callback), callbackID, std::move(group));
        return;
    }
    if (callback) {
        callback(cutName, callbackID);
    }
    if (group != nullptr) {
        group->CountOne();
    }
}

void CutScenesSingleton::LoadCutSceneListResource(std::span<const std::string> cutNames,
                                                  luaBridge::CallbackId callbackID, OnCutSceneResLoaded callback) {
    // An empty list is not answered: the callback is not called.
    if (cutNames.empty()) {
        CutSceneWarning("CutSceneSingleton.LoadCutSceneListResource List 为空！");
        return;
    }
    // Repeated names are dropped first, because cuts that are ready count at once.
    std::vector<std::string> names;
    std::unordered_set<std::string> seen;
    for (const std::string& name : cutNames) {
        if (seen.insert(name).second) {
            names.push_back(name);
        } else {
            LDebug::Log("CutScenesSingleton.LoadCutSceneListResource 重复的剧情名称：", name);
        }
    }
    // The names "a", "b", "a" give a count of 2, matching the two loads below. Those pass no
    // callback of their own and report through the group.
    const auto group = std::make_shared<CutListLoadResInfo>(
        CutListLoadResInfo{std::move(callback), callbackID, static_cast<int32_t>(names.size())});
    const std::shared_ptr<CutSceneCsv> table = CutCsv();
    float size = 0;
    for (const std::string& name : names) {
        LoadCutSceneResource(name, callbackID, {}, group);
        if (const auto row = table != nullptr ? table->Find(name) : nullptr) {
            size += row->totalResSize;
            // The sum grows with the list: 8000 and 8000 make 16000, which exceeds 15360, so the
            // second name warns, as would any after it. Loading goes on regardless.
            if (size > kPreloadSizeToWarnAt) {
                CutSceneWarning(name + " 剧情列表的资源大小超过限制(15MB). " + runtime::ToText(size));
            }
        }
    }
}

bool CutScenesSingleton::IsPreloading(const std::string& cutName) const {
    const auto loading = FindLoadingCut(ResIDOf(cutName));
    return loading != nullptr && loading->HasWaiting();
}

void CutScenesSingleton::DestoryCutSceneResource(const std::string& cutName) {
    const int32_t resID = ResIDOf(cutName);
    if (FileLoad* load = m_mapLoadingCutRes.Find(resID)) {
        load->isPreload = false;
    }
    // The callbacks are cleared before Stop, which would otherwise answer the cancelled preloads
    // when it destroys the timeline.
    if (const auto loading = FindLoadingCut(resID)) {
        loading->ClearWaiting();
    }
    if (mPlay && mPlay->resID == resID && !mbInEndCallback) {
        Stop(true);
    } else if (const std::shared_ptr<CutScenes> timeline = FindTimeline(resID)) {
        DestroyTimeline(timeline);
    }
    // A file that the chain still awaits survives this, although its preload has been cancelled.
    DropFileLoads();
}

void CutScenesSingleton::DestoryCutSceneListResource(std::span<const std::string> cutNames) {
    for (const std::string& name : cutNames) {
        DestoryCutSceneResource(name);
    }
}

}  // namespace LightQz
