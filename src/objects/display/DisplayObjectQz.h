#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "kernel/core/ConditionBase.h"
#include "objects/animevent/UseEventData.h"
#include "objects/display/DisplayObjectInfo.h"
#include "objects/display/features/Feature.h"
#include "objects/engine/DynamicObject.h"
#include "objects/registry/DisplayRef.h"

namespace runtime {
class Camera;
class Material;
}  // namespace runtime

namespace LightQz {

class AfterImageFeature;
class AnimationEventFeature;
class AnimationEventLeaf;
class AnimationObject;
class AttachFeature;
class AttachInfo;
class EquipData;
class EquipFeature;
class PhysicsFeature;
enum class eIntersection : int32_t;

/// The body of a display, and what the display knows of it. A change of the display id replaces all of it.
struct DisplayBody {
    runtime::Ref<DynamicObject> m_object;
    uint32_t m_uEntityHandle = 0;
    bool m_bAnimatedBody = false;
    bool m_objCreated = false;  // It has reported that it is ready.
    bool m_dirty = false;       // It differs from its template, so it is not kept for reuse.
};

/// A character, mount, weapon or other model that is built from a row of the display table. Scripts, element combines,
/// cut scenes and photo stages talk to it; it passes their requests on to its body, an engine object that loads
/// asynchronously, and to its features. An operation whose target is missing does nothing and returns false, 0 or null.
///
/// The object registry creates a subclass with `runtime::Make`. Deleting a display frees its handle and calls
/// `WillDestroy`; `Destroy` follows later. Until then a `Ref` still reads it, so whoever keeps a display uses a
/// `DisplayRef`, which notices the deletion at once. Each section below names the source file that implements it.
class DisplayObjectQz : public runtime::Object, public LeakTracker, protected DisplayBody {
public:
    using Path = BetterList<runtime::Vec3>;

    // Life cycle: DisplayObjectQz.cpp.
    /// The record's `m_UserObject` is a packed `std::shared_ptr<DISPLAYCONFIG>`, and its `m_uUserData` the display id.
    /// The callbacks may be null.
    DisplayObjectQz(uint32_t handle, Pooled<ObjectBaseInfo> info, OnMoveEnd moveEnd, OnInitedDisplayObject initedNotify,
                    OnDestroyDisplayObject destroyNotify);
    /// The second phase of construction, which `runtime::Make` runs. It creates the body and the features.
    void Init();

    /// Both return false while the body has no node.
    virtual bool Update(double fTime, float fDTime);
    virtual bool LateUpdate(double fTime, float fDTime);
    /// Hides the display and takes off its attachments. With equipment, it also sets `bDelayDestroy`.
    void WillDestroy();
    bool IsWillDestroy() const { return m_life != Life::Alive; }
    /// Calls the destroy callbacks, destroys the features and deletes the body. Overrides call the base first.
    void Destroy() override;
    /// Rebuilds the display from another row. What was attached to it is destroyed. False for an unknown id.
    bool ChangeDisplayID(int32_t displayID);

    /// The callbacks run each time a body becomes ready. One that was added twice runs twice.
    void AddCreatedCallBack(OnInitedDisplayObject callback) { m_onCreated.Add(std::move(callback)); }
    void RemoveCreatedCallBack(const OnInitedDisplayObject& callback) { m_onCreated.Remove(callback); }
    const runtime::DelegateList<void(DisplayObjectQz&, int32_t, const runtime::Value&)>& GetOnCreated() const {
        return m_onCreated;
    }
    /// Null and a callback that is registered already are ignored.
    void AddDestoryNotify(OnDestroyDisplayObject callback);
    void RemoveDestoryNotify(const OnDestroyDisplayObject& callback);
    const OnMoveEnd& GetMoveEnd() const { return m_onMoveEnd; }

