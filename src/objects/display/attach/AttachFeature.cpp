#include "objects/display/attach/AttachFeature.h"

#include <algorithm>
#include <utility>

#include "components/option/SceneNodeOption.h"
#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/sound/AttachSoundInfo.h"
#include "runtime/core/TypeInfo.h"

namespace LightQz {

bool AttachFeature::InitSelf() {
    CreateDisplayPlugins();
    return true;
}

void AttachFeature::Update(double /*fTime*/, float /*fDTime*/) {
    if ((!m_bAnyDisplay && !m_bAnyPart) || (!IsInited() && !IsAllAttached()) || !m_disyplayobject->GetMergeOver()) {
        return;
    }
    if (m_bAnyDisplay) {
        _UpdateAttachDisplay();
    }
    if (m_bAnyPart) {
        _UpdateAttachPart();
    }
}

void AttachFeature::WillDestroy() {
    if (m_parent.display.WasSet() || !m_parent.seat.empty()) {
        LeaveParent();
    }
    _DetachAll();
}

void AttachFeature::Destroy() {
    // It was not called yet if another feature of the display has thrown in its own.
    WillDestroy();
    Feature::Destroy();
}

void AttachFeature::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    Feature::CloneTo(other, bShallowCopy);
    if (auto* copy = dynamic_cast<AttachFeature*>(other)) {
        copy->m_parent = {m_parent.display, m_parent.bone, {}};
    }
}

void AttachFeature::CreateDisplayPlugins() {
    for (const auto& [bone, ids] : m_display->_mapDefaultDisplay) {
        for (const int32_t id : ids) {
            if (id != 0) {
                DisplayAttachInfo request;
                request.ebone = bone;
                request.uResID = id;
                AttachByInfo(request);
            }
        }
    }
    m_con->AddCondition(runtime::Bind<&AttachFeature::IsAllAttached>(this));
    m_con->SetOnAllTrue(runtime::Bind<&AttachFeature::OnVisibleCondition>(this));
}

void AttachFeature::PostChangeAttachDis(const AttachFeature* other, eWorldType world) {
    if (other == nullptr) {
        return;
    }
    other->ForeachObject([this, world](const AttachInfo& info) {
        if (info.m_bone < eBoneName::eMax_Bone) {
            DisplayAttachInfo request;
            request.ebone = info.m_bone;
            request.uResID = info.m_uResId;
            request.world = world;
            AttachByInfo(request);
        }
    });
}

// Attaching -----------------------------------------------------------------------------------------------------

bool AttachFeature::AttachByInfo(const DisplayAttachInfo& request) {
    if (m_bReleased || !m_object || !BoneName::IsSlot(request.ebone)) {
        return false;
    }
    if (!(request.bIsDisplay ? AttachDisplay(request) : AttachResource(request))) {
        return false;
    }
    ++m_waitAttach;
    return true;
}

bool AttachFeature::AttachResource(const DisplayAttachInfo& request) {
    bool present = false, failed = false;
    ForeachObject(request.ebone, [&](AttachInfo& info) {
        // Sounds are exempt: all sounds of a bank have the id of the bank.
        if (!request.bIsSound && info.m_uResId == request.uResID) {
            (info.HasFailed() ? failed : present) = true;
            info.m_bTemporary = info.m_bTemporary && request.bTemporary;
        }
    });
    if (present) {
        return false;
    }
    if (failed) {
        DetachResource(request.ebone, request.uResID);
    }
    std::optional<AttachList>& list = m_arrOutPartAttach[static_cast<std::size_t>(request.ebone)];
    if (!list) {
        list.emplace();
    }
    DISPLAYCONFIG::Offsets& offsets = m_display->_mapOffsets[request.ebone];
    offsets[0] = request.vpos;
    const float size = request.bUseDisplaySize ? request.fScale * m_display->_fR : request.fScale;

    AttachInfo* info = nullptr;
    if (request.bIsSound) {
        info = runtime::Make<AttachSoundInfo>(request, size, offsets);
    } else if (request.bIsScaleOffset) {
        info = runtime::Make<AttachScaleOffsetInfo>(request, size, offsets);
    } else {
        info = runtime::Make<AttachInfo>(request, size, offsets);
    }
    info->m_cullLayer = m_object->GetObjectBaseInfo()->m_eCulllayer;
    info->m_idx = static_cast<int32_t>(list->size());
    info->m_fPhysicalRadius = m_display->_fPhysicBoundRadius;
    info->m_bNeedShield = m_object->IsShield();
    list->emplace_back(info);
    m_bAnyPart = true;
    UpdateSynOnAttached(*info);
    info->CreateAttach();
    return true;
}

