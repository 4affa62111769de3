#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <deque>
#include <memory>
#include <set>
#include <unordered_map>
#include <vector>

#include "kernel/core/Singleton.h"
#include "objects/display/DisplayObjectInfo.h"
#include "objects/engine/DynamicObject.h"
#include "objects/registry/DisplayRef.h"
#include "objects/registry/ObjectFactory.h"
#include "objects/registry/PickResult.h"

namespace LightQz {

class ConcomitantEffectManager;
class DisplayObjectQz;
class EmptyDisplayObject;
class EquipData;

/// The registry of everything that a world shows. It creates, updates and destroys displays, anchors and engine
/// objects, and everybody else reaches them through it by handle. Handle 0 always means none or failure. The handles of
/// displays and anchors are reused, the last freed one first, so C++ keeps a `DisplayRef` instead of a handle; those of
/// engine objects never are.
///
/// Each section below names the source file that implements it.
class ObjectSingleton : public Singleton {
public:
    static inline ObjectSingleton* Inst = nullptr;
    static constexpr uint32_t kDisplaySlots = 2048, kEmptyDisplaySlots = 128;

    // The service and its frame: ObjectSingleton.cpp.
    ObjectSingleton();
    ~ObjectSingleton() override;
    /// Registers the pools, tables, resource managers and factories of the object system.
    void InitSingleton() override;
    void UnInitSingleton() override { OnExit(); }
    /// Updates the displays and then the engine objects, and then runs their late updates in the same order.
    void SingletonUpdate(double fTime, float fDTime) override;
    /// Deletes the engine objects whose deletion was deferred, and destroys a few deleted displays, newest first.
    void UpdateForDestroy(double fTime, float fDTime) override;
    /// Lets the camera follow the main player, and refills the load budgets.
    void PrepareRender() override;
    void OnRestTime(float fRestTime) override;
    void OnEngineQualityLevelChange(int level) override;
    void FocusSingleton(bool hasFocus) override;
    void OnLowMemoryCallback() override;
    /// Destroys all objects, including the cached ones.
    void OnExit();
    void DeleteAllObject();

    // Engine objects: ObjectSingleton.cpp.
    uint32_t _CreateBaseObject(OnCreated notify, Pooled<ObjectBaseInfo> info);
    ObjectWrapper* _GetObject(uint32_t handle, bool isStatic) const;
    /// Null also if the object is of another class.
    template <class Object>
    Object* GetDynamicObject(uint32_t handle) const {
        return dynamic_cast<Object*>(_GetObject(handle, false));
    }
    /// `cache` lets the factory park the object for reuse. During the factories' update, the deletion is deferred to
    /// the end of the frame and the object is not cached. An unknown handle is ignored.
    void _DeleteObject(uint32_t handle, bool isStatic, bool cache);
    using ObjectMap = std::unordered_map<uint32_t, runtime::Ref<ObjectWrapper>>;
    const ObjectMap& _GetObjectMap(bool isStatic) const { return isStatic ? m_mapStaticObject : m_mapDynamicObject; }
    int32_t GetStaticObjectsNums() const { return static_cast<int32_t>(m_mapStaticObject.size()); }
    int32_t GetDynamicObjectsNums() const { return static_cast<int32_t>(m_mapDynamicObject.size()); }
    int32_t GetObjectsNum() const { return GetStaticObjectsNums() + GetDynamicObjectsNums(); }
    /// The number of parked objects in all factories.
    int32_t ObjectCacheNums() const;
    /// Places the nodes of all engine objects again.
    void OnMapScaleChange();
    /// Gives a placeholder instance back to the default-model resource.
    static void RemoveDefaultModel(runtime::Node* instance);

    // A factory may be added before the service is initialised. One that is replaced or removed destroys its objects.
    void AddObjectFactory(eObjectType type, std::unique_ptr<ObjectFactory> factory);
    ObjectFactory* GetObjectFactory(eObjectType type) const;
    void RemoveObjectFactory(eObjectType type) { AddObjectFactory(type, nullptr); }

    // Creation records: ObjectSingletonRecords.cpp. These return a record from the pool, or log why there is none and
    // return null. A position of two values lies on the ground: it is x and z in a 3D game, and x and y in a 2D game.
    static Pooled<ObjectBaseInfo> _CreateBaseInfo(int32_t displayID, eWorldType world, bool show,
                                                  runtime::Vec2 position, float direction, float size);
    /// For a display that hangs on another one. It cannot be picked, casts no shadow and has no size of its own.
    static Pooled<ObjectBaseInfo> _CreateEquipBaseInfo(int32_t displayID, eWorldType world, bool show,
                                                       runtime::Vec2 position, float direction);
    static Pooled<ObjectBaseInfo> _CreateBaseInfoByResID(int32_t resID, eWorldType world, bool show,
                                                         runtime::Vec2 position, float direction, float size);
    /// For effects, sounds and props. The kind follows from the resource type, and the scale is 1.
    static Pooled<ObjectBaseInfo> _CreateCommonBaseInfo(int32_t resID, eWorldType world, bool show,
                                                        runtime::Vec3 position, float direction);
    /// Logs and returns `eUnDefine` for an id that is not in the catalogue.
    static eResType CheckResType(int32_t resID);
    static eObjectType TransResTypeToObjectType(eResType type);