    uint32_t GetDisplayHandle() const { return m_uDisplayHandle; }
    uint32_t GetEntityHandle() const { return m_uEntityHandle; }
    uint32_t GetObjectHandle() const { return m_object ? m_object->GetObjectHandle() : 0; }
    int32_t GetDisplayID() const { return m_DisplayID; }
    const std::shared_ptr<DISPLAYCONFIG>& DisplayConfig() const { return m_display; }
    /// The body, or null.
    DynamicObject* _GetInnerObject() const { return m_object.Get(); }
    /// The body if it is an animation object, or null.
    AnimationObject* GetAnimationObject() const;
    /// The body's root node, or null.
    runtime::Node* GetNode() const { return m_object ? m_object->GetObject() : nullptr; }
    /// The body's creation record, or null.
    ObjectBaseInfo* GetObjectBaseInfo() const { return m_object ? m_object->GetObjectBaseInfo() : nullptr; }
    bool IsInited() const { return m_object && m_object->IsInited(); }
    bool NeedWaitAnim() const { return m_bNeedWaitAnim; }
    /// False while merged equipment is being built.
    bool GetMergeOver() const { return m_bMergeOver; }
    void SetMergeOver(bool over) { m_bMergeOver = over; }
    eWorldType worldType() const { return m_world; }
    void SetworldType(eWorldType world);
    /// The display is revealed once all of these conditions hold.
    ConditionBase& Conditions() { return m_condition; }

    Feature* GetFeature(eFeatureType type) const { return m_arrFeatures.at(static_cast<std::size_t>(type)).Get(); }
    AttachFeature* GetAttachFeature() const;
    EquipFeature* GetEquipFeature() const;
    AnimationEventFeature* GetAnimationEventFeature() const;
    PhysicsFeature* GetPhysicsFeature() const;

    /// The resources of the body, its attachments, its pending suit parts and its main animations, with duplicates.
    std::vector<int32_t> GetNeededResID() const;
    /// Fills the lists that are given with the row's default suit ids, and with its attachments by slot.
    void GetInitialEquip(std::vector<int32_t>* recordEquip, std::vector<std::vector<int32_t>>* recordRes,
                         std::vector<int32_t>* recordDis) const;
    static EquipData& equipData();

    // Placement and movement: DisplayObjectQzMovement.cpp. Angles are in degrees and times in seconds.
    /// A position on the ground plane. The height stays, unless the display has sunk.
    virtual void SetPos(float x, float y);
    /// The given height is not replaced by that of the ground.
    virtual void SetPosXYZ(float x, float y, float z);
    // Skills move the display with these two, which do nothing while it hangs on another one.
    void PutAt(runtime::Vec3 position);
    /// The game's next `SetPos` returns the display to the height above the ground that it had before it sank.
    void Sink(runtime::Vec3 position);
    /// Leaves `position` unchanged without a body. For a display that hangs on another one, this is the offset from the
    /// bone, which the setters above change.
    void GetPosValue(runtime::Vec3& position) const;
    /// Where the display is, also if it hangs on another one. Zero without a body.
    runtime::Vec3 GetPosInWorld() const;
    /// Whether the position is an offset from another display or from an anchor.
    bool HasParent() const { return m_object && m_object->HasParent(); }
    void SetHeightOffset(float offset);
    void SetDirection(float angle);
    /// The direction of the right side on the map.
    float GetDirection() const;
    float GetRotation() const;
    runtime::Vec3 GetVecRotation() const;
    /// The unit vector to the right. `SetDirectionXYZ` takes Euler angles.
    runtime::Vec3 GetDirectionXYZ() const;
    void SetDirectionXYZ(runtime::Vec3 euler) { SetEuler(euler.x, euler.y, euler.z); }
    void SetEuler(float x, float y, float z);

    /// Moves in a line on the ground plane.
    virtual void MoveTo(runtime::Vec3 position, float speed);
    void RotateTo(runtime::Vec3 position, float time);
    void RotateByDir(runtime::Vec3 direction, float time);
    void RotateByAngle(float angle, float time);
    void StopMove();
    void StopRotate();
    void SetMoveSpeed(float speed);
    // Both return the path, which is valid until the next call of either, or null without a path feature.
    /// Finds a path and walks it.
    const Path* Go(runtime::Vec3 target, float speed, float turnTime);
    const Path* GotoPath(std::span<const runtime::Vec3> points, float speed, float turnTime);
    /// The points that have not been reached, or null without a body.
    const Path* GetMovePath() const;
    /// Whether the body is walking a path.
    bool IsInPathing() const;

