#include "cutscenes/player/CutScenesResource.h"

#include <utility>

#include "cutscenes/data/CutSceneData.h"
#include "data/stream/RuvoStream.h"
#include "objects/sound/SoundSingleton.h"
#include "runtime/core/Log.h"

namespace LightQz {

bool CutScenesResource::LoadCustom() {
    if (!HasData()) {
        return false;
    }
    try {
        auto data = std::make_shared<CutSceneData>();
        data->Load(*m_Streamdata);
        mCutSceneData = std::move(data);
    } catch (const runtime::Error&) {
        runtime::Log::Caught("Loading " + name());
    }
    SetStream(nullptr);
    return IsLoaded();
}

void CutScenesResource::AddWaiting(OnCutSceneResLoaded callback, luaBridge::CallbackId callbackID,
                                   std::shared_ptr<CutListLoadResInfo> group) {
    if (callback) {
        mListOnResLoaded.push_back({std::move(callback), callbackID});
    }
    if (group != nullptr) {
        mListGroupCutInfo.push_back(std::move(group));
    }
}

void CutScenesResource::ClearWaiting() {
    mListOnResLoaded.clear();
    mListGroupCutInfo.clear();
}

void CutScenesResource::OnNeededResourcesEnded() {
    if (!std::exchange(mbSoundsPreloaded, true)) {
        for (const std::string& sound : mCutSceneData->GetAllCutSceneSounds()) {
            SoundSingleton::Inst->PreloadSound(sound);
        }
    }
    AnswerWaiting();
}

void CutScenesResource::AnswerWaiting() {
    // The callbacks may preload or release this cut.
    const std::string cutName = GetOrgName();
    const auto callbacks = std::exchange(mListOnResLoaded, {});
    const auto groups = std::exchange(mListGroupCutInfo, {});
    for (const Waiting& waiting : callbacks) {
        waiting.callback(cutName, waiting.callbackID);
    }
    for (const auto& group : groups) {
        group->CountOne();
    }
}

void CutScenesResource::_DestoryRes() {
    SoundSingleton* sounds = SoundSingleton::Inst;
    if (std::exchange(mbSoundsPreloaded, false) && sounds != nullptr && sounds->GetSoundCollection() != nullptr) {
        for (const std::string& sound : mCutSceneData->GetAllCutSceneSounds()) {
            sounds->UnloadSound(sound);
        }
    }
    mCutSceneData = nullptr;
    ClearWaiting();
}

}  // namespace LightQz
