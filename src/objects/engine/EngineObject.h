#pragma once

#include <cmath>
#include <cstdint>

#include "kernel/core/LeakTracker.h"
#include "objects/registry/ObjectBaseInfo.h"
#include "runtime/core/Delegate.h"

namespace LightQz {

class EngineObject;
class SceneNodeOption;

/// Receives the object that has become ready, with `m_uUserData` and `m_UserObject` of its record.
using OnCreated = runtime::Delegate<void(EngineObject&, uint32_t userValue, const runtime::Value& userObject)>;
using OnDestroy = runtime::Delegate<void(EngineObject&)>;

/// The load and life state of an engine object.
enum class eObjectState : uint32_t {
    eNotInstantiated,  // It is waiting to load, loading, or showing the placeholder.
    eReady,
    eAsleep,    // It is parked in its factory's cache.
    eRevived,   // It has left the cache; the next update applies its new record.
    eReleased,  // Its node has been given back to the resource.
};

/// The root of everything that the object registry creates by kind: models, effects, sounds, videos, sprites and
/// scenery. It ties together the creation record, the handle and the notifications. `ObjectWrapper` adds the node.
///
/// Engine objects are runtime objects: factories create them with `runtime::Make`, a `Ref` reads as null after
/// `Destroy`, and the memory and the record stay valid until the frame ends. A `Ref` does not notice that its object
/// was parked in a cache and revived for another user, so whoever does not own the object keeps its handle instead.
class EngineObject : public runtime::Object, public LeakTracker {
public:
    EngineObject(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify);

    /// Raises the real-destroy listeners, but not the destroy listeners. Overrides call the base last.
    void Destroy() override;
    /// Raises the destroy listeners, which stay subscribed. The factory calls it before it caches or destroys the
    /// object.
    void OnDestroy();

    virtual bool IsInited() const = 0;
    /// Both receive the game time and the delta time in seconds.
    virtual bool Update(double fTime, float fDTime) = 0;
    virtual bool LateUpdate(double fTime, float fDTime) = 0;

    uint32_t GetObjectHandle() const { return m_uHandle; }
    /// Never null.
    ObjectBaseInfo* GetObjectBaseInfo() const { return m_ObjectInfo.get(); }
    eObjectType GetObjectType() const { return m_ObjectInfo->m_eObjectType; }
    eResType GetResType() const { return m_ObjectInfo->m_eResType; }
    eWorldType GetWorldType() const { return m_world; }
    bool IsStaticObject() const { return m_ObjectInfo->m_bStatic; }
    bool NeedAutoUpdate() const { return m_ObjectInfo->m_bAutoUpdate; }
    /// The shield flag plays no part.
    bool IsShow() const { return m_ObjectInfo->m_bVisbile && m_ObjectInfo->m_bNeedShow; }
    bool IsNeedShowShadow() const { return m_ObjectInfo->m_bCastShadow && m_ObjectInfo->m_bActive && IsShow(); }
    static bool _CheckError(float value) { return !std::isnan(value); }

    // A position that is set before the object is ready is applied when it becomes ready.
    void SetPos(runtime::Vec3 position) {
        m_ObjectInfo->m_vPos = position;
        __InnerSetPos();
    }
    void SetPosXY(float x, float y) { SetPos({x, y, m_ObjectInfo->m_vPos.z}); }
    void SetPosXZ(float x, float z) { SetPos({x, m_ObjectInfo->m_vPos.y, z}); }
    /// The offset is added to y whenever the node is placed.
    void SetHeightOffset(float offset);
    /// Places the node again.
    void PositionDirty() { __InnerSetPos(); }

    // The destroy listeners hear every removal from the registry, the real-destroy listeners only the destruction.
    // Removing null removes all listeners.
    void AddDestroyNotify(LightQz::OnDestroy listener);
    void RemoveDestroyNotify(const LightQz::OnDestroy& listener);
    void AddRealDestroyNotify(LightQz::OnDestroy listener);
    void RemoveRealDestroyNotify(const LightQz::OnDestroy& listener);
    /// Replaces the notification that is raised once when the object becomes ready.
    void AddNotify(OnCreated notify) { m_InitNotify = std::move(notify); }
    void RemoveNotify() { m_InitNotify = nullptr; }

    /// The option component on the root node. Null until the object is instantiated.
    runtime::Ref<SceneNodeOption> m_voz;

protected:
    ~EngineObject() override = default;
    bool IsAsset() const override { return false; }
    /// Places the node from the record.
    virtual void __InnerSetPos() = 0;

    Pooled<ObjectBaseInfo> m_ObjectInfo;
    uint32_t m_uHandle;
    eWorldType m_world;
    eObjectState m_nObjectState = eObjectState::eNotInstantiated;
    float m_fHeightOffset = 0;
    OnCreated m_InitNotify;
    runtime::DelegateList<void(EngineObject&)> m_evtDestroy, m_evtRealDestroy;
};

}  // namespace LightQz