    void SetSize(float size) { SetSizeXYZ(size, size, size); }
    void SetSizeXYZ(float x, float y, float z);
    float GetSize() const;
    // The absolute size is the extent of a display in the ball game. Attachments can follow it.
    virtual void SetAbsoluteSize(float x, float y, float z) { m_vAbsSize = {x, y, z}; }
    virtual void SetAbsoluteSizeTo(float /*x*/, float /*y*/, float /*z*/, float /*time*/) {}
    virtual runtime::Vec3 GetAbsoluteScale() const { return {1, 1, 1}; }
    runtime::Vec3 GetAbsoluteSize() const { return m_vAbsSize; }
    float GetColliderRadius() const;
    void GetColliderPos(runtime::Vec3& position) const;
    float GetBoundRadius() const;
    void GetBoundPos(runtime::Vec3& position) const;
    virtual eIntersection IsInFrustum() const;
    float GetHeadNameHeight() const;
    // These two change the row, and so every display of this id.
    void SetColliderSize(runtime::Vec3 center, runtime::Vec3 size);
    void SetVisibleBoundSize(runtime::Vec3 center, runtime::Vec3 size);

    // Animation and game events: DisplayObjectQzAnimation.cpp.
    virtual void PlayAnim(int32_t animID, float fadeTime, bool force, float offset = 0);
    /// Restarts the animation at normal speed. 0 stands for the default animation.
    void RePlayAnim(int32_t animID);
    void StopPlayAnim();
    void SetAnimTime(double seconds);
    double GetAnimTime() const;
    int32_t GetCurAnim() const;
    bool IsPlayAnim(int32_t animID) const;
    void SetAnimAutoUpdate(bool automatic);
    float GetAnimationLifeByAnimID(int32_t animID) const;
    /// The same length, but 0.1 where that is not positive.
    float GetAnimLifeTime(int32_t animID) const;
    void SetAnimPercent(float fraction);
    void SetAnimPercentByAnimId(int32_t animID, float fraction);
    void SetAnimPercentByAnimName(const std::string& name, float fraction);
    void SetRootAnimClip(int32_t clipID);
    // The rates also reach the attached displays.
    void SetAnimationRate(float rate);
    void SetAnimationRateByID(int32_t animID, float rate);
    void SetAnimationRateByName(const std::string& name, float rate);
    /// 1 without an animation object.
    float GetAnimationRate() const;

    void SetUseAnimationEventTree(bool use, int32_t treeID);
    int32_t GetAnimationTreeID() const;
    const AnimationEventLeaf* GetCurAniEventLeaf() const;
    void SetCurGameState(int32_t state);
    float GetAnimationProcess() const;
    /// Passes the event to the body and to the attached displays.
    void PassEvent(Pooled<UseEventData> usd);
    /// Also passes the event to the attachments that follow the body's animation.
    void FastPassEvent(int32_t eventID, runtime::Value exr, OnAEventEnd onAnimEnd, luaBridge::CallbackId useID);
    /// Passes the event to the display that is attached at the slot.
    void PassEventToBone(eBoneName bone, Pooled<UseEventData> usd);
    /// Passes copies to the attachments that follow the body's animation, up to the first that lacks its clip.
    void PassEventToAttachObject(const UseEventData& usd);
    /// Does the same with the event that was passed last.
    void PassAttach();
    /// Starts a new attachment at the point that the body's event animation has reached.
    void PlayOnAttach(AttachInfo& attachment);
    /// Returns the trees of this display and of the referenced ones to their root.
    void ReSetEvent(float fadeTime);

    // Attachments and equipment: DisplayObjectQzAttachments.cpp. Names are those of the feature table.
    static int32_t GetFeatureIDByName(const std::string& name);
    /// Returns the request to its pool, whatever the result.
    bool AttachByInfo(DisplayAttachInfo* request);
    bool DetachObject(eBoneName bone, const std::string& resName, bool isDisplay);
    bool DetachObject_Engine(eBoneName bone, int32_t resID, bool isDisplay);
    bool DetachAllObject(eBoneName bone, bool destroy);
    void SetAttachVisible(eBoneName bone, const std::string& resName, bool visible);
    void SetAttachVisible_Engine(eBoneName bone, int32_t resID, bool visible);
    void SetAttachShow(eBoneName bone, bool visible, int32_t index);
    /// Changes the row, and so every display of this id.
    void SetAttachSyn(eBoneName bone, bool synchronise, int32_t index);
    void UpdateAttachSyn();
    void SetPositionOffset(eBoneName bone, runtime::Vec3 offset);
    void SetScaleOffset(eBoneName bone, runtime::Vec3 offset);
    void SetRotationOffset(eBoneName bone, runtime::Vec3 offset);
    void SetAttachObjectColor(eBoneName bone, const std::string& resName, float r, float g, float b);
    /// Applies the stored colour of every attachment again.
    void UpdateAttachObjectColor();

