#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "objects/engine/BoneName.h"
#include "objects/engine/EngineObject.h"
#include "objects/registry/PickResult.h"
#include "resources/core/ResourceUse.h"
#include "runtime/scene/Node.h"

namespace LightQz {

class UseEventData;

/// The local placement of a node that `AddBone` creates.
struct BoneOffsets {
    runtime::Vec3 position;
    runtime::Vec3 scale{1, 1, 1};
    runtime::Vec3 euler;
};

/// The colours and the width of an outline.
struct OutlineStyle {
    runtime::Vec4 color1, color2;
    float width = 0;
};

/// An engine object that shows one resource. It loads the resource, instantiates it as a node tree within the per-frame
/// budgets, applies the record, and gives node and resource back when it is destroyed. A parked object keeps both.
///
/// Every setter writes to the record first and touches the node only while the object is ready, so values that are set
/// during the load are not lost. Each section below names the source file that implements it.
class ObjectWrapper : public EngineObject {
public:
    using EngineObject::EngineObject;

    // Loading, parking and destruction: ObjectWrapper.cpp.
    void Destroy() override;
    bool IsInited() const final { return m_nObjectState == eObjectState::eReady; }
    bool IsDestroyed() const { return m_bDestroyed; }
    /// Whether the object is parked.
    bool IsSleep() const { return m_nObjectState == eObjectState::eAsleep; }
    /// Advances the load. Returns false while the object is asleep or waits for the start budget.
    bool Update(double fTime, float fDTime) override;
    bool LateUpdate(double /*fTime*/, float /*fDTime*/) override { return true; }
    /// Whether the load has ended without making the object ready.
    virtual bool HasLoadFailed() const;
    /// Makes an object whose load has failed ready with an empty node. Displays call this, because scripts wait for
    /// them. Such an object must not be parked.
    void UseEmptyNode();
    /// From 0 to 1; the download is the first 0.7.
    float GetProcess() const { return m_fObjectInitProcess; }
    /// The root node, or null.
    runtime::Node* GetObject() const { return m_Object.Get(); }

    /// True parks the object, which forgets its present user. False is the first step of a revival.
    virtual void SetDeepSleep(bool sleep);
    /// False for a parked object whose node has been destroyed, for example with the scene that it was in.
    virtual bool CanRevive() const { return static_cast<bool>(m_Object); }
    /// Gives a parked object a new handle and record. Its next update applies the record and raises `notify`.
    virtual void Revive(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify);
    /// Resets the main colour and the hit flash of the materials.
    void SetReviveMatProperty();
    /// Raises the creation notification again if the node exists.
    void InitReadyObject();
    // Together these make the next update start the load again.
    void SetNeedInit() { m_nObjectState = eObjectState::eNotInstantiated; }
    void SetNeedReloadResource(bool need) { m_load = need ? eLoadStep::eWaiting : eLoadStep::eRequested; }
    /// Shows an instance of the resource until the object's own one is ready.
    void UseDefaultResource(Resource* resource);
    /// An important object starts its load even when the start budget is spent.
    void SetImportObjectWrapper(bool important);

    /// Refills both per-frame budgets. The registry calls it once per frame.
    static void ResetInitNum();
    /// Spends one of the frame's starts, whatever the answer. Returns whether the load may start now.
    bool CanInited() const;
    /// Spends one of the frame's instantiations, whatever the answer. Returns whether there was one left.
    static bool CanInst();
    static inline int32_t s_nFrameObjectInitNums = 4, s_nFrameObjectInstan = 1;
    /// False instantiates in the resource's callback, outside the budget.
    static inline bool s_bUseSmoothInst = true;

