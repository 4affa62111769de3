#pragma once

#include <cstdint>
#include <string>

#include "kernel/core/LeakTracker.h"
#include "kernel/pool/PoolManager.h"
#include "objects/display/DisplayAttachInfo.h"
#include "objects/tables/DISPLAYCONFIG.h"

namespace LightQz {

class AnimationObject;
class AnimationObject2D;
class DynamicObject;
class EngineObject;
class ObjectBaseInfo;

enum class eAttachState {
    eLoading,  // The display waits for it before it reveals itself.
    ePlaced,
    eEnded,  // It could not be loaded, or has been taken off.
};

/// The fields of `AttachInfo` that a copy takes over.
struct AttachFields {
    // What is attached.
    int32_t m_uResId = 0;
    std::string m_strResName;
    eObjectType m_eObject = eObjectType::eMaxObjectTypeNums;  // By default the kind follows from the resource.
    eCullLayerDefine m_cullLayer = eCullLayerDefine::eCL_Default;
    uint32_t m_nROV = 0;
    int32_t m_iSortingOrder = 0;
    bool m_bNeedFlash = false;

    // Where it is attached.
    eBoneName m_bone = eBoneName::eWeapon_l;
    bool m_bIsSkeleton = false;
    int32_t m_idx = 0;  // its index in the slot's list when it was added; it selects the flags of the display's row
    float m_fSize = 1;
    runtime::Vec3 m_fDeltaScale;
    runtime::Vec3 m_srcPosition;  // of the node when it was loaded
    runtime::Vec3 m_posOffset, m_scaleOffset, m_rotationOffset;
    bool m_bUseAbsSize = false;
    runtime::Vec3 m_vAbsScale;
    bool m_bNeedRotation = true;  // A 2D object turns with the object that it follows.
    float m_fPhysicalRadius = 1;

    // The engine object, which the record owns.
    uint32_t m_uObjectHandle = 0;
    runtime::Ref<DynamicObject> m_obj;
    runtime::Ref<AnimationObject> m_aobj;    // the same object, if it is one
    runtime::Ref<AnimationObject2D> m_sobj;  // likewise
    runtime::Ref<runtime::Node> m_ent;       // its node, once that is loaded
    runtime::Ref<runtime::Node> m_parent;
    eAttachState m_state = eAttachState::eLoading;
    bool m_bBodyHidden = false;   // It was to be shown while the body was hidden, and appears with it.
    bool m_bJustLoaded = false;   // The callbacks of the request are still to be called.
    bool m_bNeedDettach = false;  // It asks the attach feature to remove it.
    bool m_bTemporary = false;    // All who have requested it are temporary users.

    bool m_bShow = true;
    // It is visible while the first two are set and the third is not.
    bool m_visible = true;        // the request of the scripts
    bool m_bOwnerVisible = true;  // the visible flag of the display
    bool m_bLaidAside = false;    // A cut scene has taken it off for a while.
    bool m_bNeedShield = false;

    int32_t m_treeId = 0;
    float m_fPlaySpeed = 1;
    bool m_bAutoPlay = true;
    bool m_bSyncAnimation = false;  // It plays the animations of the display's body.

    OnObjectCreated m_onCreated;
    OnSceneNodeCreated m_ongobj;
    runtime::Value m_ongobjData = 0;
};

/// One resource on a bone slot of a display, such as a weapon or an effect. It owns the engine object and remembers how
/// to place it. The attach feature creates it with `runtime::Make`, places it once it is loaded, and destroys it.
class AttachInfo : public runtime::Object, public LeakTracker, public AttachFields {
public:
    AttachInfo(const DisplayAttachInfo& request, float size, const DISPLAYCONFIG::Offsets& offsets);

    /// Deletes the engine object. Overrides call it last; afterwards references to the record are null.
    void Destroy() override;
    /// The copy shares the engine object, and keeps its own colour.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Creates the engine object, which starts to load.
    virtual void CreateAttach();
    /// Whether it is loaded and not yet placed. What comes with the extra pack loads long after its load has failed.
    bool IsNeedAttach() const { return m_state != eAttachState::ePlaced && m_ent; }
    bool IsAttached() const { return m_state == eAttachState::ePlaced; }
    /// Whether there is no engine object that could be placed, now or later.
    bool HasFailed() const;
    /// The first call with a parent after a load calls the request's callbacks and applies the absolute scale.
    void SetParent(runtime::Node* parent, float absoluteScale);
    void UpdateAbsScale(runtime::Vec3 scale);
    /// Receives the display's absolute size.
    virtual void UpdateAbsSize(runtime::Vec3 /*size*/) {}
    virtual void SetWorldType(eWorldType world);

    bool GetVisiable() const { return m_visible; }
    void SetAttachVisible(bool visible) { ChangeVisible(m_visible, visible); }
    /// Switches the renderers directly, without the engine object's flags.
    void SetAttachVisible_Force(bool visible);
    /// The display passes its own visible flag on, which does not change the request of the scripts.
    void SetOwnerVisible(bool visible) { ChangeVisible(m_bOwnerVisible, visible); }
    /// Hides it, whatever the scripts request, until it is put on again.
    void SetLaidAside(bool aside) { ChangeVisible(m_bLaidAside, aside); }
    /// Applies the three flags.
    virtual void UpdateAttachVisible();
    void SetAttachShow(bool show);
    void SetAttachShield(bool shield);

    void SetAttachSyn(bool synchronise) { m_bSyncAnimation = synchronise; }
    /// The id 0 is ignored.
    void SetAttachAnimTree(int32_t treeId) { m_treeId = treeId != 0 ? treeId : m_treeId; }
    /// Switches the engine object's state machine to `m_treeId`.
    void SetAnimationTree();

    // An offset that is set before the load is applied when the node exists.
    void SetPositionOffset(runtime::Vec3 offset);
    void SetScaleOffset(runtime::Vec3 scale);
    void SetRotationOffset(runtime::Vec3 euler);

    runtime::Color m_color = runtime::kWhite;  // The display applies it.

protected:
    bool IsAsset() const override { return false; }
    /// Creates the engine object from the record. Returns whether there is a dynamic object.
    bool CreateObject(Pooled<ObjectBaseInfo> info);
    bool IsVisible() const { return m_visible && m_bOwnerVisible && !m_bLaidAside; }

private:
    void _OnModelLoaded(EngineObject& object, uint32_t userValue, const runtime::Value& userObject);
    /// Whether the engine object exists and is instantiated.
    bool HasOption() const;
    void ChangeVisible(bool& flag, bool value);
};

/// An attachment that keeps a fixed margin around the display's absolute size, such as a ring around a body.
class AttachScaleOffsetInfo final : public AttachInfo {
public:
    using AttachInfo::AttachInfo;

    void UpdateAbsSize(runtime::Vec3 size) override;
};

}  // namespace LightQz