    // Displays: ObjectSingletonDisplays.cpp.
    DisplayObjectQz* GetDisplayObject(uint32_t handle) const {
        return handle < kDisplaySlots ? m_arrDisplayObjects[handle] : nullptr;
    }
    /// Indexed by handle; free slots are null.
    const std::array<DisplayObjectQz*, kDisplaySlots>& GetAllDisplayObject() const { return m_arrDisplayObjects; }
    /// Visits the displays in the order of their handles. `visit` may create and delete displays.
    template <class Visit>
    void ForEachDisplay(Visit visit) const {
        for (uint32_t handle = 1; handle <= m_displayHandles.highest; ++handle) {
            if (DisplayObjectQz* display = m_arrDisplayObjects[handle]) {
                visit(*display);
            }
        }
    }
    /// For an unknown display id the handle is not 0, but has no display.
    uint32_t CreateDisplayObject(Pooled<DisplayObjectInfo> request, int32_t useID, runtime::Value userData,
                                 OnInitedDisplayObject created, OnDestroyDisplayObject destroyed, OnMoveEnd moveEnd);
    /// Creates a display that is bound to a parent. The request stays with the caller.
    uint32_t CreateDisplayObjectToEquip(const DisplayObjectInfo& request, OnInitedDisplayObject created,
                                        OnDestroyDisplayObject destroyed, OnMoveEnd moveEnd);
    /// Frees the handle at once, and queues the display for destruction.
    void DeleteDisplayObject(uint32_t handle);
    /// The lowest handle of a display with this id, or `kDisplaySlots`.
    uint32_t LookUpObjectWithDisplayId(int32_t displayID) const;
    /// The number of live displays without the copies of cut scenes.
    int32_t DisplayObjectQzNums() const { return static_cast<int32_t>(m_isCounted.count()); }
    /// The number of deleted displays that have not been destroyed yet.
    int32_t WaitingDisplayNums() const { return static_cast<int32_t>(m_arrDestroy.size()); }
    /// Makes every display sample its ground height again.
    void DisplayObjectPosDirty();
    /// The templates of suit parts, which all displays share.
    EquipData& EquipCache();
    void SetMVPObject(uint32_t handle);
    void SetMVPObjectByEngineObjectHandle(uint32_t handle) { m_uMVPOWHandle = handle; }
    uint32_t GetMVPObject() const { return m_uMVPHandle; }

    // Copies for cut scenes: ObjectSingletonDisplays.cpp.
    /// The copy takes over the original's move-end and destroy callbacks.
    uint32_t CloneCutSceneObject(uint32_t original, bool trueWorld, OnInitedDisplayObject created);
    /// Creates the display class of the game type without registering it.
    static DisplayObjectQz* CreateObjectWithConMsg(uint32_t handle, Pooled<ObjectBaseInfo> info, OnMoveEnd moveEnd,
                                                   OnInitedDisplayObject created,
                                                   OnDestroyDisplayObject destroyed = {});
    /// Notes the copy for `DeleteCopyForCutScene`. Outside the true world, it also moves to the cut scene's world.
    void AddCopyForCutScene(DisplayObjectQz& copy, uint32_t handle, bool trueWorld);
    void DeleteCopyForCutScene();

    // Anchors: ObjectSingletonDisplays.cpp.
    uint32_t CreateEmptyDisplayObject(eWorldType world, runtime::Vec3 position, runtime::Vec3 direction, float size);
    EmptyDisplayObject* GetEmptyDisplayObject(uint32_t handle) const {
        return handle < kEmptyDisplaySlots ? m_arrEmtpyDisObjs[handle] : nullptr;
    }
    /// Destroys the anchor at once.
    void DeleteEmptyDisplayObject(uint32_t handle);

    // The limit on shown displays: ObjectSingletonShield.cpp. It counts the displays of the true world that are
    // visible, requested to show and not bound. Those beyond the limit are shielded: they live on, but are not drawn.
    /// Counts the display, or counts it no longer, as `IsSubjectToQuota` says. Displays call this after any change.
    void CheckShield(DisplayObjectQz& display);
    /// Reveals a shielded display that has become important, or shields one that no longer is, if there is no room.
    void OnImportanceChanged(DisplayObjectQz& display);
    /// Reveals a shielded display. It is refused while `s_bAutoUnshield` is set.
    void ForceUnShield(DisplayObjectQz* display);
    /// Resets the counts without touching the displays.
    void ClearAllShield();
    int32_t ShieldCount() const { return static_cast<int32_t>(m_setShieldDisHandle.size()); }
    /// Counts the display into its render-visibility group, and shows or hides it. Returns whether it is updated.
    static bool CheckMaskDisplay(DisplayObjectQz& display);
    void ApplyShadowSetting(runtime::Vec4 direction, bool trueWorldShadow);
    static inline bool s_bUseShieldStrategy = true;
    /// A display that leaves the count then makes room for a shielded one.
    static inline bool s_bAutoUnshield = false;
    static inline int32_t s_ShieldStrategyCount = 0;  // including the shielded displays