    // Placement: ObjectWrapperTransform.cpp. Angles are in degrees.
    runtime::Vec3 GetPos() const { return m_ObjectInfo->m_vPos; }
    void GetPosValue(runtime::Vec3& position) const { position = GetPos(); }
    runtime::Vec3 GetWorldPosValue();
    bool UpdateHeight(float y);
    // The node's scale is the product of the scale and the logic size.
    runtime::Vec3 GetScale() const { return m_ObjectInfo->m_vScale; }
    void SetScale(runtime::Vec3 scale);
    void SetScaleXYZ(float x, float y, float z) { SetScale({x, y, z}); }
    runtime::Vec3 GetLogicSize() const { return m_use.logicSize; }
    void SetLogicSize(runtime::Vec3 size);
    void SetLogicSizeXYZ(float x, float y, float z) { SetLogicSize({x, y, z}); }
    float GetRotate() const { return m_ObjectInfo->m_vRotate.y; }
    runtime::Vec3 GetVecRotate() const { return m_ObjectInfo->m_vRotate; }
    /// Sets the facing, which turns the node about y, or about z in a 2D game.
    virtual void SetRot(float facing);
    void SetEuler(runtime::Vec3 euler);
    /// Turns the object towards a map position.
    virtual void SetDirection(runtime::Vec3 destination);
    /// Converts a facing in the world to the direction of the right side on the map.
    static float UpdateAngle(float facing);
    float GetYDirection() const { return UpdateAngle(GetRotate()); }
    /// The unit vector to the right, which is (cos y, 0, -sin y) for the facing y.
    runtime::Vec3 GetDirectionXYZ() const;
    void _ForceUpdateTransfrom();
    /// Places the node as the record says, for example after a cut scene has moved only the node.
    void ApplyPlacement();

    void SetLayer(eLayerDefine layer) { m_ObjectInfo->m_elayer = layer; }
    void SetCullLayer(eCullLayerDefine layer);
    void SetWorldType(eWorldType world);
    bool IsCopyObject() const { return m_ObjectInfo->m_worldType != eWorldType::eTrueWorld; }

    // Bone slots: ObjectWrapperTransform.cpp. A value outside the slots is an empty slot that cannot be filled.
    runtime::Node* GetBone(eBoneName bone) const;
    SlotNodes& GetBoneMap() { return m_arrBone; }
    std::array<runtime::Ref<SceneNodeOption>, kBoneSlots>& GetBoneMapVOZ() { return m_arrBoneOpt; }
    /// Creates a node for an empty slot; a filled slot returns its node unchanged. Null before instantiation.
    runtime::Node* AddBone(eBoneName bone, runtime::Node* parent, const BoneOffsets& offsets = {});
    /// Empties the slot and leaves its node where it is.
    void RemoveBone(eBoneName bone);
    /// Returns false and leaves `position` unchanged if the slot is empty.
    bool GetBonePos(eBoneName bone, bool world, runtime::Vec3& position) const;
    /// Like `GetBonePos`, but fills an empty slot with a node at the root, and converts `position` to map units.
    bool GetModelWorldBonePos(eBoneName bone, bool world, runtime::Vec3& position);

    // Visibility and appearance: ObjectWrapperAppearance.cpp.
    bool IsActive() const { return m_ObjectInfo->m_bActive; }
    void SetActive(bool active);
    bool IsVisible() const { return m_ObjectInfo->m_bVisbile; }
    void SetVisible(bool visible) { SetShowFlag(m_ObjectInfo->m_bVisbile, visible); }
    bool IsNeedShow() const { return m_ObjectInfo->m_bNeedShow; }
    void SetNeedShow(bool show) { SetShowFlag(m_ObjectInfo->m_bNeedShow, show); }
    bool IsShield() const { return m_ObjectInfo->m_bShield; }
    void SetShield(bool shield);
    void UpdateShowState() { _Show(); }
    /// Called after each change of the visible flag and of the request to show, before the node follows. A shield is no
    /// such change, as the listener decides about it. Parking the object removes the listener.
    void SetShowListener(runtime::Delegate<void()> listener) { m_use.showChanged = std::move(listener); }
    /// Whether the root renderer is enabled.
    bool IsShowing() const;
    /// 0 before instantiation.
    uint32_t ROVMask() const;
    void SetROVMask(uint32_t mask);
    int32_t GetVertexNum() const;
    int32_t GetFaceNum() const;

