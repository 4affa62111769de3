#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "app/startup/InitProcessStep.h"

namespace runtime {
class WebRequest;
}

namespace ZUroz {

/// The start-up step that downloads a newer code module, verifies its signature, stores it in two places and restarts
/// the application. After a download it never finishes. The module is only stored: this client does not run it.
class DllHotLoaderStep : public InitProcessStep {
public:
    static constexpr int32_t ErrorCodeDllHead = 1001, ErrorCodeDll = 1002, ErrorCodeDllSave = 1003;

    DllHotLoaderStep() : InitProcessStep(eInitStep::DllHotLoaderStep, {eInitStep::StartConfigStep}) {}
    void Start() override;

private:
    void ReqDllHeadInfo();
    /// Asks up to three resource servers for the module's size in bytes, and blocks for `sizeMilliseconds` at most for
    /// each.
    std::optional<int64_t> RequestSize();
    void OnOk();
    void Download();
    void LoadDll(runtime::WebRequest& request);

    static constexpr int32_t kMaxSizeMilliseconds = 8000;

    std::string dllUrl;
    int32_t sizeMilliseconds = 1000;  // doubled for each retry, or a slow line would never get past it
    int32_t downloadTimes = 0;
};

}  // namespace ZUroz
