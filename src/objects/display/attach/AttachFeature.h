#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "objects/display/attach/AttachInfo.h"
#include "objects/display/features/Feature.h"
#include "objects/registry/DisplayRef.h"

namespace LightQz {

class DisplayObjectInfo;
class SceneNodeOption;

/// Holds what hangs on the bone slots of a display: per slot at most one other display and a list of resources. It
/// places them once they are loaded, and reveals the display when the conditions of all features hold. It is also the
/// link to the parent when this display hangs on another one. A slot outside the array counts as an empty one.
///
/// AttachFeature.cpp implements the resources, and AttachFeatureDisplays.cpp the displays.
class AttachFeature : public Feature {
public:
    using AttachList = std::vector<runtime::Ref<AttachInfo>>;

    using Feature::Feature;

    /// Requests the default attachments of the display's row.
    bool InitSelf() override;
    void Update(double fTime, float fDTime) override;
    /// Leaves the parent, deletes the attached displays and destroys the attached resources.
    void WillDestroy() override;
    void Destroy() override;
    /// Copies the link to the parent, but no attachment.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Returns false for a second display on a slot, and for a resource other than a sound that the slot has already.
    bool AttachByInfo(const DisplayAttachInfo& request);
    /// Deletes the slot's display, or destroys the slot's attachment of that resource.
    virtual bool DetachObject(eBoneName bone, int32_t resID, bool bIsDisplay);
    /// Destroys the slot's attachment of that resource, unless somebody has requested it to stay.
    void DetachTemporary(eBoneName bone, int32_t resID);
    /// Hides the slot's attachment of that resource, or puts it on again. Returns whether that changed anything.
    bool SetLaidAside(eBoneName bone, int32_t resID, bool aside);
    /// Destroys this one attachment if it is on its slot. A slot can hold several sounds with the same id.
    void Detach(AttachInfo& info);
    /// Deletes the slot's display and takes off its resources. Without `destroy` those stay in the world until this
    /// display is deleted.
    bool DetachAllObject(eBoneName bone, bool destroy);
    /// Takes everything off all slots, without destroying the resources.
    void RemoveAttach();
    /// Whether no request is pending. A display request is pending until it is detached.
    bool IsAllAttached() const { return m_waitAttach < 1; }

    // This display as the attachment of another one.
    /// The parent places this display in its next update, unless the slot is taken.
    bool AttachTo(DisplayObjectQz& parent, eBoneName bone, bool flash);
    /// Leaves this display on the ground below the parent, and facing like it. False if the handle is not that of the
    /// parent.
    virtual bool DetachFrom(uint32_t parentHandle);
    eBoneName parentBone() const { return m_parent.bone; }
    /// 0 if there is no parent.
    uint32_t ParentHandle() const { return m_parent.display.Handle(); }
    /// Whether the body is marked visible. An attached display waits for this condition of its parent.
    bool ParentsVisible() const;
    void RemoveSelfCollider();

    /// Takes everything that hangs on the display to another world.
    void SetWorldType(eWorldType world);

    // These change all resources of a slot.
    virtual void SetPositionOffset(eBoneName bone, runtime::Vec3 offset);
    void SetScaleOffset(eBoneName bone, runtime::Vec3 scale);
    void SetRotationOffset(eBoneName bone, runtime::Vec3 euler);

    /// Shows or hides the resource at that index of the slot's list.
    void SetAttachShow(eBoneName bone, bool visible, int32_t index);
    void SetAttachVisible(eBoneName bone, int32_t resID, bool visible);
    bool GetAttachShow(eBoneName bone, int32_t index) const;
    /// The flag is stored in the row, which all displays of this id share.
    void SetAttachSyn(eBoneName bone, bool synchronise, int32_t index);
    bool GetAttachSyn(eBoneName bone, int32_t index) const;
    /// Makes every resource read its synchronise flag from the row again.
    void UpdateAttachSyn();

    /// Null if the slot has no list.
    const AttachList* GetBoneAttachInfo(eBoneName bone) const;
    /// The record of the slot's display, or null.
    DisplayObjectInfo* FindDisplayInfo(eBoneName bone) const;
    /// The unique number of the last request to attach or detach a display on the slot, also if that changed nothing.
    uint32_t LastDisplayRequest(eBoneName bone) const;
    /// The same, but an empty slot logs an error in development mode.
    DisplayObjectInfo* GetBoneDisplayInfo(eBoneName bone) const;
    /// Null unless the slot's display has been created and has not been deleted.
    DisplayObjectQz* GetAttachedDisplay(eBoneName bone) const;
    /// Returns the flash flag of the slot's display and stores its bone, or `eMax_Bone` for an empty slot.
    bool GetBoneAndFlashMsg(int32_t slot, eBoneName& bone) const;
    /// The display ids by slot, for the slots that hold a display and no list.
    std::map<int32_t, int32_t> GetRealTimeAttachInfo() const;
    /// Requests the resources that the other feature has on its bones. Null is ignored.
    void PostChangeAttachDis(const AttachFeature* other, eWorldType world);

