#pragma once

#include <string_view>
#include <vector>

#include "elements/records/BindRecords.h"
#include "elements/tracks/ResourceTrack.h"

namespace LightQz {

/// Base of the tracks between two ends: flights, beams and bolts. The flight type says whether an end is a bone of the
/// bound display object, a bone of the other one, or a position of the request. The track ends when a display object
/// that it depends on is destroyed. A flight reports its hit when it ends, whatever ended it.
class FlightTypeElementTrack : public ResourceTrack {
public:
    FlightTypeElementTrack(const TrackContext& context, eFlightType flightType);

protected:
    void OnPrepareStart() override;

    // These write `m_vBeginPos` and `m_vEndPos`, and return false while the position cannot be read.
    virtual bool UpdateBeginPos();
    virtual bool UpdateEndPos();
    // The display objects of the two ends. For a position, the reference was never set.
    const DisplayRef& GetSrcObject();
    virtual const DisplayRef& GetDestObject();
    /// The facing with which the effect is created.
    virtual float StartFacing() const { return GetSourceRot(); }

    /// Logs each error only once. A flight that cannot begin is tried again in every frame.
    void LogOnce(std::string_view error, const std::string& details = {});
    /// Reads both ends and creates the effect at the begin. In the limit state it succeeds without an effect.
    bool CreatObject();
    /// If the track has a rotation key, turns the end about the begin by it, and stops following the target.
    void UpdateKeyFrameRot();
    /// Points the effect's node at a position.
    void LookAt(runtime::Vec3 point) const;

    /// Whether the flight has to wait for its effect before it moves. It arrives also if that cannot be loaded.
    bool IsWaitingForObject() const { return !m_bIsLimitState && !m_Obj.IsReady() && !m_Obj.HasFailed(); }
    /// Marks the arrival. Returns whether the effect stays for a while.
    bool Arrive();
    /// The same, and puts an effect that stays exactly on the end.
    bool ArriveAtEnd();
    /// Counts the stay down. Returns false when it is over.
    bool Stay(float fDTime);

    /// A flight moves `m_vBeginPos`, so it is also the current position.
    runtime::Vec3 m_vBeginPos, m_vEndPos;
    /// The request's rotations of the objects at the two ends, and 0 for a position.
    float m_srcRotateY = 0, m_destRotateY = 0;
    bool m_isColliedTarget = false;
    bool m_followDestObject = true;  // The end is read again in every frame.
    float m_delayDestoryTime = 0;

private:
    enum class End { Position, Bound, Other };

    const DisplayRef& ObjectOf(End end) const;
    float RotationOf(End end) const;

    const BIND_DOUBLE_OBJECT_ELEMENTDATA& m_endsData;
    const eFlightType m_eFlightType;
    End m_beginEnd, m_targetEnd;
    bool m_getHandleIsError = false;
    std::vector<std::string> m_loggedErrors;
};

}  // namespace LightQz
