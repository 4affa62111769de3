/*
 * Words the update steps' messages and hands them to `FirstAlert` together with the callbacks for
 * its buttons. Callers supply the work that a button starts, while quitting goes to the frame
 * loop.
 */
#include "app/startup/screen/UpdateAlerts.h"

#include "app/startup/FirstMeet.h"
#include "host/config/BuildConfig.h"
#include "runtime/core/Numbers.h"
#include "runtime/frame/FrameLoop.h"

namespace ZUroz {

void UpdateAlerts::ShowNetworkError(int32_t code, FirstAlertCallback retry) {
    // The failed download is ended before the player can press the button that runs `retry`.
    FirstMeet::Instance().ClearLoader();
    FirstAlert::Show("Internet error. Verify internet connection and try again. error code：" + runtime::ToText(code),
                     std::move(retry), {}, "Notice", "Try again");
}

void UpdateAlerts::ShowStorageError(int32_t code) {
    const FirstAlertCallback QuitGame = &runtime::FrameLoop::Quit;
    FirstAlert::Show(
        "Failure to download Cache file. Please make sure you have enough storage space and the relevant permissions. "
        "error code：" +
            runtime::ToText(code),
        QuitGame, QuitGame);
}

void UpdateAlerts::ConfirmDownload(int64_t bytes, FirstAlertCallback download) {
    // If there is no need to ask, `download` runs at once, before this method returns.
    if (!BuildConfig::IsAlertHotfix(bytes)) {
        download();
        return;
    }
    // The cast comes before the division and so keeps the fraction: 1572864 bytes are shown as
    // 1.50.
    const std::string megabytes = runtime::ToFixed(static_cast<double>(bytes) / (1024 * 1024), 2);
    FirstAlert::Show("New resources have been detected and need to be updated.\nResource size: <color=#00ff00>" +
                         megabytes + "M</color>\n We recommend a Wi-fi connection when downloading",
                     std::move(download), &runtime::FrameLoop::Quit);
}

}  // namespace ZUroz
