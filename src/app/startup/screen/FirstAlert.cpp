/*
 * Shows one modal dialog at a time and runs a callback once the user or a countdown has answered
 * it. Show has Create replace the open dialog, then fills in the captions, places the buttons and
 * stores the callbacks in the new one. A press of either button and the last tick of the countdown
 * all end in CloseAndCall. The static Instance links these steps: Create sets it, Close reads it
 * and OnNodeDestroyed clears it.
 */
#include "app/startup/screen/FirstAlert.h"

#include "app/startup/FirstMeet.h"
#include "app/startup/screen/StartUpTemplates.h"
#include "runtime/core/Numbers.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"
#include "runtime/screen/ScreenButton.h"
#include "runtime/screen/ScreenText.h"

namespace ZUroz {

static const runtime::Described<FirstAlert> describedFirstAlert;

void FirstAlert::Show(std::string_view content, FirstAlertCallback onOk, FirstAlertCallback onCancel,
                      std::string_view title, std::string_view okStr, std::string_view cancelStr, int32_t autoTime) {
    FirstAlert& dialog = Create();
    dialog.okShowStr = okStr;
    dialog.lab_title->text = title;
    dialog.lab_content->text = content;
    dialog.lab_ok_text->text = okStr;
    dialog.lab_cancel_text->text = cancelStr;

    const bool canCancel = static_cast<bool>(onCancel);
    dialog.btn_cancel->GetNode().SetActive(canCancel);
    // The template puts Cancel at x = -139, so OK goes to 139 beside it, or to the middle when it
    // stands alone.
    dialog.btn_ok->Transform().SetLocalPosition({canCancel ? 139.0f : 0.0f, -100, 0});
    dialog.onOkCallback = std::move(onOk);
    dialog.onCancelCallback = std::move(onCancel);

    if (autoTime != 0) {
        dialog.autoCloseTime = autoTime;
        dialog.ShowCountdown();
        runtime::CallLater(&dialog, 1, runtime::Bind<&FirstAlert::AutoOkClickHandle>(&dialog), 1);
    }
}

FirstAlert& FirstAlert::Create() {
    Close();
    runtime::Node& parent = FirstMeet::Instance().GetNode();
    runtime::Node& node = StartUpTemplates::MakeDialog();
    node.SetParent(&parent, runtime::Keep::Local);
    Instance = node.Get<FirstAlert>();
    return *Instance;
}

void FirstAlert::Close() {
    if (Instance != nullptr) {
        runtime::Destroy(&Instance->GetNode());  // This also ends the countdown.
    }
}

// Takes the callback by value, because Close destroys the dialog that holds the original.
void FirstAlert::CloseAndCall(FirstAlertCallback callback) {
    Close();
    if (callback) {
        callback();
    }
}

void FirstAlert::Wake() {
    btn_ok->onClick.Add(runtime::Bind<&FirstAlert::OnOkBtnClick>(this));
    btn_cancel->onClick.Add(runtime::Bind<&FirstAlert::OnCancelBtnClick>(this));
}

void FirstAlert::OnNodeDestroyed() {
    // A newer dialog may already be in Instance, and then it has to stay there.
    if (Instance == this) {
        Instance = nullptr;
    }
}

void FirstAlert::ShowCountdown() {
    lab_ok_text->text = okShowStr + "（" + runtime::ToText(autoCloseTime) + "）";
}

void FirstAlert::AutoOkClickHandle() {
    --autoCloseTime;
    ShowCountdown();
    // An autoTime of 3 shows 3, 2, 1 and 0, and the tick that reaches 0 presses OK.
    if (autoCloseTime <= 0) {
        OnOkBtnClick();
    }
}

void FirstAlert::Describe(runtime::TypeInfo<FirstAlert>& type) {
    type.Name("ZUroz.Main.FirstAlert")
        .Base<runtime::Behaviour>()
        .Field("lab_content", &FirstAlert::lab_content)
        .Field("lab_title", &FirstAlert::lab_title)
        .Field("lab_ok_text", &FirstAlert::lab_ok_text)
        .Field("lab_cancel_text", &FirstAlert::lab_cancel_text)
        .Field("btn_ok", &FirstAlert::btn_ok)
        .Field("btn_cancel", &FirstAlert::btn_cancel);
}

}  // namespace ZUroz