    /// Only stores the flag, which the display and its shadow feature read.
    void SetCastShadow(bool cast) { m_ObjectInfo->m_bCastShadow = cast; }
    bool GetCastShadow() const { return m_ObjectInfo->m_bCastShadow; }
    void SetCastDistortion(bool distortion);
    bool GetCastDistortion() const;
    void SetCastGray(bool gray);
    bool GetCastGray() const;
    /// Switches the shaders to their outline variants and back. Objects attached to bones keep theirs.
    void SetCastOutline(bool outline, const OutlineStyle& style);
    /// Receives 0xRRGGBB. No kind of object shows it.
    virtual void SetXRayColor(uint32_t /*color*/) {}

    // The materials receive the colour times the colour scale.
    void SetVecColor(float r, float g, float b);
    /// A call that changes only `a` is ignored.
    void SetVecColorScale(float r, float g, float b, float a);
    void UseDefaultColorScale();
    runtime::Vec4 GetColorScale() const { return m_ObjectInfo->m_vColorScale; }
    void SetFlashLevel(float level);
    void ForceSetAlpha(float alpha);
    /// Returns false before instantiation. No node name means the root.
    bool SetMaterialProperty(std::optional<std::string_view> nodeName, std::string_view property, runtime::Vec4 value);
    void SetSortingOrder(int32_t order);
    /// The speed factor of an effect's animations.
    float UpdateScale() const { return m_use.updateScale; }
    void SetUpdateScale(float scale);

    // Picking: ObjectWrapperAppearance.cpp.
    bool GetPick() const { return m_ObjectInfo->m_bCanPick; }
    void SetPick(bool canPick) { m_ObjectInfo->m_bCanPick = canPick; }
    void SetCollider(bool need) { m_ObjectInfo->m_bNeedCollider = need; }
    void SetColliderSize(runtime::Vec3 center, runtime::Vec3 size);
    /// Passes the record's collider shape to the option component.
    virtual void UpdateCollider();
    /// Whether the ray hits the object. The base throws AbstractMethodError.
    virtual bool Ray(const runtime::Ray& ray);
    PickResult& GetPickResult() { return m_use.pick; }
    int32_t PickWeight() const { return m_use.pick._PickWeight; }
    void SetPickWeight(int32_t weight) { m_use.pick._PickWeight = weight; }
    const runtime::Value& PickResultObj() const { return m_use.pick._oCustom; }
    void SetPickResultObj(runtime::Value value) { m_use.pick._oCustom = std::move(value); }
    bool DeepPick() const { return m_use.deepPick; }
    void SetDeelPick(bool deep) { m_use.deepPick = deep; }

    /// Deactivates the object for a random time between the two values, in milliseconds. The time runs once the object
    /// is ready, and only for the kinds that call `UpdateDelay`.
    void SetDelay(int32_t minimum, int32_t maximum);

    // Game events for the animation-event tree. An animation object keeps the record until the next event, and other
    // kinds ignore it.
    virtual void PassEvent(Pooled<UseEventData> usd);
    virtual void PassFullEvent(int32_t nEventTree, Pooled<UseEventData> usd);

protected:
    // The steps of the load, in the order in which `ResourceLoaded` runs them.
    virtual void ResourceLoaded(Resource& resource);
    /// Creates the node and makes the object ready. If the object is not ready afterwards, the load has failed.
    /// Instances come from `m_res`, which gives them back.
    virtual void _GetSceneNodeByRes(Resource& resource);
    /// Fills the bone slots.
    virtual void _SyncBone() {}
    /// Applies the record to the node, which is new or has had another user before.
    virtual void _UpdateObjectInfo();
    /// Raises the creation notification.
    virtual void OnInited();

