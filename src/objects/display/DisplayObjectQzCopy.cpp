/*
 * Copies the state of one display onto another in separate steps: base info, features and flags,
 * equipment, and attachments. CloneSelf writes into the display that it is given, whereas the
 * CopyXxx methods run on the new display and read from the source. CloneSelf fills only features
 * that both displays already have, while CopyChangePart creates the equipment feature if it can.
 */
#include "objects/display/DisplayObjectQz.h"

#include "objects/animevent/AnimationEventFeature.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/equipment/EquipFeature.h"
#include "render/effects/lights/SceneLightInfo.h"
#include "runtime/scene/Node.h"

namespace LightQz {

bool DisplayObjectQz::CloneObjBaseInfo(ObjectBaseInfo& target) const {
    const ObjectBaseInfo* info = GetObjectBaseInfo();
    if (info == nullptr) {
        return false;
    }
    info->CloneTo(&target, false);

    // `CloneTo` skips these.
    target.m_userData = info->m_userData;
    target.m_ColliderParams = info->m_ColliderParams;
    target.m_bNeedWaitAnim = info->m_bNeedWaitAnim;
    return true;
}

void DisplayObjectQz::CloneSelf(DisplayObjectQz& copy, bool /*trueWorld*/) {
    using enum eFeatureType;
    copy.AddDestoryNotify(m_creatorNotify);  // The others watch only this display.
    copy.m_vRefObj = m_vRefObj;
    m_condition.CloneTo(&copy.m_condition, false);
    // Has to follow CloneTo, which brings the callback along with the condition.
    copy.m_condition.SetOnAllTrue({});  // It would reveal this display, which may be hidden.

    // The equipment is copied later, by `CopyChangePart`.
    for (const eFeatureType type :
         {eFT_Colorful, eFT_AnimationEvent, eFT_Physics, eFT_FindPath, eFT_Attach, eFT_Shadow, eFT_AferImage}) {
        // A feature that the copy lacks is not created, so the copy needs its features before this
        // call.
        if (GetFeature(type) != nullptr && copy.GetFeature(type) != nullptr) {
            GetFeature(type)->CloneTo(copy.GetFeature(type), false);
        }
    }
    if (GetAnimationEventFeature() != nullptr && copy.GetAnimationEventFeature() != nullptr) {
        copy.GetAnimationEventFeature()->SetUseData(GetAnimationEventFeature()->LastEvent());
    }

    copy.m_vAbsSize = m_vAbsSize;
    // Without a head light on this display, the copy's own light data is left as it is.
    if (const SceneLightInfo* light = headSceneLight ? headSceneLight->Get<SceneLightInfo>() : nullptr) {
        copy.SetHeadLightData(headSceneLight->Transform().LocalPosition(), light->LightColor, light->LightRange,
                              light->LightIntensity, true);
    }
    copy.m_bMergeOver = m_bMergeOver;
    copy.m_bIsMVP = m_bIsMVP;
    copy.m_ImportantedObject = m_ImportantedObject;
    copy.SetVisible(IsShowing());
    // During a held show state IsShow() gives only the temporary one. If the game wants the
    // display shown and HoldShow(false) hides it, m_gameShow is true and the copy is shown.
    copy.SetShow(m_gameShow.value_or(IsShow()));
}

void DisplayObjectQz::CopyChangePart(const DisplayObjectQz& source) {
    if (EquipFeature* equipment = IniteEquip()) {
        equipment->PostChangePartForCopy(source.GetEquipFeature());
    }
}

void DisplayObjectQz::CopyAttachFeature(const DisplayObjectQz& source, bool trueWorld) {
    const AttachFeature* attachments = source.GetAttachFeature();
    if (attachments == nullptr) {
        return;
    }
    for (const auto& [slot, displayID] : attachments->GetRealTimeAttachInfo()) {
        // AttachByInfo destroys its request, so a new one is needed for each slot.
        DisplayAttachInfo* request =
            DisplayAttachInfo::NewEmpty_Engine(static_cast<eBoneName>(slot), displayID, true, 0);
        request->world = trueWorld ? eWorldType::eTrueWorld : eWorldType::eCutSceneWorld;
        AttachByInfo(request);
    }
}

void DisplayObjectQz::CopyAttachFeatureByInfo(const DisplayObjectQz& source) {
    // Does nothing until this display has an equipment feature, which CopyChangePart can create.
    if (AttachFeature* attachments = GetAttachFeature(); attachments != nullptr && GetEquipFeature() != nullptr) {
        attachments->PostChangeAttachDis(source.GetAttachFeature(), source.m_world);
    }
}

}  // namespace LightQz
