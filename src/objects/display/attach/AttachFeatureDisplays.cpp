#include <string>
#include <utility>

#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/pool/PoolManager.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/display/features/PhysicsFeature.h"
#include "objects/registry/ObjectSingleton.h"

namespace LightQz {

// The displays that hang on this one ----------------------------------------------------------------------------

DisplayObjectInfo* AttachFeature::FindDisplayInfo(eBoneName bone) const {
    return BoneName::IsSlot(bone) ? m_arrOtherDisplay[static_cast<std::size_t>(bone)].info : nullptr;
}

DisplayObjectInfo* AttachFeature::GetBoneDisplayInfo(eBoneName bone) const {
    DisplayObjectInfo* info = FindDisplayInfo(bone);
    if (info == nullptr && GlobalConfig::UseDevelop()) {
        LDebug::Error("装备不是动画部件，使用失败！");
    }
    return info;
}

uint32_t AttachFeature::LastDisplayRequest(eBoneName bone) const {
    return BoneName::IsSlot(bone) ? m_lastDisplayRequests[static_cast<std::size_t>(bone)] : 0;
}

void AttachFeature::CountDisplayRequest(eBoneName bone) {
    static uint32_t requests = 0;
    if (BoneName::IsSlot(bone)) {
        m_lastDisplayRequests[static_cast<std::size_t>(bone)] = ++requests;
    }
}

DisplayObjectQz* AttachFeature::GetAttachedDisplay(eBoneName bone) const {
    return BoneName::IsSlot(bone) ? m_arrOtherDisplay[static_cast<std::size_t>(bone)].display.Get() : nullptr;
}

bool AttachFeature::GetBoneAndFlashMsg(int32_t slot, eBoneName& bone) const {
    const DisplayObjectInfo* info = FindDisplayInfo(static_cast<eBoneName>(slot));
    bone = info != nullptr ? info->_bone : eBoneName::eMax_Bone;
    return info != nullptr && info->_bNeedFlash;
}

std::map<int32_t, int32_t> AttachFeature::GetRealTimeAttachInfo() const {
    std::map<int32_t, int32_t> displayIds;
    for (std::size_t slot = 0; slot < kBoneSlots; ++slot) {
        if (m_arrOtherDisplay[slot].info != nullptr && !m_arrOutPartAttach[slot]) {
            displayIds[static_cast<int32_t>(slot)] = m_arrOtherDisplay[slot].info->_displayID;
        }
    }
    return displayIds;
}

bool AttachFeature::AttachDisplay(const DisplayAttachInfo& request) {
    CountDisplayRequest(request.ebone);
    if (FindDisplayInfo(request.ebone) != nullptr) {
        if (GlobalConfig::UseDevelop()) {
            LDebug::Error("不能把在同一个骨骼位置挂接多个带有动画的对象");
        }
        return false;
    }
    auto* info = Take<DisplayObjectInfo>();
    info->CopyFrom(request);
    info->_bDefaultShow = false;
    info->_ImportDisplayer = m_ImportantedObject;
    info->_uROVMask = request.uRov;
    m_arrOtherDisplay[static_cast<std::size_t>(request.ebone)] = {.info = info, .display = {}, .requested = true};
    m_bAnyDisplay = true;
    return true;
}

void AttachFeature::_UpdateAttachDisplay() {
    for (std::size_t slot = 0; slot < kBoneSlots; ++slot) {
        DisplayObjectInfo* info = m_arrOtherDisplay[slot].info;
        if (info == nullptr) {
            continue;
        }
        const auto bone = static_cast<eBoneName>(slot);
        if (info->_handle == 0) {
            CreateAttachedDisplay(m_arrOtherDisplay[slot]);
        } else if (DisplayObjectQz* child = GetAttachedDisplay(bone); child == nullptr) {
            EmptyDisplaySlot(bone, nullptr);
        } else if (!info->_otherParent && child->IsInited() && IsInited()) {
            PlaceDisplay(*child, *info);
        }
    }
}

void AttachFeature::CreateAttachedDisplay(DisplaySlot& slot) {
    slot.info->_handle = ObjectSingleton::Inst->CreateDisplayObjectToEquip(*slot.info, {}, {}, {});
    slot.display = DisplayRef(slot.info->_handle);
    const DisplayObjectQz* child = slot.display.Get();
    if (child == nullptr) {
        return;
    }
    if (DynamicObject* body = child->_GetInnerObject()) {
        body->SetActive(false);
    }
    if (PhysicsFeature* physics = child->GetPhysicsFeature()) {
        physics->SetNeedAutoCloseHeight(false);
    }
}

void AttachFeature::PlaceDisplay(DisplayObjectQz& child, DisplayObjectInfo& info) {
    DynamicObject& body = *child._GetInnerObject();
    info._otherParent = this;
    info._bDefaultShow = m_disyplayobject->IsShow();
    child.SetShow(info._bDefaultShow);
    child.SetShield(m_object->IsShield());

    runtime::Node* bone = m_disyplayobject->_GetBoneObject(info._bone);
    if (bone == nullptr) {
        LDebug::Error("Display " + m_object->GetName() +
                      " have not the bone--:" + std::string(BoneName::GetBoneName(info._bone)) +
                      "  AttachObject is--:" + body.GetObject()->Name());
    }
    if (AttachFeature* link = child.GetAttachFeature()) {
        link->m_parent.placed = true;
        link->RemoveSelfCollider();  // It had none to remove if it was attached while it loaded.
    }
    body.SetVisible(false);
    child.ResetVisibleCondition();
    child.SetworldType(info._world);
    body.SetParent(bone);
    body.SetCullLayer(BodyLayer());
    body.SetParentEntityHandle(m_object->GetObjectHandle());
    if (SceneNodeOption* option = BodyOption(); option != nullptr && body.m_voz) {
        option->_next.push_back(body.m_voz);
    }
    body.SetActive(true);
    child.StopMove();
    child.StopRotate();
    body.SetPos({});
    body.SetRot(0);
    body.SetEuler({});
    if (body.m_voz && !body.m_voz->_bCreateShadow) {
        child.SetCastShadow(false);
    }
    if (!m_isAttachShow) {
        OnUpdateAttachedVisible();
    }
    OnDisplayAttached(child, info);
}

void AttachFeature::OnUpdateAttachedVisible() {
    ForeachDisplay([this](DisplayObjectQz& child) {
        child.Conditions().AddCondition(runtime::Bind<&AttachFeature::ParentsVisible>(this));
    });
    m_isAttachShow = true;
}

bool AttachFeature::DeleteAttachedDisplay(eBoneName bone, bool notify) {
    CountDisplayRequest(bone);
    DisplayObjectInfo* info = FindDisplayInfo(bone);
    if (info == nullptr) {
        return false;
    }
    DisplayObjectQz* child = GetAttachedDisplay(bone);
    if (child != nullptr) {
        // The child's node must not stay below this body, which may be destroyed or cached before it.
        if (info->_otherParent) {
            TakeOffBody(*child);
        }
        if (notify && child->_GetInnerObject() != nullptr) {
            OnDisplayDettached(*info);
        }
    }
    EmptyDisplaySlot(bone, child);
    if (child != nullptr) {
        ObjectSingleton::Inst->DeleteDisplayObject(child->GetDisplayHandle());
    }
    return true;
}

void AttachFeature::TakeOffBody(DisplayObjectQz& child) {
    if (DynamicObject* body = child._GetInnerObject()) {
        RemoveFromBodyOption(body->m_voz.Get());
        body->SetParent(nullptr);
    }
}

void AttachFeature::EmptyDisplaySlot(eBoneName bone, DisplayObjectQz* child) {
    const DisplaySlot slot = std::exchange(m_arrOtherDisplay[static_cast<std::size_t>(bone)], {});
    if (slot.requested) {
        --m_waitAttach;
    }
    if (child != nullptr) {
        child->Conditions().RemoveCondition(runtime::Bind<&AttachFeature::ParentsVisible>(this));
        if (const DynamicObject* body = child->_GetInnerObject(); body != nullptr && body->m_voz) {
            RemoveFromBodyOption(body->m_voz.Get());
        }
    }
    slot.info->Destroy();
    GiveBack(slot.info);
}

// This display on its parent ------------------------------------------------------------------------------------

bool AttachFeature::AttachTo(DisplayObjectQz& parent, eBoneName bone, bool flash) {
    if (&parent == m_disyplayobject) {
        LDebug::Error("形象" + m_disyplayobject->name() + "不能把自己挂在自己身上!");
        return false;
    }
    AttachFeature* carrier = parent.GetAttachFeature();
    if (carrier == nullptr || carrier->m_bReleased || m_bReleased || !BoneName::IsSlot(bone)) {
        return false;
    }
    // A display hangs on one bone at a time. The earlier parent would otherwise delete it with itself.
    if (m_parent.display && (m_parent.display != &parent || m_parent.bone != bone)) {
        LeaveParent();
    }
    m_parent.display = &parent;
    m_parent.bone = bone;
    if (carrier->FindDisplayInfo(bone) == nullptr) {
        auto* info = Take<DisplayObjectInfo>();
        info->_bone = bone;
        info->_displayID = m_disyplayobject->GetDisplayID();
        info->_bDefaultShow = false;
        info->_world = parent.worldType();
        info->_ImportDisplayer = m_disyplayobject->ImportantDisplayObject();
        info->_handle = m_disyplayobject->GetDisplayHandle();
        info->_bNeedFlash = flash;
        carrier->m_arrOtherDisplay[static_cast<std::size_t>(bone)] = {
            .info = info, .display = m_disyplayobject, .requested = false};
        carrier->m_bAnyDisplay = true;
    }
    RemoveSelfCollider();
    parent.UpdateAttachSyn();
    return true;
}

bool AttachFeature::DetachFrom(uint32_t parentHandle) {
    if (parentHandle != ParentHandle()) {
        LDebug::Warning("这个对象不在", {}, {}, 2);
        return false;
    }
    LeaveParent();
    return true;
}

void AttachFeature::LeaveParent() {
    const DisplayObjectQz* parent = m_parent.display.Get();
    AttachFeature* carrier = parent != nullptr ? parent->GetAttachFeature() : nullptr;
    const DisplayObjectInfo* record = carrier != nullptr ? carrier->FindDisplayInfo(m_parent.bone) : nullptr;
    // The slot may hold another display: a cut-scene copy has the link of its original.
    if (record != nullptr && record->_handle == m_disyplayobject->GetDisplayHandle()) {
        carrier->EmptyDisplaySlot(m_parent.bone, m_disyplayobject);
    }
    if (m_object) {
        m_object->ApplyPickVolume();  // `AttachTo` has removed it.
    }
    if (!m_parent.placed) {
        m_parent = {};
        return;
    }
    m_parent.placed = false;
    if (!m_object || m_object->IsSleep()) {
        return;
    }
    m_object->SetActive(true);
    m_object->SetParent(nullptr);
    m_object->SetParentEntityHandle(0);
    m_object->SetCastShadow(false);
    m_disyplayobject->ApplyLayer();  // It was on that of the parent.
    if (carrier != nullptr && carrier->m_object) {
        // Its own position and facing were relative to the bone.
        m_object->SetPos(carrier->m_object->GetPosInWorld());
        m_object->SetRot(carrier->m_object->GetRotate());
        if (PhysicsFeature* physics = m_disyplayobject->GetPhysicsFeature()) {
            physics->SetPosDirty(true);
        }
    }
    // From now on the display follows its own visibility group, and does not stay hidden with the parent.
    m_disyplayobject->SetIsRoot(true);
    m_disyplayobject->ResetVisibleCondition();
}

void AttachFeature::RemoveSelfCollider() {
    if (SceneNodeOption* option = BodyOption()) {
        option->_bNeedCollider = false;
        option->RemovePhysicalBound();
    }
}

}  // namespace LightQz