void AttachFeature::_UpdateAttachPart() {
    AttachList ended;
    ForeachObject([this, &ended](AttachInfo& info) {
        if (info.IsNeedAttach()) {
            _Attach(info);
        } else if (info.m_state == eAttachState::eLoading) {
            if (info.HasFailed()) {
                SetState(info, eAttachState::eEnded);
            }
        } else if (info.m_bBodyHidden && info.m_visible && info.m_ent && IsBodyVisible()) {
            info.m_ent->SetActive(true);
            _UpdateAttachShow(info);
        }
        if (info.m_bNeedDettach) {
            ended.emplace_back(&info);
        }
    });
    for (const runtime::Ref<AttachInfo>& info : ended) {
        if (info) {  // A callback may have detached it.
            Detach(*info);
        }
    }
}

void AttachFeature::SetState(AttachInfo& info, eAttachState state) {
    if (std::exchange(info.m_state, state) == eAttachState::eLoading) {
        --m_waitAttach;
    }
}

void AttachFeature::_Attach(AttachInfo& info) {
    runtime::Node* bone = GetOrAddBone(info.m_bone);
    SceneNodeOption* bodyOption = BodyOption();
    if (bone == nullptr || bodyOption == nullptr) {
        return;
    }
    if (IsBodyVisible()) {
        info.m_ent->SetActive(true);
    }
    info.m_ent->Transform().SetLocalScale({info.m_fSize, info.m_fSize, info.m_fSize});
    SetState(info, eAttachState::ePlaced);
    info.SetParent(m_disyplayobject->_GetAttachTransform(bone), m_disyplayobject->GetAbsoluteScale().x);
    if (!info.IsAttached()) {
        return;  // A callback of the request has detached it.
    }
    info.UpdateAbsSize(m_disyplayobject->GetAbsoluteSize());

    auto* option = info.m_ent->Get<SceneNodeOption>();
    if (option == nullptr) {
        LDebug::Error("The attached node has no option component: ", info.m_ent->Name());
        return;
    }
    option->_bCreateShadow = false;
    _UpdateAttachShow(info);
    if (std::ranges::any_of(bodyOption->_next, [option](const auto& next) { return next == option; })) {
        LDebug::Error("duplicate attach scenenodeoption!");
    }
    bodyOption->_next.emplace_back(option);
    info.SetWorldType(m_disyplayobject->worldType());
    SceneNodeHelper::SetSceneNodeToLayer(*info.m_ent, BodyLayer());
    m_disyplayobject->UpdateAttachObjectColor();
    OnObjectAttached(info);
}

// Detaching -----------------------------------------------------------------------------------------------------

bool AttachFeature::DetachObject(eBoneName bone, int32_t resID, bool bIsDisplay) {
    return bIsDisplay ? DeleteAttachedDisplay(bone, true) : DetachResource(bone, resID);
}

bool AttachFeature::DetachResource(eBoneName bone, int32_t resID) {
    for (std::size_t index = PartCount(bone); index-- > 0;) {
        if (AttachInfo& info = *PartAt(bone, index); info.m_uResId == resID) {
            Detach(info);
            return true;
        }
    }
    return false;
}

