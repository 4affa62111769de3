#pragma once

#include <optional>

#include "elements/records/FlightRecords.h"
#include "elements/tracks/ResourceTrack.h"

// The tracks that move a dropped item: a display object that the caller has created and names in the request. They
// load nothing, but like all resource tracks they play only if their record has a resource id.

namespace LightQz {

/// Throws the item, spinning, from a bone of the bound display object to the request's landing point.
class DropItemElementTrack final : public ResourceTrack {
public:
    explicit DropItemElementTrack(const TrackContext& context)
        : ResourceTrack(context),
          m_dropData(context.As<DROP_ITEM_ELEMENTDATA>()),
          m_item(context.location._uDropItemHandleID) {}

protected:
    bool PreLoadData() override;
    bool TryEffectLocation() override;
    bool UpdateCustom(float fDTime) override;
    void OnDestroy(bool toTargetState) override;

private:
    /// The body of the item while it is flying and ready, otherwise null.
    DynamicObject* FlyingBody() const;
    void InitDropCurve(const DynamicObject& body);
    void Turn(DynamicObject& body, runtime::Vec3 euler) const;

    const DROP_ITEM_ELEMENTDATA& m_dropData;
    const DisplayRef m_item;
    runtime::Vec3 m_origPos, m_velocity;
    float m_g = 0;
    float m_hasRunTime = 0, m_needFlyTime = 0;  // The flight time is 0 until the throw has begun.
    runtime::Vec3 m_rotateSpeed;                // degrees per second
    runtime::Vec3 m_centerBias;                 // from the item's pivot to its centre, which follows the curve
    runtime::Ref<runtime::Node> m_landNode;     // It spins in place of the item.
};

/// Lets the item fly to a bone of the bound display object.
class DropFlyElementTrack final : public ResourceTrack {
public:
    explicit DropFlyElementTrack(const TrackContext& context)
        : ResourceTrack(context),
          m_data(context.As<DROP_FLY_ELEMENTDATA>()),
          m_item(context.location._uItemFlyHandleID) {}

protected:
    void OnPrepareStart() override { AddDependSrcObjectDestory(); }
    bool TryEffectLocation() override;
    bool UpdateCustom(float fDTime) override;

private:
    bool UpdateEndPos();

    const DROP_FLY_ELEMENTDATA& m_data;
    const DisplayRef m_item;
    runtime::Vec3 m_position, m_vEndPos;
    std::optional<runtime::Vec3> m_offsetDest;
    float m_curSpeed = 0;
};

}  // namespace LightQz
