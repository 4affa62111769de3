/*
 * Forwards cut scene control to CutScenesSingleton, from playback and queries to the loading and
 * destruction of resources. The bridge keeps no cut scene state here, so the singleton must exist
 * before any of these calls. Names are passed by reference, while contexts and callbacks are moved
 * on.
 */
#include <utility>

#include "bridge/EngineBridge.h"
#include "cutscenes/player/CutScenesSingleton.h"

namespace LightQz {

// The shared context is taken by value and moved, so the caller gives up ownership only if it
// moves its own pointer in.
void EngineBridge::ActiveCutScenes(const std::string& cutName, std::shared_ptr<CutSceneContext> context) {
    CutScenesSingleton::Inst->ActiveCutScenes(cutName, std::move(context));
}

int32_t EngineBridge::ActiveCutSceneResult() const {
    return CutScenesSingleton::Inst->GetCheckResult();
}

void EngineBridge::JumpToCut(const std::string& cutName, std::shared_ptr<CutSceneContext> context) {
    CutScenesSingleton::Inst->JumpToCut(cutName, std::move(context));
}

void EngineBridge::StopCutScene(bool stopSucceedingCut) {
    CutScenesSingleton::Inst->Stop(stopSucceedingCut);
}

// Registers the follow-up cut with its own context; StopCutScene decides through its flag whether
// that cut is stopped too.
void EngineBridge::SetSucceedingCut(const std::string& cutName, std::shared_ptr<CutSceneContext> context) {
    CutScenesSingleton::Inst->SetSucceedingCut(cutName, std::move(context));
}

void EngineBridge::PauseCutScene() {
    CutScenesSingleton::Inst->Pause();
}

void EngineBridge::ResumeCutScene() {
    CutScenesSingleton::Inst->Resume();
}

bool EngineBridge::IsInCutSceneMode() const {
    return CutScenesSingleton::Inst->IsInCutSceneMode();
}

// The callback id and the native callback travel together, and neither is checked or called here.
void EngineBridge::LoadCutSceneResource(const std::string& cutName, luaBridge::CallbackId callbackID,
                                        OnCutSceneResLoaded callback) {
    CutScenesSingleton::Inst->LoadCutSceneResource(cutName, callbackID, std::move(callback));
}

void EngineBridge::LoadCutSceneListResource(const std::vector<std::string>& cutNames, luaBridge::CallbackId callbackID,
                                            OnCutSceneResLoaded callback) {
    CutScenesSingleton::Inst->LoadCutSceneListResource(cutNames, callbackID, std::move(callback));
}

void EngineBridge::DestoryCutSceneResource(const std::string& cutName) {
    CutScenesSingleton::Inst->DestoryCutSceneResource(cutName);
}

void EngineBridge::DestoryCutSceneListResource(const std::vector<std::string>& cutNames) {
    CutScenesSingleton::Inst->DestoryCutSceneListResource(cutNames);
}

}  // namespace LightQz
