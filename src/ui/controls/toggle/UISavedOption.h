#pragma once

#include <string>

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIPopupList;
class UIProgressBar;
class UIToggle;

/// Keeps the value of the control on its node in the stored settings, and restores it when it is enabled. On a node
/// without a control, it keeps the name of the toggle below it that is on.
class UISavedOption : public StreamDataBehaviour {
public:
    /// The key in the stored settings: `keyName`, or else one that is made from the node's name.
    std::string key() const;
    // The change handlers of the controls.
    void SaveSelection(int32_t useID);
    void SaveState(int32_t useID);
    void SaveProgress(int32_t useID);

    static void Describe(runtime::TypeInfo<UISavedOption>& type);

    std::string keyName;

protected:
    void Wake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void RestoreGroup();
    void SaveGroup();
    void SaveReleased(int32_t useID);

    runtime::Ref<UIPopupList> mList;
    runtime::Ref<UIToggle> mCheck;
    runtime::Ref<UIProgressBar> mSlider;
    /// The slider has changed in a drag that is not saved yet.
    bool mIsDragged = false;
};

}  // namespace LightQz
