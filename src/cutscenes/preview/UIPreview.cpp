/*
 * Keeps a UI panel alive only while the preview time is inside the item's window. UpDate discards
 * a panel that no longer matches the item and requests a new one; OnUIResLoaded then records the
 * animators, and later updates pose the panel and seek in those recordings. isCreated separates
 * the loading phase from the playable one.
 */
#include "cutscenes/preview/UIPreview.h"

#include "cutscenes/CutSceneDisplays.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/preview/CutScenePreview.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

void UIPreview::UpDate(float currentTime) {
    if (IsSuspended()) {
        return;
    }
    // The exact end time counts as outside the window.
    const bool shown = IsInWindow(currentTime) && currentTime != itemData->EndTime();
    if (!shown || resID != Data().UIResID() || createdBegTime != itemData->BeginTime()) {
        Destroy();
    }
    mCurTime = currentTime;
    if (isCreated) {
        MainpulateKeys(currentTime);
        ShowAnimators();
    } else if (shown) {
        CreateEntity();
    }
}

void UIPreview::CreateEntity() {
    // An existing node means that the request is pending or fulfilled, so repeated updates do not
    // load twice.
    if (Data().UIResID() == 0 || mPanel.Node() != nullptr) {
        return;
    }
    Destroy();  // The panel may have been destroyed with the UI root.
    CreateKeyList();
    // Set after Destroy, which resets resID to 0; otherwise the next UpDate would see a mismatch
    // and discard the panel.
    resID = Data().UIResID();
    createdBegTime = itemData->BeginTime();
    mPanel.Load(Data(), runtime::Bind<&UIPreview::OnUIResLoaded>(this));
    SetInnerObj(mPanel.Node());
    MainpulateKeys(mCurTime);
}

void UIPreview::OnUIResLoaded() {
    mPanel.Instantiate(*csData, commanderPreview.mCutSceneUILayer);
    SetInnerObj(mPanel.Node());
    if (InnerObj() == nullptr) {
        return;
    }
    for (runtime::Animator* animator : InnerObj()->GetAllBelow<runtime::Animator>()) {
        AnalyseAnimData(*animator);
        uiAnimator.emplace_back(animator);
    }
    NodePose().ApplyTo(InnerObj());
    MainpulateKeys(mCurTime);
    isCreated = true;
    ShowAnimators();
}

void UIPreview::AnalyseAnimData(runtime::Animator& animator) const {
    // A window of 2 seconds gives 62 frames and thus 61 steps of 1/30 second, one step more than
    // the window needs.
    const int32_t frames = runtime::ToInt(frameRate * (itemData->EndTime() - itemData->BeginTime()) + 2);
    animator.Rebind();
    animator.StopPlayback();
    animator.StartRecording(frames);
    for (int32_t frame = 1; frame < frames; ++frame) {
        animator.Step(1 / frameRate);
    }
    animator.StopRecording();
    animator.StartPlayback();
}

void UIPreview::ShowAnimators() const {
    for (const runtime::Ref<runtime::Animator>& animator : uiAnimator) {
        if (animator) {
            // Recordings start at the item's begin time: with a begin time of 3, preview time 4.5
            // shows 1.5. The zero step below applies that moment without advancing.
            animator->SetPlaybackTime(mCurTime - itemData->BeginTime());
            animator->Step(0);
        }
    }
}

void UIPreview::SetItemActive(bool isActive, float curTime) {
    if (isActive) {
        mCurTime = curTime;
        CreateEntity();
    } else {
        Destroy();
    }
}

void UIPreview::Destroy() {
    BaseItemPreview::Destroy();
    mPanel.Destroy();
    uiAnimator.clear();
    isCreated = false;
    resID = 0;
}

}  // namespace LightQz
