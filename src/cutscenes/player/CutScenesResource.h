#pragma once

#include <memory>
#include <vector>

#include "cutscenes/player/CutSceneContext.h"
#include "resources/core/ResourceManager.h"

namespace LightQz {

class CutSceneData;

/// A cut-scene file. It parses the file into a `CutSceneData`, which all timelines of the cut share, and keeps the
/// callbacks of the preloads that wait for the cut.
class CutScenesResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    bool IsLoaded() const override { return mCutSceneData != nullptr; }
    /// Returns false for a damaged file. A file that is too new loads as an empty cut, so that its callbacks come.
    bool LoadCustom() override;
    /// The timeline loads what the cut needs.
    std::vector<int32_t> GetNeedResources() override { return {}; }

    const std::shared_ptr<CutSceneData>& Data() const { return mCutSceneData; }

    /// Both the callback and the group may be null.
    void AddWaiting(OnCutSceneResLoaded callback, luaBridge::CallbackId callbackID,
                    std::shared_ptr<CutListLoadResInfo> group);
    bool HasWaiting() const { return !mListOnResLoaded.empty() || !mListGroupCutInfo.empty(); }
    void ClearWaiting();
    /// Calls back the waiting preloads, which also learn of a cut that cannot be played in this way.
    void AnswerWaiting();
    /// Called by a timeline when all resources of the cut have loaded or failed. It preloads the cut's sounds and
    /// answers the waiting preloads.
    void OnNeededResourcesEnded();

protected:
    void _DestoryRes() override;

private:
    struct Waiting {
        OnCutSceneResLoaded callback;
        luaBridge::CallbackId callbackID;
    };

    std::shared_ptr<CutSceneData> mCutSceneData;
    std::vector<Waiting> mListOnResLoaded;
    std::vector<std::shared_ptr<CutListLoadResInfo>> mListGroupCutInfo;
    bool mbSoundsPreloaded = false;
};

class CutScenesResourceManager : public ResourceManagerOf<CutScenesResource> {
public:
    CutScenesResourceManager() : ResourceManagerOf(eResType::eCutScene, "cutscenes", AutoUnload::Yes) {}
};

}  // namespace LightQz