    /// Hangs this display on a bone of the parent. It is refused if the parent hangs on this display.
    virtual bool AttachTo(DisplayObjectQz& parent, eBoneName bone, bool flash);
    virtual bool DetachFrom(uint32_t parentHandle);
    /// Refers to a display without owning it, and hangs it on the bone unless that is `eMax_Bone`.
    void AddRefObject(DisplayObjectQz& other, eBoneName bone, bool flash);
    void RemoveRefObject(DisplayObjectQz& other);
    /// Unbinds all attached displays.
    void DetachAllDis();
    /// The node of a bone slot, or null.
    virtual runtime::Node* _GetBoneObject(eBoneName bone) const;
    /// The node under which the attachments of this bone node hang.
    virtual runtime::Node* _GetAttachTransform(runtime::Node* bone) const { return bone; }

    /// Returns false for a removal, and for a change that has to wait for the body.
    bool ChangeEquipment(const std::string& suitName, eBoneName part, bool flash);
    bool ChangeEquipment_Engine(int32_t suitID, eBoneName part, bool flash);
    void RemoveEquipment(eBoneName part);
    void RemoveAllEquipment();
    void SetEquipMaterial(eBoneName part, runtime::Material* material);
    void SetEquipColor(eBoneName part, int32_t count, runtime::Color color1, runtime::Color color2,
                       runtime::Color color3);
    /// The resource that each slot is loading.
    std::vector<std::shared_ptr<Resource>> GetLoadingEquipRes() const;
    /// The resources of the suit parts, with the number of references to each.
    std::vector<std::pair<std::shared_ptr<Resource>, int32_t>> GetLoadedEquipRes() const;
    /// Makes a suit part flash.
    virtual void SetEquipmentFlash(eBoneName /*part*/) {}
    /// Gives the body the material of a part of the named suit. `ePart_end` selects the suit's only renderer.
    virtual void ChangeDisplayMaterial(const std::string& /*resName*/, eBoneName /*part*/) {}

    // The attach feature and the equipment feature call these.
    virtual void OnObjectAttached(AttachInfo& /*attachment*/) {}
    virtual void OnObjectDettached(AttachInfo& /*attachment*/) {}
    virtual void OnDisplayAttached(DisplayObjectQz& /*child*/, const DisplayObjectInfo& /*record*/) {}
    virtual void OnDisplayDettached(const DisplayObjectInfo& /*record*/) {}
    virtual void OnEquipmentChanged(runtime::Node* /*node*/, int32_t /*index*/) {}

    // Copies for cut scenes: DisplayObjectQzCopy.cpp.
    /// Returns false without a body.
    bool CloneObjBaseInfo(ObjectBaseInfo& target) const;
    /// Copies the state of this display to one that was just created from a copy of its record.
    virtual void CloneSelf(DisplayObjectQz& copy, bool trueWorld);
    // A cut scene calls these on the copy, in this order, once its body is ready.
    void CopyChangePart(const DisplayObjectQz& source);
    /// Creates the displays that are attached to the source.
    void CopyAttachFeature(const DisplayObjectQz& source, bool trueWorld);
    /// Creates the source's other attachments.
    void CopyAttachFeatureByInfo(const DisplayObjectQz& source);

    // Visibility: DisplayObjectQzVisibility.cpp. The body is drawn while it is requested to show, visible and not
    // shielded. The three setters also reach everything on its bones.
    /// The game's request.
    void SetShow(bool show);
    bool IsShow() const { return m_object && m_object->IsNeedShow(); }
    /// Shows or hides the display for a skill. What the game requests meanwhile is applied at once, and counts again
    /// when the skill calls `EndHeldShow`.
    void HoldShow(bool show);
    /// Without `restore`, the display stays as it is.
    void EndHeldShow(bool restore);
    /// The engine's flag, which is set when the display is revealed and follows its visibility group.
    void SetVisible(bool visible);
    /// Whether the visible quota counts the display: while it is visible, requested to show, in the true world and not
    /// bound to another one.
    bool IsSubjectToQuota() const;
    /// Whether the visible quota hides the display.
    bool bShield() const { return m_bShield; }
    void SetbShield(bool shield);
    /// Applies a shield without changing what `bShield` returns.
    void SetShield(bool shield);
    void ForceUnShield();
    /// Whether the body is drawn now.
    bool IsShowing() const { return m_object && m_object->IsShowing(); }
    bool IsVisibleAndShow() const { return m_object && m_object->IsShow(); }
    bool IsDisplayReallyShow(bool ignoreVisible) const;
    bool GetDisPlayVisible() const { return IsDisplayReallyShow(false); }
    /// Makes the display check its conditions again, and reveal itself once they hold.
    void ResetVisibleCondition() { m_condition.ReCheck(); }
    /// The visible quota never hides an important display.
    bool ImportantDisplayObject() const { return m_ImportantedObject; }
    void SetImportantDisplayObject(bool important);
    /// False while the display hangs on another one.
    bool IsRoot() const;
    void SetIsRoot(bool root);
    uint32_t ROVMask() const { return m_object ? m_object->ROVMask() : 0; }
    /// Whether this is the player's own character.
    bool GetMVP() const { return m_bIsMVP; }
    void SetMVP(bool mvp) { m_bIsMVP = mvp; }
    /// A change of the world ends the use of this layer.
    void SetLayer(eCullLayerDefine layer);
    /// Puts the body on the layer that was set, or else on that of its world.
    void ApplyLayer();
    void SetSortingOrder(int32_t order);

