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

int32_t CutScenesSingleton::ResIDOf(const std::string& cutName) {
    const std::shared_ptr<CutSceneCsv> table = CutCsv();
    return table != nullptr ? table->GetResIdByName(cutName) : 0;
}

std::shared_ptr<CutScenes> CutScenesSingleton::FindTimeline(int32_t resID) const {
    const std::shared_ptr<CutScenes>* cached = m_mapCS.Find(resID);
    return cached != nullptr ? *cached : nullptr;
}

CutScenesSingleton::FileLoad* CutScenesSingleton::RequestCutFile(int32_t resID, int32_t weight) {
    if (FileLoad* load = m_mapLoadingCutRes.Find(resID)) {
        return load;
    }
    ResourceSingleton& resources = *ResourceSingleton::Inst;
    const std::shared_ptr<Resource> resource = resources.LoadResourceByID(resID, {}, weight);
    auto file = std::dynamic_pointer_cast<CutScenesResource>(resource);
    if (file == nullptr) {
        LDebug::Error("CutScenesSingleton 不是有效的剧情资源 resID = " + std::to_string(resID));
        resources.UnLoadResource(resource);
        return nullptr;
    }
    if (!file->IsLoaded()) {
        file->AddEvent(runtime::Bind<&CutScenesSingleton::OnLoaded>(this));
    }
    return &(m_mapLoadingCutRes[resID] = {std::move(file)});
}

void CutScenesSingleton::BuildIfLoaded(int32_t resID) {
    if (Resource& file = *m_mapLoadingCutRes.At(resID).resource; file.IsLoaded()) {
        OnLoaded(file);
    }
}

void CutScenesSingleton::OnLoaded(Resource& resource) {
    const int32_t resID = resource.ResID();
    const auto timeline = std::make_shared<CutScenes>(m_mapLoadingCutRes.At(resID).resource);
    m_mapLoadingCutRes.Remove(resID);
    m_mapCS.Set(resID, timeline);
    timeline->CheckExistenceOfAllRes();
    OnCutInspected(resID, timeline->ActivePermition());
    if (mPlay && mPlay->resID == resID && m_curCutScene == nullptr && !mbInEndCallback) {
        m_curCutScene = timeline;
        timeline->Init(mPlay->context);
    }
    timeline->LoadAllResource();  // This comes last, because it may call the callbacks of plays and preloads.
}

bool CutScenesSingleton::IsAwaited(int32_t resID) const {
    return mResInspectionGroup.contains(resID) || (mPlay && mPlay->resID == resID);
}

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
        const int32_t resID = entry->first;
        const FileLoad load = (entry++)->second;
        const bool failed = load.resource->HasFailed();
        if (failed) {
            OnCutInspected(resID, false);
        }
        if (failed || (!load.isPreload && !IsAwaited(resID))) {
            m_mapLoadingCutRes.Remove(resID);
            load.resource->ClearWaiting();
            ResourceSingleton::Inst->UnLoadResource(load.resource, runtime::Bind<&CutScenesSingleton::OnLoaded>(this));
        }
    }
}

void CutScenesSingleton::DestroyTimeline(const std::shared_ptr<CutScenes>& timeline) {
    if (FindTimeline(timeline->ID()) == timeline) {
        m_mapCS.Remove(timeline->ID());
    }
    timeline->Destroy();
}

void CutScenesSingleton::LoadCutSceneResource(const std::string& cutName, int32_t callbackID,
                                              OnCutSceneResLoaded callback, std::shared_ptr<CutListLoadResInfo> group) {
    const int32_t resID = ResIDOf(cutName);
    if (resID == 0) {
        CutSceneWarning("CutScenesSingleton.LoadCutSceneResource CutSceneInfo.csv 中没有该剧情的资源ID：" + cutName);
        return;
    }
    const std::shared_ptr<CutScenes> cached = FindTimeline(resID);
    if (cached == nullptr) {
        if (FileLoad* load = RequestCutFile(resID, ResInfo::kMostUrgentWeight)) {
            load->isPreload = true;
            load->resource->AddWaiting(std::move(callback), callbackID, std::move(group));
            BuildIfLoaded(resID);
        }
    } else if (!cached->IsAllResLoaded()) {
        cached->CutResource().AddWaiting(std::move(callback), callbackID, std::move(group));
    } else {
        if (callback) {
            callback(cutName, callbackID);
        }
        if (group != nullptr) {
            group->CountOne();
        }
    }
}

void CutScenesSingleton::LoadCutSceneListResource(std::span<const std::string> cutNames, int32_t callbackID,
                                                  OnCutSceneResLoaded callback) {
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
    const auto group = std::make_shared<CutListLoadResInfo>(
        CutListLoadResInfo{std::move(callback), callbackID, static_cast<int32_t>(names.size())});
    const std::shared_ptr<CutSceneCsv> table = CutCsv();
    float size = 0;
    for (const std::string& name : names) {
        LoadCutSceneResource(name, callbackID, {}, group);
        if (const auto row = table != nullptr ? table->Find(name) : nullptr) {
            size += row->totalResSize;
            if (size > kPreloadSizeToWarnAt) {
                CutSceneWarning(name + " 剧情列表的资源大小超过限制(15MB). " + runtime::ToText(size));
            }
        }
    }
}

void CutScenesSingleton::DestoryCutSceneResource(const std::string& cutName) {
    const int32_t resID = ResIDOf(cutName);
    if (FileLoad* load = m_mapLoadingCutRes.Find(resID)) {
        load->isPreload = false;
        load->resource->ClearWaiting();
    }
    if (mPlay && mPlay->resID == resID && !mbInEndCallback) {
        Stop(true);
    } else if (const std::shared_ptr<CutScenes> timeline = FindTimeline(resID)) {
        timeline->CutResource().ClearWaiting();
        DestroyTimeline(timeline);
    }
    DropFileLoads();
}

void CutScenesSingleton::DestoryCutSceneListResource(std::span<const std::string> cutNames) {
    for (const std::string& name : cutNames) {
        DestoryCutSceneResource(name);
    }
}

}  // namespace LightQz
