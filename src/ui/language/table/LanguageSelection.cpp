/*
 * Keeps a popup list and the current language in step. Wake fills the list and selects the current
 * language, Start then subscribes to its changes, and a pick goes through OnCallBack to
 * Localization. The node must already have its popup list when Wake runs, since Start relies on
 * it.
 */
#include "ui/language/table/LanguageSelection.h"

#include "ui/controls/popup/UIPopupList.h"
#include "ui/input/UIDelegates.h"
#include "ui/language/table/Localization.h"

namespace LightQz {

static const runtime::Described<LanguageSelection> describedLanguageSelection;

void LanguageSelection::Describe(runtime::TypeInfo<LanguageSelection>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.LanguageSelection")
        .Base<StreamDataBehaviour>()
        .Message("Refresh", &LanguageSelection::Refresh)
        .Message("OnCallBack", &LanguageSelection::OnCallBack);
}

void LanguageSelection::Wake() {
    mList = GetNode().Get<UIPopupList>();
    Refresh();
}

void LanguageSelection::Start() {
    EventDelegate::AddCallShot(mList->onChange, runtime::Bind<&LanguageSelection::OnCallBack>(this),
                               SelectCallbackId(s_DicPopListChange, &GetNode()), false);
}

void LanguageSelection::Refresh() {
    // Asking for the languages can itself load the table. With none known, the list keeps its
    // items.
    if (!mList || Localization::knownLanguages().empty()) {
        return;
    }
    mList->Clear();
    for (const std::string& name : Localization::knownLanguages()) {
        mList->AddItem(name);
    }
    mList->SetValue(Localization::language());
}

void LanguageSelection::OnCallBack(int32_t /*callbackId*/) {
    Localization::Setlanguage(UIPopupList::current->Value().value_or(""));
}

}  // namespace LightQz
