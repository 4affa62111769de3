#pragma once

#include "elements/tracks/EffectSlot.h"
#include "elements/tracks/ElementTrack.h"

namespace LightQz {

class BIND_OBJECT_ELEMENTDATA;
class DisplayAttachInfo;
class DynamicObject;
class FrameKeyLerpManager;

/// Base of the tracks that show a resource at or between the ends of the request. It finds the positions of the ends
/// and creates the effect object. A track whose record has the resource id 0 never plays.
class ResourceTrack : public ElementTrack {
public:
    explicit ResourceTrack(const TrackContext& context);

protected:
    void OnVisibleChange() override;
    void OnDestroy(bool toTargetState) override;
    /// Called when the effect object has become ready.
    virtual void OnObjectCreated() {}

    /// The record's resource, or the replacement that the request names.
    int32_t GetResID() const { return m_resData.GetRealResID(&m_location); }
    /// Whether the effect takes the model scale of the bound display object.
    bool UsesInnerScale() const { return m_resData._bInnerScale || m_location._bInnerScale; }
    /// The body of the bound display object, or null.
    DynamicObject* BoundBody() const;

    /// Writes the position of a bone of the display object, or the request's position of the given side if the
    /// reference was never set. Returns false while the display object is not ready. A missing bone is logged and
    /// leaves `position` as it is.
    bool GetObjPostion(const DisplayRef& object, bool bBindSource, runtime::Vec3& position, eBoneName bone) const;

    /// A record for an effect in the request's world, or null.
    Pooled<ObjectBaseInfo> NewEffectInfo(int32_t resID, runtime::Vec3 position, float facing) const;
    /// Creates the effect object of the track's resource at a position plus an offset. With inner scaling, the offset
    /// is first scaled and turned in place. `keys`, if given, gets its animation. Returns false if nothing was created.
    bool TryCreatEffect(runtime::Vec3 position, runtime::Vec3& offset, float facing, FrameKeyLerpManager* keys);
    /// The same for any creation record, which may be null.
    bool TryCreatObject(Pooled<ObjectBaseInfo> info, runtime::Vec3& offset, FrameKeyLerpManager* keys);
    /// Creates the effect object from a finished record, shown or hidden like the track.
    bool CreateFrom(Pooled<ObjectBaseInfo> info);

    /// A pooled request that attaches a resource to the record's bone, scaled as the play request asks.
    DisplayAttachInfo* NewAttachInfo(const BIND_OBJECT_ELEMENTDATA& record, int32_t resID) const;

    const RESOURCE_ELEMENTDATA& m_resData;
    EffectSlot m_Obj;

private:
    void OnEngineObjectCreated(EngineObject& object, uint32_t userValue, const runtime::Value& userObject);
};

}  // namespace LightQz