    /// The root node while the object is ready. Null otherwise, also if the node was destroyed with its parent.
    runtime::Node* ReadyNode() const { return IsInited() ? GetObject() : nullptr; }
    /// Makes `node` the object's root and passes the object's settings to its option component, which it must have.
    void AdoptNode(runtime::Node& node);
    /// Requests the record's resource. `m_res` stays empty for an unknown id. With `instantiate`, the object becomes
    /// ready as soon as the resource has loaded, outside the instantiation budget.
    void RequestResource(bool instantiate);
    /// Applies the record of a revived object and raises its notification.
    void FinishRevival();
    void UpdateDownloadProgress();
    void UpdateDelay();

    // The steps of a revival.
    /// Replaces the handle, the record and the notification. Logs and returns false without a record or a resource.
    bool AdoptRecord(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify);
    virtual void RealRevive() {}
    /// Undoes the previous user's outline, shaders, colour, alpha and hit flash.
    void RestoreMaterials();
    /// Gives the node back to its resource.
    virtual void _DestroyInnerObject();

    // These apply one value of the record to the node.
    void __InnerSetPos() override;
    virtual void __InnerSetScale();
    virtual void __InnerSetRot();
    virtual void __InnerSetEuler();
    virtual void _Show();
    void _SetColor();
    void _SetAlpha();
    virtual void ApplyUpdateScale() {}  // Only effects have one.
    void _SetShader();
    virtual void _SetActive();  // The base throws AbstractMethodError.
    virtual void _SetSleep();   // The base throws AbstractMethodError.
    /// Treats the node and its descendants, but not the nodes of bone slots and what is below them.
    virtual void ChangeOutlineShaderWithoutBouns(runtime::Node& node, bool outline, const OutlineStyle& style);

    enum class eLoadStep : uint8_t {
        eWaiting,  // for the start budget
        eRequested,
        eFailed,    // The callback has reported a failure, but the extra pack may bring the resource later.
        eRefused,   // The resource has loaded but gave no node, so it is not asked again.
        eReplaced,  // An empty node has taken the place of the resource.
    };
    /// What belongs to the present user of the object. It is reset when the object is parked.
    struct Use {
        runtime::Vec3 logicSize{1, 1, 1};
        float updateScale = 1;
        bool important = false;
        bool colorIsPending = false;              // A colour was set before the object was ready.
        std::optional<float> activationDelay{0};  // The milliseconds until a delayed activation.
        bool deepPick = false;
        PickResult pick;
        runtime::Delegate<void()> showChanged;
    };

    eLoadStep m_load = eLoadStep::eWaiting;
    ResourceUse m_res;
    int32_t m_nResID = 0;
    float m_fObjectInitProcess = 0;
    bool m_bDestroyed = false;
    runtime::Ref<runtime::Node> m_Object;
    std::string m_strOrigName;  // the resource's own name
    SlotNodes m_arrBone;
    std::array<runtime::Ref<SceneNodeOption>, kBoneSlots> m_arrBoneOpt;
    Use m_use;

private:
    void StartLoad();
    bool IsRequested() const { return m_load == eLoadStep::eRequested || m_load == eLoadStep::eFailed; }
    void OnLoadEnded(bool loaded);
    void UpdateLoad(float fDTime);
    void FinishLoad();
    /// Adopts an instance of an object template. Logs and returns false for anything else.
    bool AdoptInstance(runtime::Object* instance, const Resource& resource);
    void UpdateOption();
    void ReleasePlaceholder();
    void SetShowFlag(bool& flag, bool value);
    void ApplyColorWhenReady();
    void ChangeOutlineShader(runtime::Node& node, bool outline, const OutlineStyle& style);

    std::unordered_map<int32_t, int32_t> m_vObjectShaderId;  // by node id, the shaders that the outline replaced
    runtime::Ref<runtime::Node> m_DefaultObject;             // the placeholder
    float m_DefaultObjTime = 0;                              // seconds until the placeholder is shown
};

}  // namespace LightQz
