#pragma once

#include <cstdint>
#include <string>

#include "app/startup/InitProcessStep.h"

// The steps of the first start that use the version service.

namespace ZUroz {

/// Brings the resources to the version of the start configuration, and passes while it downloads. After an error a
/// dialog offers to read the versions again and start again with the check. Sizes are in kilobytes.
class ResHotLoaderStep : public InitProcessStep {
public:
    ResHotLoaderStep()
        : InitProcessStep(eInitStep::ResHotLoaderStep, {eInitStep::InitEngineStep, eInitStep::StartConfigStep}) {}
    void Start() override;

    /// Shows the progress on the loading screen. `progressType` is one of the `TYPE_` constants of `VersionManager`.
    void OnResUpdateProgressHandler(int32_t progressType, float progress, int32_t size, float speed);

private:
    void DoCheck();
    void OnCheckResUpdateHandler(bool needUpdate, int32_t resVersion, int32_t size);
    void OnOk();
    void OnHotLoadOver();
    void OnResUpdateError(const std::string& error);
    void ReadVersionsAgain();
    void OnVersionsRead();

    int32_t new_res_version = 0;
    double checkTime = 0;
    bool bForceDownLoadResA = false;  // The package lacks the base resources, and they are missing or damaged here.
    int32_t downloadTimes = 0;        // The step passes with its first download.
    double _lastUpdateTime = 0;
};

/// Finds out whether the extra pack of a split build is still missing, for `ExtraPackageLoaderController`.
class CheckExtraPackageStep : public InitProcessStep {
public:
    CheckExtraPackageStep() : InitProcessStep(eInitStep::CheckExtraPackageStep, {eInitStep::ResHotLoaderStep}) {}
    void Start() override;

private:
    void OnCheckResUpdate(bool needed, int32_t resVersion, int32_t size, int32_t downloadedSize);
};

}  // namespace ZUroz