void AttachFeature::DetachTemporary(eBoneName bone, int32_t resID) {
    AttachInfo* found = nullptr;
    ForeachObject(bone, [&](AttachInfo& info) {
        if (info.m_uResId == resID && info.m_bTemporary) {
            found = &info;
        }
    });
    if (found != nullptr) {
        Detach(*found);
    }
}

bool AttachFeature::SetLaidAside(eBoneName bone, int32_t resID, bool aside) {
    bool changed = false;
    ForeachObject(bone, [&](AttachInfo& info) {
        if (info.m_uResId == resID && info.m_bLaidAside != aside) {
            info.SetLaidAside(aside);
            changed = true;
        }
    });
    return changed;
}

void AttachFeature::Detach(AttachInfo& info) {
    std::optional<AttachList>& list = m_arrOutPartAttach[static_cast<std::size_t>(info.m_bone)];
    for (std::size_t index = 0; index < PartCount(info.m_bone); ++index) {
        if ((*list)[index] == &info) {
            (*list)[index] = list->front();  // The first entry takes the place of the removed one.
            list->erase(list->begin());
            if (list->empty()) {
                list.reset();
            }
            Release(info, true);
            return;
        }
    }
}

bool AttachFeature::DetachAllObject(eBoneName bone, bool destroy) {
    DeleteAttachedDisplay(bone, false);
    while (PartCount(bone) > 0) {
        AttachList& list = *m_arrOutPartAttach[static_cast<std::size_t>(bone)];
        AttachInfo& info = *list.back();
        list.pop_back();
        Release(info, destroy);
    }
    return true;
}

void AttachFeature::RemoveAttach() {
    for (std::size_t slot = 0; slot < kBoneSlots; ++slot) {
        DetachObject(static_cast<eBoneName>(slot), 0, true);
        DetachAllObject(static_cast<eBoneName>(slot), false);
    }
}

void AttachFeature::_DetachAll() {
    m_bReleased = true;
    for (std::size_t slot = 0; (m_bAnyDisplay || m_bAnyPart) && slot < kBoneSlots; ++slot) {
        DetachObject(static_cast<eBoneName>(slot), 0, true);
        DetachAllObject(static_cast<eBoneName>(slot), true);
    }
    for (const auto& info : std::exchange(m_detached, {})) {
        info->Destroy();
    }
}

void AttachFeature::Release(AttachInfo& info, bool destroy) {
    SetState(info, eAttachState::eEnded);
    if (info.m_ent) {
        info.SetParent(nullptr, 0);
        RemoveFromBodyOption(info.m_ent->Get<SceneNodeOption>());
    }
    if (destroy) {
        info.Destroy();
    } else {
        m_detached.emplace_back(&info);
        OnObjectDettached(info);
    }
}

// Visibility, offsets and synchronisation -----------------------------------------------------------------------

void AttachFeature::OnVisibleCondition(bool visible) {
    if (m_object) {
        m_object->SetVisible(visible);
    }
    ForeachObject([this, visible](AttachInfo& info) {
        if (info.IsAttached() && info.m_ent) {
            _UpdateAttachShow(info);
            info.m_ent->SetActive(visible);
        }
    });
    m_disyplayobject->UpdateAttachObjectColor();
}

void AttachFeature::_UpdateAttachShow(AttachInfo& info) {
    info.m_bBodyHidden = !IsBodyVisible();
    info.SetAttachShow(!info.m_bBodyHidden && GetAttachShow(info.m_bone, info.m_idx));
}

void AttachFeature::SetAttachShow(eBoneName bone, bool visible, int32_t index) {
    if (AttachInfo* info = PartAt(bone, index)) {
        info->SetAttachVisible(visible);
    }
}

void AttachFeature::SetAttachVisible(eBoneName bone, int32_t resID, bool visible) {
    ForeachObject(bone, [resID, visible](AttachInfo& info) {
        if (info.m_uResId == resID) {
            info.SetAttachVisible(visible);
        }
    });
}