    // Appearance and picking: DisplayObjectQzAppearance.cpp. Packed colours are 0xRRGGBB.
    void SetColor(uint32_t color);
    void SetVecColor(float r, float g, float b);
    runtime::Vec4 GetColorScale() const;
    /// Returns false until the body is ready.
    bool SetVecColorScale(runtime::Vec4 scale);
    void UseDefaultColorScale();
    void ForceSetAlpha(float alpha);
    /// Also fades the models that belong to the display, such as its weapon. They reappear with the body.
    void FadeWithAttachments(float alpha);
    /// No node name means the root.
    bool SetMaterialProperty(std::optional<std::string_view> nodeName, std::string_view property, runtime::Vec4 value);
    void SetSelfFlashLevel(float level);

    // Each of these creates its feature on first use.
    void SetCastDistortion(bool distortion);
    virtual void SetCastOutline(bool outline, runtime::Color color1, runtime::Color color2, float size);
    void SetGray(bool gray);
    void SetXRayColor(uint32_t color);
    void SetXRayView(bool xray);
    void ChangeToRTShader();

    bool CastShadow() const { return m_object && m_object->GetCastShadow(); }
    void SetCastShadow(bool cast);
    void DisableShadow() { SetCastShadow(false); }
    void SetFakeShadowSize(float size);
    void SetQualityLevel(int32_t level);
    void ApplyShadowSetting();
    void RefreshShadow() { ApplyShadowSetting(); }
    /// Sets the height of the plane onto which the shadow is projected.
    void SetPhotoShadowHeight(float height);

    bool afterImageEnable() const;
    void SetafterImageEnable(bool enable);
    runtime::Color afterImageMixColor() const;
    void SetafterImageMixColor(runtime::Color color);
    float afterImageDuration() const;
    void SetafterImageDuration(float seconds);
    float afterImageInterval() const;
    void SetafterImageInterval(float seconds);
    void ClearAfterImage();

    void EnablePhysicsFeature(bool enable);
    // True creates the physics feature if there is none.
    void SetNeedCollider(bool need);
    void SetCanPick(bool canPick);
    /// The body's pick candidate if the ray hits it, otherwise null.
    const PickResult* IsPick(const runtime::Ray& ray) const;
    /// What a pick of this display reports.
    runtime::Value PickResultObj() const;
    void SetPickResultObj(runtime::Value value);
    int32_t PickWeight() const;
    void SetPickWeight(int32_t weight);

    /// Turns the billboards of the body and of the virtual points towards this camera.
    void SetBillBoardCamera(runtime::Camera* camera);
    /// Creates or changes the light above the display's head, or removes it unless `bOpen` is set.
    void SetHeadLightData(runtime::Vec3 relativePosition, runtime::Color color, float range, float intensity,
                          bool bOpen);

    /// Set while the display is an attachment of another one. It then does not count towards the visible quota.
    bool m_bBindDisplay = false;
    using DisplayBody::m_dirty;
    /// Set while the destruction waits for the body's own suit parts. The registry keeps updating such a display.
    bool bDelayDestroy = false;

protected:
    ~DisplayObjectQz() override;
    bool IsAsset() const override { return false; }

    /// Subclasses create their features with `AddFeature` and then call the base, which initialises all features.
    virtual void _InitFeatures();
    virtual void _OnObjectCreated(EngineObject& body, uint32_t userValue, const runtime::Value& userObject);

