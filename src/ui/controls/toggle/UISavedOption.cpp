#include "ui/controls/toggle/UISavedOption.h"

#include <algorithm>

#include "runtime/platform/Settings.h"
#include "ui/controls/bar/UIProgressBar.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/controls/toggle/UIToggle.h"
#include "ui/input/UICamera.h"

namespace LightQz {

static const runtime::Described<UISavedOption> describedUISavedOption;

using runtime::Bind;
using runtime::Settings;

void UISavedOption::Describe(runtime::TypeInfo<UISavedOption>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UISavedOption")
        .Base<StreamDataBehaviour>()
        .Field("keyName", &UISavedOption::keyName)
        .Message("SaveSelection", &UISavedOption::SaveSelection)
        .Message("SaveState", &UISavedOption::SaveState)
        .Message("SaveProgress", &UISavedOption::SaveProgress);
}

std::string UISavedOption::key() const {
    return keyName.empty() ? "Wgt State: " + GetNode().Name() : keyName;
}

void UISavedOption::Wake() {
    mList = GetNode().Get<UIPopupList>();
    mCheck = GetNode().Get<UIToggle>();
    mSlider = GetNode().Get<UIProgressBar>();
}

void UISavedOption::OnEnable() {
    if (mList) {
        EventDelegate::AddCallShot(mList->onChange, Bind<&UISavedOption::SaveSelection>(this),
                                   SelectCallbackId(s_DicPopListChange, &GetNode()), false);
        if (const std::string stored = Settings::Text(key()); !stored.empty()) {
            mList->SetValue(stored);
        }
    } else if (mCheck) {
        EventDelegate::AddCallShot(mCheck->onChange, Bind<&UISavedOption::SaveState>(this),
                                   SelectCallbackId(s_DicCheckChange, &GetNode()), false);
        if (Settings::Has(key())) {
            mCheck->Setvalue(Settings::Int(key()) != 0);
        }
    } else if (mSlider) {
        EventDelegate::AddCallShot(mSlider->onChange, Bind<&UISavedOption::SaveProgress>(this),
                                   SelectCallbackId(s_DicSliderChange, &GetNode()), false);
        mSlider->RegistonDragFinished(Bind<&UISavedOption::SaveReleased>(this));
        mSlider->SetValue(Settings::Float(key(), mSlider->Value()));
    } else {
        RestoreGroup();
    }
}

void UISavedOption::OnDisable() {
    if (mCheck) {
        EventDelegate::RemoveCall(mCheck->onChange, Bind<&UISavedOption::SaveState>(this));
    } else if (mList) {
        EventDelegate::RemoveCall(mList->onChange, Bind<&UISavedOption::SaveSelection>(this));
    } else if (mSlider) {
        EventDelegate::RemoveCall(mSlider->onChange, Bind<&UISavedOption::SaveProgress>(this));
        mSlider->RemoveonDragFinished(Bind<&UISavedOption::SaveReleased>(this));
        if (mIsDragged) {
            SaveReleased(0);
        }
    } else {
        SaveGroup();
    }
}

void UISavedOption::RestoreGroup() {
    const std::string selected = Settings::Text(key());
    const auto isSelected = [&selected](const UIToggle* toggle) { return toggle->GetNode().Name() == selected; };
    const std::vector<UIToggle*> toggles = GetNode().GetAllBelow<UIToggle>(true);
    const auto chosen = std::ranges::find_if(toggles, isSelected);
    if (chosen == toggles.end()) {
        return;  // Nothing was stored yet, so the template decides.
    }
    for (UIToggle* toggle : toggles) {
        if (!isSelected(toggle) && toggle->group == (*chosen)->group) {
            toggle->Set(false, true);  // The chosen one cannot do this, because the toggles are not enabled yet.
        } else {
            toggle->Setvalue(isSelected(toggle));
        }
    }
}

void UISavedOption::SaveGroup() {
    for (const UIToggle* toggle : GetNode().GetAllBelow<UIToggle>(true)) {
        if (toggle->value()) {
            Settings::SetText(key(), toggle->GetNode().Name());
            return;
        }
    }
}

void UISavedOption::SaveSelection(int32_t /*useID*/) {
    Settings::SetText(key(), mList->Value().value_or(""));
}

void UISavedOption::SaveState(int32_t /*useID*/) {
    Settings::SetInt(key(), mCheck->value() ? 1 : 0);
}

void UISavedOption::SaveProgress(int32_t useID) {
    // Each change that is saved waits for the disk, so a drag is saved when it ends.
    mIsDragged = UICamera::IsPressedWithin(mSlider->GetNode());
    if (!mIsDragged) {
        SaveReleased(useID);
    }
}

void UISavedOption::SaveReleased(int32_t /*useID*/) {
    mIsDragged = false;
    Settings::SetFloat(key(), mSlider->Value());
}

}  // namespace LightQz