bool AttachFeature::GetAttachShow(eBoneName bone, int32_t index) const {
    return m_display->GetAttachShow(bone, index) && ParentsVisible();
}

bool AttachFeature::ParentsVisible() const {
    return m_object && m_object->IsVisible();
}

void AttachFeature::SetWorldType(eWorldType world) {
    for (const DisplaySlot& slot : m_arrOtherDisplay) {
        if (slot.info != nullptr) {
            slot.info->_world = world;
        }
    }
    ForeachDisplay([world](DisplayObjectQz& child) { child.SetworldType(world); });
    ForeachObject([world](AttachInfo& info) { info.SetWorldType(world); });
}

void AttachFeature::SetPositionOffset(eBoneName bone, runtime::Vec3 offset) {
    ForeachObject(bone, [offset](AttachInfo& info) { info.SetPositionOffset(offset); });
}

void AttachFeature::SetScaleOffset(eBoneName bone, runtime::Vec3 scale) {
    ForeachObject(bone, [scale](AttachInfo& info) { info.SetScaleOffset(scale); });
}

void AttachFeature::SetRotationOffset(eBoneName bone, runtime::Vec3 euler) {
    ForeachObject(bone, [euler](AttachInfo& info) { info.SetRotationOffset(euler); });
}

void AttachFeature::SetAttachSyn(eBoneName bone, bool synchronise, int32_t index) {
    m_display->SetAttachSyn(bone, synchronise, index);
}

bool AttachFeature::GetAttachSyn(eBoneName bone, int32_t index) const {
    return m_display->GetAttachSyn(bone, index);
}

void AttachFeature::UpdateAttachSyn() {
    ForeachObject([this](AttachInfo& info) { UpdateSynOnAttached(info); });
}

void AttachFeature::UpdateSynOnAttached(AttachInfo& info) const {
    // The first flag of the slot decides for all of its attachments.
    const bool synchronise = GetAttachSyn(info.m_bone, 0);
    if (synchronise && m_object) {
        info.SetAttachAnimTree(m_object->GetObjectBaseInfo()->m_nAnimTree);
    }
    info.SetAttachSyn(synchronise);
}

// Access --------------------------------------------------------------------------------------------------------

const AttachFeature::AttachList* AttachFeature::GetBoneAttachInfo(eBoneName bone) const {
    const auto slot = static_cast<std::size_t>(bone);
    return BoneName::IsSlot(bone) && m_arrOutPartAttach[slot] ? &*m_arrOutPartAttach[slot] : nullptr;
}

std::size_t AttachFeature::PartCount(eBoneName bone) const {
    const AttachList* list = GetBoneAttachInfo(bone);
    return list != nullptr ? list->size() : 0;
}

AttachInfo* AttachFeature::PartAt(eBoneName bone, std::size_t index) const {
    return index < PartCount(bone) ? (*GetBoneAttachInfo(bone))[index].Get() : nullptr;
}

SceneNodeOption* AttachFeature::BodyOption() const {
    return m_object ? m_object->m_voz.Get() : nullptr;
}

eCullLayerDefine AttachFeature::BodyLayer() const {
    return static_cast<eCullLayerDefine>(m_object->GetObject()->Layer());
}

bool AttachFeature::IsBodyVisible() const {
    return BodyOption() != nullptr && BodyOption()->_bVisible;
}

runtime::Node* AttachFeature::GetOrAddBone(eBoneName bone) const {
    runtime::Node* node = m_disyplayobject->_GetBoneObject(bone);
    return node != nullptr ? node : m_object->AddBone(bone, m_object->GetObject());
}

void AttachFeature::RemoveFromBodyOption(const SceneNodeOption* option) {
    if (SceneNodeOption* bodyOption = BodyOption()) {
        std::erase_if(bodyOption->_next, [option](const auto& next) { return next == option; });
    }
}

}  // namespace LightQz
