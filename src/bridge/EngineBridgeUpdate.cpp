/*
 * Passes the update requests of the engine facade to VersionManager, which does the work and holds
 * its state. There are separate calls for the application, the resources, one language and the
 * extra resources, and starting is separate from checking. Results come back through the callbacks
 * given with each request. The version service is among the common services, so these calls are
 * possible only after those have been created.
 */
#include <utility>

#include "bridge/EngineBridge.h"
#include "resources/update/VersionManager.h"

namespace LightQz {

void EngineBridge::CheckAppUpdate(const OnCheckAppUpdate& callback) {
    VersionManager::Inst->CheckAppUpdate(callback);
}

void EngineBridge::CheckResUpdate(OnCheckResUpdate callback, const std::vector<std::string>& vResIDAndVersion,
                                  int32_t cdnTopVersion, bool forceDownLoadResA, OnResUpdateError onCheckError) {
    // The callbacks are taken by value and moved on, so the bridge keeps no copy and plays no part
    // in reporting the outcome.
    VersionManager::Inst->CheckResUpdate(std::move(callback), vResIDAndVersion, cdnTopVersion, forceDownLoadResA,
                                         std::move(onCheckError));
}

void EngineBridge::CheckMultiLanguageResUpdate(OnCheckResUpdate callback,
                                               const std::vector<std::string>& vResIDAndVersion, int32_t cdnTopVersion,
                                               OnResUpdateError onCheckError, const std::string& multiLanguage,
                                               int32_t curMultiLanguageVersion) {
    // The language and its current version travel with the request, so this check does not depend
    // on the language that the engine is using.
    VersionManager::Inst->CheckMultiLanguageResUpdate(std::move(callback), vResIDAndVersion, cdnTopVersion,
                                                      std::move(onCheckError), multiLanguage, curMultiLanguageVersion);
}

void EngineBridge::CheckExtraUpdate(int32_t v, OnCheckExtraResUpdate callback, int32_t cdnTopVersion) {
    VersionManager::Inst->CheckExtraUpdate(v, std::move(callback), cdnTopVersion);
}

void EngineBridge::StartResUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress,
                                  OnResUpdateError onError) {
    VersionManager::Inst->StartResUpdate(std::move(onSuccess), std::move(onProgress), std::move(onError));
}

void EngineBridge::StartMultiLanguageResUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress,
                                               OnResUpdateError onError) {
    VersionManager::Inst->StartMultiLanguageResUpdate(std::move(onSuccess), std::move(onProgress), std::move(onError));
}

void EngineBridge::StartExtraUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress,
                                    OnResUpdateError onError) {
    VersionManager::Inst->StartExtraUpdate(std::move(onSuccess), std::move(onProgress), std::move(onError));
}

// The caller's string goes through by reference, so any text in it comes from the version service,
// as does the returned result. RestartExtraUpdate works the same way.
bool EngineBridge::PauseExtraUpdate(std::string& errorStr) {
    return VersionManager::Inst->PauseExtraUpdate(errorStr);
}

bool EngineBridge::RestartExtraUpdate(std::string& errorStr) {
    return VersionManager::Inst->RestartExtraUpdate(errorStr);
}

}  // namespace LightQz