    // These visit in the order of the slots. `visit` receives a reference, and may attach and detach.
    template <class Visit>
    void ForeachDisplay(Visit visit) const {
        for (std::size_t slot = 0; m_bAnyDisplay && slot < kBoneSlots; ++slot) {
            if (DisplayObjectQz* display = GetAttachedDisplay(static_cast<eBoneName>(slot))) {
                visit(*display);
            }
        }
    }
    template <class Visit>
    void ForeachObject(Visit visit) const {
        for (std::size_t slot = 0; m_bAnyPart && slot < kBoneSlots; ++slot) {
            ForeachObject(static_cast<eBoneName>(slot), visit);
        }
    }
    template <class Visit>
    void ForeachObject(eBoneName bone, Visit&& visit) const {
        for (std::size_t index = 0; index < PartCount(bone); ++index) {
            if (AttachInfo* info = PartAt(bone, index)) {
                visit(*info);
            }
        }
    }

    const std::shared_ptr<DISPLAYCONFIG>& GetDisplayconfig() const { return m_display; }
    void SetDisplayconfig(std::shared_ptr<DISPLAYCONFIG> row) { m_display = std::move(row); }

protected:
    // Called after something has been placed, and when it is taken off. A resource that is destroyed gets no call.
    virtual void OnObjectAttached(AttachInfo& info) { info.UpdateAttachVisible(); }
    virtual void OnObjectDettached(AttachInfo& /*info*/) {}
    virtual void OnDisplayAttached(DisplayObjectQz& /*child*/, DisplayObjectInfo& /*info*/) {}
    virtual void OnDisplayDettached(DisplayObjectInfo& /*info*/) {}

private:
    struct DisplaySlot {
        Pooled<DisplayObjectInfo> info;
        DisplayRef display;
        bool requested = false;  // It counts in `m_waitAttach`.
    };
    using UndoSteps = std::vector<std::function<void()>>;
    struct ParentLink {
        DisplayRef display;  // None for a display that the parent has created.
        eBoneName bone = eBoneName::eMax_Bone;
        UndoSteps seat;  // It makes this display independent again. Empty until the parent has placed it.
    };

    std::size_t PartCount(eBoneName bone) const;
    AttachInfo* PartAt(eBoneName bone, std::size_t index) const;
    /// Requests the row's default attachments and makes the feature reveal the display.
    void CreateDisplayPlugins();
    SceneNodeOption* BodyOption() const;
    /// The layer that is in use, which differs from that of the world after `SetCullLayer`.
    eCullLayerDefine BodyLayer() const;
    /// Whether the body is visible, requested to show and not shielded.
    bool IsBodyVisible() const;
    void RemoveFromBodyOption(const SceneNodeOption* option);
    /// The node of the bone. A body that lacks the bone gets one at its root.
    runtime::Node* GetOrAddBone(eBoneName bone) const;
    void OnVisibleCondition(bool visible);
    void _DetachAll();

    bool AttachResource(const DisplayAttachInfo& request);
    void UpdateSynOnAttached(AttachInfo& info) const;
    void _UpdateAttachPart();
    void SetState(AttachInfo& info, eAttachState state);
    void _Attach(AttachInfo& info);
    /// Detaches a record that has left its list.
    void Release(AttachInfo& info, bool destroy);
    bool DetachResource(eBoneName bone, int32_t resID);
    /// Shows the resource if the row and the body allow it. A hidden body leaves that to a later update.
    void _UpdateAttachShow(AttachInfo& info);

    void CountDisplayRequest(eBoneName bone);
    bool AttachDisplay(const DisplayAttachInfo& request);
    void _UpdateAttachDisplay();
    void CreateAttachedDisplay(DisplaySlot& slot);
    void PlaceDisplay(DisplayObjectQz& child, DisplayObjectInfo& info);
    UndoSteps Seat(DisplayObjectQz& child, runtime::Node* bone);
    bool DeleteAttachedDisplay(eBoneName bone, bool notify);
    /// Drops the record of the slot.
    void EmptyDisplaySlot(eBoneName bone);
    void LeaveParent();
    void LeaveSeat();

    std::array<DisplaySlot, kBoneSlots> m_arrOtherDisplay;
    std::array<std::optional<AttachList>, kBoneSlots> m_arrOutPartAttach;
    std::array<uint32_t, kBoneSlots> m_lastDisplayRequests{};
    // Most displays never have an attachment, and these spare them the walk over the slots.
    bool m_bAnyDisplay = false, m_bAnyPart = false;
    AttachList m_detached;  // taken off without being destroyed
    int32_t m_waitAttach = 0;
    bool m_bReleased = false;  // The display has been deleted, so nothing more is accepted.
    ParentLink m_parent;
};

}  // namespace LightQz
