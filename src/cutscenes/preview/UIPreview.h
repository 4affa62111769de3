#pragma once

#include "cutscenes/CutSceneUI.h"
#include "cutscenes/preview/BaseItemPreview.h"

namespace runtime {
class Animator;
}

namespace LightQz {

/// Shows a UI item while the time is inside its window. An animator cannot jump to a time, so the preview records each
/// one over the whole window and then shows the recording.
class UIPreview final : public BaseItemPreview {
public:
    static constexpr float frameRate = 30;

    using BaseItemPreview::BaseItemPreview;

    void UpDate(float currentTime) override;
    void Destroy() override;
    void SetItemActive(bool isActive, float curTime) override;

    /// Creates the placeholder and requests the template, unless it has been requested.
    void CreateEntity();
    /// Whether the instance has replaced the placeholder.
    bool IsCreated() const { return isCreated; }

private:
    void OnUIResLoaded();
    void AnalyseAnimData(runtime::Animator& animator) const;
    void ShowAnimators() const;
    const UICutSceneData& Data() const { return static_cast<const UICutSceneData&>(*itemData); }

    CutScenePanel mPanel;
    std::vector<runtime::Ref<runtime::Animator>> uiAnimator;
    bool isCreated = false;
    float mCurTime = 0;
    // What the entity was created for.
    int32_t resID = 0;
    float createdBegTime = 0;
};

}  // namespace LightQz
