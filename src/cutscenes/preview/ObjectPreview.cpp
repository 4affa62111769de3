/*
 * Drives a role's node along the preview timeline. UpDate runs InitItem if that has not happened
 * yet, which registers the role and starts the load; until OnResourseLoaded has put the loaded
 * node in place, further updates only record the time. After that, an update either rebuilds the
 * role because its display or world has changed, or reanalyses changed keys, poses the node and
 * sets its visibility. resourceLoaded also tells Destroy whether the inner node is still the
 * placeholder.
 */
#include "cutscenes/preview/ObjectPreview.h"

#include <cmath>
#include <utility>

#include "cutscenes/CutSceneDisplays.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/preview/AnimKeyPreview.h"
#include "cutscenes/preview/CutScenePreview.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/SceneNodeHelper.h"
#include "runtime/animation/ClipPlayer.h"

namespace LightQz {

using runtime::Bind;

void ObjectPreview::InitItem() {
    BaseItemPreview::InitItem();
    if (CutSceneRoleManager& roles = commanderPreview.RoleManager(); !roles.CheckRoleEditID(RoleID())) {
        roles.AddRole(GetObjItemData());
    }
    curIsInited = true;
    // CreateEntity loads this id, and UpDate compares it with the item's current id to notice a
    // change.
    curDisplyID = GetObjItemData().DisplayID();
    CreateEntity();
}

void ObjectPreview::CreateEntity() {
    if (curDisplyID != kNoDisplay) {
        _displayObj = CutSceneDisplays::CreateRole(curDisplyID, csData->WorldType(),
                                                   Bind<&ObjectPreview::OnResourseLoaded>(this));
        if (!_displayObj) {
            return;
        }
    }
    SetInnerObj(commanderPreview.RoleManager().SetFakeSceneNode(
        RoleID(), _displayObj.Handle(), GetObjItemData().DisplayName(), CutSceneRoleInfo::FakeType::Preview, nullptr));
    MainpulateKeys(mCurTime);
}

void ObjectPreview::OnResourseLoaded(DisplayObjectQz& display, int32_t /*useID*/, const runtime::Value& /*userData*/) {
    runtime::Node* body = display.GetNode();
    // Only the first loaded node is taken. A repeated call would otherwise destroy the body as if
    // it were the placeholder.
    if (body == nullptr || resourceLoaded) {
        return;
    }
    // The pose has to be read before the placeholder is destroyed.
    NodePose::Of(InnerObj()).ApplyTo(body);
    runtime::Destroy(InnerObj());
    SetInnerObj(body);
    resourceLoaded = true;
    for (const auto& key : keyList) {
        key->SetDisplayObject(&display);
        key->AnalyseKeyData();
    }
    MainpulateKeys(mCurTime);
    // Every key preview has just been analysed, so marks left here would only repeat that work in
    // the next UpDate.
    GetObjItemData().keyChange = {};

    SceneNodeHelper::SetActiveNodesToLayer(
        *body, isInTrueWorld ? eCullLayerDefine::eCL_Default : eCullLayerDefine::eCL_CutSceneWorld);
    commanderPreview.RoleManager().DestroyRole(RoleID());
    commanderPreview.RoleManager().SetRoleInfo(RoleID(), display);
    if (auto* player = body->Get<runtime::ClipPlayer>()) {
        player->cullingType = runtime::ClipPlayer::CullingType::AlwaysAnimate;
    }
    display.SetVisible(true);
    SetItemActive(IsInWindow(mCurTime), mCurTime);
}

void ObjectPreview::UpDate(float currentTime) {
    if (IsSuspended()) {
        return;
    }
    // Recorded before the loading check, so that OnResourseLoaded applies the keys for the latest
    // time.
    mCurTime = currentTime;
    if (!curIsInited) {
        InitItem();
    }
    if (!resourceLoaded) {
        return;
    }
    if (itemData->ReSortRequest()) {
        commanderPreview.SetNeedReSort(true);
        itemData->SetReSortRequest(false);
    }
    const bool displayChanged = GetObjItemData().DisplayID() != curDisplyID;
    if (displayChanged) {
        commanderPreview.SetNeedReSort(true);
        commanderPreview.SetNeedReStructure(true);
    }
    if (displayChanged || csData->IsTrueWold() != isInTrueWorld || DisplayObj() == nullptr) {
        CutDisplay();
        return;
    }
    AnalyseChangedKeys();

    constexpr float kBeginTolerance = 0.01f;
    // The tolerance also shows the role just before its window: with a begin time of 2, it appears
    // at 1.995 but not at 1.98.
    const bool shown = IsInWindow(currentTime) || std::abs(currentTime - itemData->BeginTime()) < kBeginTolerance;
    if (shown) {
        MainpulateKeys(currentTime);
    }
    SetItemActive(shown, currentTime);
}

void ObjectPreview::AnalyseChangedKeys() {
    for (const auto& key : keyList) {
        const eCutScenePreviewKeyType type = key->PreviewKeyType();
        // Taken in its own statement, so the mark is cleared even when the request alone would
        // satisfy the condition below.
        const bool changed = std::exchange(itemData->keyChange[static_cast<std::size_t>(type)], false);
        // Only animation and equipment keys can be requested, and those have the same numbers in both enumerations.
        if (itemData->GetAnalyseRequest(static_cast<eCutSceneKeyType>(type)) || changed) {
            key->AnalyseKeyData();
            if (type == eCutScenePreviewKeyType::eRotKeyPreview) {
                commanderPreview.SetNeedReSort(true);
            }
        }
    }
}

void ObjectPreview::Destroy() {
    // Before loading, the inner node is the placeholder, which is destroyed here; afterwards it
    // belongs to the display object, which goes through Delete.
    if (!std::exchange(resourceLoaded, false)) {
        runtime::Destroy(InnerObj());
    }
    CutSceneDisplays::Delete(_displayObj, Bind<&ObjectPreview::OnResourseLoaded>(this));
    commanderPreview.RoleManager().DestroyRole(RoleID());
    BaseItemPreview::Destroy();
}

void ObjectPreview::SetItemActive(bool isActive, float /*curTime*/) {
    if (InnerObj() != nullptr) {
        InnerObj()->SetActive(isActive);
    }
    // Runs when the role is hidden as well as when it is shown.
    if (auto* animation = static_cast<AnimKeyPreview*>(GetKeyPreview(eCutScenePreviewKeyType::eAnimKeyPreview))) {
        animation->FollowRider();
    }
}

void ObjectPreview::CutDisplay() {
    Destroy();
    InitItem();
}

}  // namespace LightQz
