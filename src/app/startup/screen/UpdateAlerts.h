#pragma once

#include <cstdint>

#include "app/startup/screen/FirstAlert.h"

namespace ZUroz {

/// The dialogs that the update steps share. `code` is the error code that the player sees.
class UpdateAlerts {
public:
    /// Ends the loader's download and offers a new attempt.
    static void ShowNetworkError(int32_t code, FirstAlertCallback retry);
    /// Both buttons quit the application.
    static void ShowStorageError(int32_t code);
    /// Calls `download`, but asks the player first if the size is large and there is no Wi-Fi. Cancel quits.
    static void ConfirmDownload(int64_t bytes, FirstAlertCallback download);
};

}  // namespace ZUroz
