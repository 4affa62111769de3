/*
 * Manages the displays that hang on a display's bone slots, and the place this display has on its
 * own parent. `AttachDisplay` only records a request; later passes of `_UpdateAttachDisplay`
 * create the display, wait until both sides are ready and place it. `AttachTo` starts from the
 * other end, with an existing display that enters itself in the parent's slot. The parent's slot
 * holds the record, while the child's `m_parent` holds the undo steps that `LeaveSeat` runs.
 * Taking a child off therefore needs both: undoing the seat and emptying the slot.
 */
#include <string>
#include <utility>

#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/display/features/PhysicsFeature.h"
#include "objects/registry/ObjectSingleton.h"

namespace LightQz {

// The displays that hang on this one ----------------------------------------------------------------------------

DisplayObjectInfo* AttachFeature::FindDisplayInfo(eBoneName bone) const {
    // The `IsSlot` test guards the array index. Null means either that the bone is no slot or that
    // its slot is empty.
    return BoneName::IsSlot(bone) ? m_arrOtherDisplay[static_cast<std::size_t>(bone)].info.get() : nullptr;
}

DisplayObjectInfo* AttachFeature::GetBoneDisplayInfo(eBoneName bone) const {
    DisplayObjectInfo* info = FindDisplayInfo(bone);
    if (info == nullptr && GlobalConfig::UseDevelop()) {
        LDebug::Error("装备不是动画部件，使用失败！");
    }
    return info;
}

// Returns 0 for a bone that is no slot or has had no request yet.
uint32_t AttachFeature::LastDisplayRequest(eBoneName bone) const {
    return BoneName::IsSlot(bone) ? m_lastDisplayRequests[static_cast<std::size_t>(bone)] : 0;
}

// The counter is shared by all displays and is raised before it is stored, so the first request
// gets 1. Attaching and deleting both count, even when they are refused or find nothing. A
// remembered number that still matches means that no later request came for this bone.
void AttachFeature::CountDisplayRequest(eBoneName bone) {
    static uint32_t requests = 0;
    if (BoneName::IsSlot(bone)) {
        m_lastDisplayRequests[static_cast<std::size_t>(bone)] = ++requests;
    }
}

// The result can be null although the slot has a record: before the display is created, and after
// it has disappeared.
DisplayObjectQz* AttachFeature::GetAttachedDisplay(eBoneName bone) const {
    return BoneName::IsSlot(bone) ? m_arrOtherDisplay[static_cast<std::size_t>(bone)].display.Get() : nullptr;
}

// Writes `bone` in either case; an empty slot gives `eMax_Bone` and false.
bool AttachFeature::GetBoneAndFlashMsg(int32_t slot, eBoneName& bone) const {
    const DisplayObjectInfo* info = FindDisplayInfo(static_cast<eBoneName>(slot));
    bone = info != nullptr ? info->_bone : eBoneName::eMax_Bone;
    return info != nullptr && info->_bNeedFlash;
}

std::map<int32_t, int32_t> AttachFeature::GetRealTimeAttachInfo() const {
    std::map<int32_t, int32_t> displayIds;
    for (std::size_t slot = 0; slot < kBoneSlots; ++slot) {
        // Slots flagged in `m_arrOutPartAttach` are left out. If slot 2 holds display 500 and is
        // not flagged, the result contains 2 -> 500.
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
    // Nothing is created here. The record waits in the slot until `_UpdateAttachDisplay` finds its
    // handle at 0.
    Pooled<DisplayObjectInfo> info = Take<DisplayObjectInfo>();
    info->CopyFrom(request);
    info->_bDefaultShow = false;
    info->_ImportDisplayer = m_ImportantedObject;
    info->_uROVMask = request.uRov;
    m_arrOtherDisplay[static_cast<std::size_t>(request.ebone)] = {
        .info = std::move(info), .display = {}, .requested = true};
    m_bAnyDisplay = true;
    return true;
}

// Moves each slot at most one step per pass: create, drop, or place. A display created in this
// pass is therefore placed in a later one, even if it is ready at once.
void AttachFeature::_UpdateAttachDisplay() {
    for (std::size_t slot = 0; slot < kBoneSlots; ++slot) {
        DisplayObjectInfo* info = m_arrOtherDisplay[slot].info.get();
        if (info == nullptr) {
            continue;
        }
        const auto bone = static_cast<eBoneName>(slot);
        // If the creation returns the handle 0, the next pass tries again. With another handle but
        // no display behind it, the next pass empties the slot.
        if (info->_handle == 0) {
            CreateAttachedDisplay(m_arrOtherDisplay[slot]);
        } else if (DisplayObjectQz* child = GetAttachedDisplay(bone); child == nullptr) {
            // `PlaceDisplay` sets `_otherParent`, so a child is placed once. Both bodies must be
            // ready, because placing uses the child's body and this display's bones.
            EmptyDisplaySlot(bone);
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
    // The body stays inactive until `Seat` has put it below its bone, so it does not appear at its
    // place of creation.
    if (DynamicObject* body = child->_GetInnerObject()) {
        body->SetActive(false);
    }
    if (PhysicsFeature* physics = child->GetPhysicsFeature()) {
        physics->SetNeedAutoCloseHeight(false);
    }
}

// Expects a child that is initialised, since its body and its attach feature are used without a
// test. The record takes over the current show state of this display, replacing the false that it
// was created with.
void AttachFeature::PlaceDisplay(DisplayObjectQz& child, DisplayObjectInfo& info) {
    DynamicObject& body = *child._GetInnerObject();
    info._otherParent = this;
    info._bDefaultShow = m_disyplayobject->IsShow();
    child.SetShow(info._bDefaultShow);
    child.SetShield(m_object->IsShield());

    // A missing bone is only logged. The placing goes on with the node that `GetOrAddBone`
    // returns.
    if (m_disyplayobject->_GetBoneObject(info._bone) == nullptr) {
        LDebug::Error("Display " + m_object->GetName() +
                      " have not the bone--:" + std::string(BoneName::GetBoneName(info._bone)) +
                      "  AttachObject is--:" + body.GetObject()->Name());
    }
    body.SetVisible(false);
    child.SetworldType(info._world);
    AttachFeature& link = *child.GetAttachFeature();
    link.RemoveSelfCollider();  // It had none to remove if it was attached while it loaded.
    // The undo steps are kept by the child's feature and not by this one, so the child can leave
    // its seat from either side: through its own `LeaveParent` or through `DeleteAttachedDisplay`
    // here.
    link.m_parent.seat = Seat(child, GetOrAddBone(info._bone));
    if (body.m_voz && !body.m_voz->_bCreateShadow) {
        child.SetCastShadow(false);
    }
    OnDisplayAttached(child, info);
}

/// Makes the child depend on this display. Each step is followed by the one that undoes it.
AttachFeature::UndoSteps AttachFeature::Seat(DisplayObjectQz& child, runtime::Node* bone) {
    DynamicObject& body = *child._GetInnerObject();
    UndoSteps undo;

    // The parent is set before position and rotation are cleared, so the zeros are relative to the
    // bone. `LeaveSeat` runs the undo steps in the order in which they were added; the body has
    // thus left the bone before the next step gives it a world position.
    body.SetParent(bone);
    body.SetActive(true);
    undo.emplace_back([&body] { body.SetParent(nullptr); });

    child.StopMove();
    child.StopRotate();
    body.SetPos({});
    body.SetRot(0);
    body.SetEuler({});
    undo.emplace_back([&child, &body, carrier = m_object] {
        if (carrier) {  // The child's own position and facing were relative to the bone.
            body.SetPos(carrier->GetPosInWorld());
            body.SetRot(carrier->GetRotate());
            if (PhysicsFeature* physics = child.GetPhysicsFeature()) {
                physics->SetPosDirty(true);
            }
        }
    });

    body.SetCullLayer(BodyLayer());
    undo.emplace_back([&child] { child.ApplyLayer(); });

    body.SetParentEntityHandle(m_object->GetObjectHandle());
    undo.emplace_back([&body] { body.SetParentEntityHandle(0); });

    // The undo step holds a reference to the option, which may be gone by then, and its own copy
    // of `m_voz`, so it erases the entry that was added even if the body's member has changed
    // since.
    if (SceneNodeOption* option = BodyOption(); option != nullptr && body.m_voz) {
        option->_next.push_back(body.m_voz);
        undo.emplace_back([option = runtime::Ref(option), next = body.m_voz] {
            if (option) {
                std::erase(option->_next, next);
            }
        });
    }

    // The child follows its own visibility group again later, and does not stay hidden with this display.
    child.SetIsRoot(false);
    const Condition parentsVisible = runtime::Bind<&AttachFeature::ParentsVisible>(this);
    child.Conditions().AddCondition(parentsVisible);
    undo.emplace_back([&child, parentsVisible] {
        child.SetIsRoot(true);
        child.Conditions().RemoveCondition(parentsVisible);
        child.ResetVisibleCondition();
    });
    return undo;
}

// The order matters: the child leaves its seat, the hook runs while the record still exists, the
// slot is emptied, and the child is deleted last. A lookup during the deletion then no longer
// finds it in the slot. The return value tells whether there was a record, not whether a display
// had been created.
bool AttachFeature::DeleteAttachedDisplay(eBoneName bone, bool notify) {
    CountDisplayRequest(bone);
    DisplayObjectInfo* info = FindDisplayInfo(bone);
    if (info == nullptr) {
        return false;
    }
    DisplayObjectQz* child = GetAttachedDisplay(bone);
    if (child != nullptr) {
        // The child's node must not stay below this body, which may be destroyed or cached before it.
        if (AttachFeature* link = child->GetAttachFeature()) {
            link->LeaveSeat();
        }
        if (notify && child->_GetInnerObject() != nullptr) {
            OnDisplayDettached(*info);
        }
    }
    EmptyDisplaySlot(bone);
    if (child != nullptr) {
        ObjectSingleton::Inst->DeleteDisplayObject(child->GetDisplayHandle());
    }
    return true;
}

// The slot must have a record. It is cleared before the record is destroyed, so code that runs
// during `Destroy` sees an empty slot. Only a slot with `requested` set lowers `m_waitAttach`;
// those filled by `AttachTo` leave it alone.
void AttachFeature::EmptyDisplaySlot(eBoneName bone) {
    const DisplaySlot slot = std::exchange(m_arrOtherDisplay[static_cast<std::size_t>(bone)], {});
    if (slot.requested) {
        --m_waitAttach;
    }
    slot.info->Destroy();
}

// This display on its parent ------------------------------------------------------------------------------------

bool AttachFeature::AttachTo(DisplayObjectQz& parent, eBoneName bone, bool flash) {
    if (&parent == m_disyplayobject) {
        LDebug::Error("形象" + m_disyplayobject->name() + "不能把自己挂在自己身上!");
        return false;
    }
    AttachFeature* carrier = parent.GetAttachFeature();
    // Nothing has been changed up to here, so a refused call leaves an earlier attachment as it
    // was.
    if (carrier == nullptr || carrier->m_bReleased || m_bReleased || !BoneName::IsSlot(bone)) {
        return false;
    }
    // A display hangs on one bone at a time. The earlier parent would otherwise delete it with itself.
    if (m_parent.display && (m_parent.display != &parent || m_parent.bone != bone)) {
        LeaveParent();
    }
    m_parent.display = &parent;
    m_parent.bone = bone;
    // An existing record is kept, as when the slot was filled by `AttachDisplay`. Otherwise the
    // new record gets this display's handle at once, which keeps `_UpdateAttachDisplay` from
    // creating a second display for it and lets it go straight to placing.
    if (carrier->FindDisplayInfo(bone) == nullptr) {
        Pooled<DisplayObjectInfo> info = Take<DisplayObjectInfo>();
        info->_bone = bone;
        info->_displayID = m_disyplayobject->GetDisplayID();
        info->_bDefaultShow = false;
        info->_world = parent.worldType();
        info->_ImportDisplayer = m_disyplayobject->ImportantDisplayObject();
        info->_handle = m_disyplayobject->GetDisplayHandle();
        info->_bNeedFlash = flash;
        carrier->m_arrOtherDisplay[static_cast<std::size_t>(bone)] = {
            .info = std::move(info), .display = m_disyplayobject, .requested = false};
        carrier->m_bAnyDisplay = true;
    }
    RemoveSelfCollider();
    parent.UpdateAttachSyn();
    return true;
}

// The handle must be that of the current parent, so a late call that names an earlier parent
// cannot take the display off its new one.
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
        carrier->EmptyDisplaySlot(m_parent.bone);
    }
    if (m_object) {
        m_object->ApplyPickVolume();  // `AttachTo` has removed it.
    }
    if (m_parent.seat.empty()) {
        m_parent = {};
    } else {
        LeaveSeat();
    }
}

// The list is emptied before the steps run, so a second or nested call does nothing. The steps
// refer to the body directly; `m_object` is therefore tested again before each one, and the rest
// are skipped once the body is gone.
void AttachFeature::LeaveSeat() {
    for (const auto& undo : std::exchange(m_parent.seat, {})) {
        if (m_object) {
            undo();
        }
    }
}

void AttachFeature::RemoveSelfCollider() {
    if (SceneNodeOption* option = BodyOption()) {
        option->_bNeedCollider = false;
        option->RemovePhysicalBound();
    }
}

}  // namespace LightQz
