#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "runtime/core/Delegate.h"
#include "runtime/scene/Component.h"

namespace runtime {
class ScreenButton;
class ScreenText;
}  // namespace runtime

namespace ZUroz {

using FirstAlertCallback = runtime::Delegate<void()>;

/// The modal dialog of the start-up, in which a failed step shows its error and offers a retry. It belongs to the
/// loading screen's node and needs neither the engine nor Lua.
class FirstAlert : public runtime::Behaviour {
public:
    /// The open dialog, or null.
    static inline FirstAlert* Instance = nullptr;

    /// Shows a dialog in place of the open one. Without `onCancel` there is no Cancel button. Unless `autoTime` is 0,
    /// OK is pressed after so many seconds. The callbacks run after the dialog has closed, so they may show another.
    static void Show(std::string_view content, FirstAlertCallback onOk, FirstAlertCallback onCancel = {},
                     std::string_view title = "Notice", std::string_view okStr = "Confirm",
                     std::string_view cancelStr = "Cancel", int32_t autoTime = 0);
    static void Close();

    /// Whether the dialog closes by itself.
    bool HasCountdown() const { return autoCloseTime > 0; }

    void OnOkBtnClick() { CloseAndCall(onOkCallback); }
    void OnCancelBtnClick() { CloseAndCall(onCancelCallback); }

    static void Describe(runtime::TypeInfo<FirstAlert>& type);

    runtime::Ref<runtime::ScreenText> lab_content, lab_title, lab_ok_text, lab_cancel_text;
    runtime::Ref<runtime::ScreenButton> btn_ok, btn_cancel;

private:
    static FirstAlert& Create();
    static void CloseAndCall(FirstAlertCallback callback);
    void Wake() override;
    void OnNodeDestroyed() override;
    void ShowCountdown();
    void AutoOkClickHandle();

    FirstAlertCallback onOkCallback, onCancelCallback;
    int32_t autoCloseTime = 0;  // the seconds until OK is pressed
    std::string okShowStr;      // the caption of OK without the countdown
};

}  // namespace ZUroz