    // Picking and the camera: ObjectSingletonPick.cpp. Positions are screen points; picks return the winner's object.
    void _Pick(eWorldType world, runtime::Vec3 position);
    /// Leaves `GetRayObjectResult` as it was.
    runtime::Value RayCastPick(eWorldType world, runtime::Vec3 position);
    /// Also stores the position as the pointer position.
    runtime::Value ForceRepick(eWorldType world, runtime::Vec3 position);
    const runtime::Value& GetRayObjectResult() const { return m_LastPickResult; }
    uint32_t GetRayDisplayObjectQzHandle() const { return m_uLastPickObject; }
    runtime::Vec3 GetMousePos() const { return m_vMousePos; }
    void SetMousePos(runtime::Vec3 position) { m_vMousePos = position; }
    void AddPickFunction(AddPickResult function) { m_extendPickResult.Add(std::move(function)); }
    void RemovePickFunction(const AddPickResult& function) { m_extendPickResult.Remove(function); }
    bool HasPickFunctions() const { return !m_extendPickResult.Empty(); }
    bool EnableLookAndPick() const { return m_bEnableLookAndPick; }
    void SetEnableLookAndPick(bool enable) { m_bEnableLookAndPick = enable; }
    void SetCameraFollow(bool follow) { m_bIsFallow = follow; }
    /// Where a 2D camera looks while it does not follow the main player.
    void SetCameraLookAt(runtime::Vec3 position) { m_vLookPos = position; }

    /// The number of UI templates that have been instantiated.
    static int32_t UIObjectNums();
    // Statistics that tools read and write. The registry does not change them.
    static inline int32_t BoneNums = 0, BoneObjectNums = 0, ParticleObjectNums = 0, ParticleNums = 0, EmiterNums = 0,
                          AnimObjectNums = 0;

private:
    /// Gives out the handles from 1 to `slots` - 1.
    struct HandleSource {
        /// Returns 0 if none is left.
        uint32_t Take(uint32_t slots);

        uint32_t highest = 0;
        std::vector<uint32_t> freed;
        /// Handles that were returned for a failed creation. They are used again only when no other one is left.
        std::deque<uint32_t> vacant;
    };

    static void RegisterAssets();
    void AddFactories();
    void DeleteObjectNow(uint32_t handle, bool isStatic, bool cache);
    void ReplayDeferredDeletions();
    void DestroyEngineObjects(ObjectMap& objects);
    void DestroyAllDisplays();

    uint32_t TakeHandleFor(Pooled<ObjectBaseInfo>& info);
    void RegisterCounted(uint32_t handle, DisplayObjectQz& display);
    template <class Visit>
    bool DestroyOneDisplay(std::size_t& scanned, Visit visitDelayed);
    void DestroyQueuedDisplays(double fTime, float fDTime);

    bool OwnsHandle(const DisplayObjectQz& display) const;
    void ShieldIfFull(uint32_t handle);
    void Unshield(uint32_t handle);
    void LeaveShieldCount(uint32_t handle);
    void _LookAndPick();
    bool UpdateFocus();

    ObjectMap m_mapStaticObject, m_mapDynamicObject;
    std::array<std::unique_ptr<ObjectFactory>, static_cast<std::size_t>(eObjectType::eMaxObjectTypeNums)>
        m_arrObjectFactory;
    static inline uint32_t s_uHandle = 0;
    bool m_bInOWUpdating = false;  // The factories are updating their objects.
    std::vector<uint32_t> m_lisStaticWaitDelete, m_lisDynamicWaitDelete;
    std::unique_ptr<ConcomitantEffectManager> m_concomitantEffects;  // It exists once the service is initialised.

    // The registry owns the displays in these three, so plain pointers are safe.
    std::array<DisplayObjectQz*, kDisplaySlots> m_arrDisplayObjects{};
    std::array<EmptyDisplayObject*, kEmptyDisplaySlots> m_arrEmtpyDisObjs{};
    std::vector<DisplayObjectQz*> m_arrDestroy;
    HandleSource m_displayHandles, m_emptyHandles;
    std::bitset<kDisplaySlots> m_isCounted;  // by handle, the displays that are not copies
    std::vector<DisplayRef> m_CopyForCutScene;
    std::unique_ptr<EquipData> m_equipCache;
    uint32_t m_uMVPHandle = 0;
    uint32_t m_uMVPOWHandle = 0;                 // of the main player's body
    std::bitset<kDisplaySlots> m_inShieldCount;  // by handle, the displays in `s_ShieldStrategyCount`
    std::set<uint32_t> m_setShieldDisHandle;

    runtime::DelegateList<void(PickResultCollection&)> m_extendPickResult;
    runtime::Value m_LastPickResult;
    uint32_t m_uLastPickObject = 0;
    runtime::Vec3 m_vMousePos, m_vLookPos, m_vFocus;
    bool m_bIsFallow = true;
    bool m_bEnableLookAndPick = true;
};

}  // namespace LightQz