    /// Creates a feature in a slot, which must be empty. The caller includes "runtime/core/TypeInfo.h".
    template <class T>
    T& AddFeature(eFeatureType type) {
        T* feature = runtime::Make<T>(this, m_object.Get(), m_display, &m_condition);
        feature->SetImportant(m_ImportantedObject);
        const auto slot = static_cast<std::size_t>(type);
        m_arrFeatures[slot] = feature;
        m_updatedFeatures[slot] = !std::is_same_v<decltype(&T::Update), decltype(&Feature::Update)>;
        return *feature;
    }
    /// Each slot holds only one class of feature, or its subclasses.
    template <class T>
    T* FeatureAt(eFeatureType type) const {
        return static_cast<T*>(GetFeature(type));
    }
    /// Null without a body.
    template <class T>
    T* GetOrAddFeature(eFeatureType type) {
        T* feature = FeatureAt<T>(type);
        return feature != nullptr || !m_object ? feature : &AddFeature<T>(type);
    }
    /// Creates the colour, animation-event and physics features, which every subclass has.
    void AddCommonFeatures();
    void ApplyShow(bool show);
    void SetBound(bool bound);

    std::shared_ptr<DISPLAYCONFIG> m_display;
    runtime::Vec3 m_vAbsSize{1, 1, 1};

private:
    enum class Life { Alive, Deleted, Destroyed };

    template <class Visit>
    void ForEachFeature(Visit visit) {
        for (const runtime::Ref<Feature>& slot : m_arrFeatures) {
            if (Feature* feature = slot.Get()) {
                visit(*feature);
            }
        }
    }
    /// Creates the body from the record, and the features that do not depend on the subclass.
    void _ReCreateSelf(Pooled<ObjectBaseInfo> info);
    void CreateBody(Pooled<ObjectBaseInfo> info);
    /// Takes the body out of the scene.
    void RetireBody();
    void DeleteBody();
    void DestroyFeature(eFeatureType type);
    void ReplaceBody(std::shared_ptr<DISPLAYCONFIG> row);
    float GroundHeight() const;
    void Place(runtime::Vec3 position);
    void _OnMoveEnd(runtime::Vec3 position, int32_t useID, const runtime::Value& userData);

    bool CheckNeedEquip() const;
    /// Returns the equipment feature, which it creates on first use. Null without a body.
    EquipFeature* IniteEquip();
    runtime::Delegate<void(runtime::Node*, int32_t)> EquipCallback(bool flash);
    /// Whether `other` hangs on this display, directly or through other displays.
    bool Carries(const DisplayObjectQz& other) const;
    /// Follows every change of what `IsSubjectToQuota` reads. The body reports its own two flags.
    void UpdateQuota();

    static constexpr auto kFeatures = static_cast<std::size_t>(eFeatureType::eFT_Max);
    std::array<runtime::Ref<Feature>, kFeatures> m_arrFeatures;
    /// The slots whose features override `Update`. In a crowd, reading the others takes longer than all their updates.
    std::bitset<kFeatures> m_updatedFeatures;
    ConditionBase m_condition;
    Life m_life = Life::Alive;
    bool m_bMergeOver = true;
    bool m_bAttachmentsFaded = false;
    std::optional<bool> m_gameShow;              // the game's request while a skill holds another one
    std::optional<float> m_heightBeforeSinking;  // above the ground
    bool m_bNeedWaitAnim;
    bool m_ImportantedObject = false;
    bool m_bShield = false;
    bool m_bIsMVP = false;
    eWorldType m_world;
    std::optional<eCullLayerDefine> m_layer;
    uint32_t m_uDisplayHandle;
    int32_t m_DisplayID;
    Pooled<ObjectBaseInfo> m_initialInfo;  // `Init` passes it to the body.

    int32_t m_userID;
    runtime::Value m_userData;
    runtime::DelegateList<void(DisplayObjectQz&, int32_t, const runtime::Value&)> m_onCreated;
    OnMoveEnd m_onMoveEnd;
    std::vector<OnDestroyDisplayObject> m_onDestoryed;
    OnDestroyDisplayObject m_creatorNotify;  // It is also one of `m_onDestoryed`.

    std::vector<DisplayRef> m_vRefObj;
    runtime::Ref<runtime::Node> headSceneLight;
};

}  // namespace LightQz
