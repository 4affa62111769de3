#pragma once

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIPopupList;

/// Fills the popup list on its node with the languages of `Localization`, and selects the one that the user picks.
class LanguageSelection : public StreamDataBehaviour {
public:
    void Refresh();
    void OnCallBack(int32_t callbackId);

    void Start() override;
    static void Describe(runtime::TypeInfo<LanguageSelection>& type);

protected:
    void Wake() override;

private:
    runtime::Ref<UIPopupList> mList;
};

}  // namespace LightQz
