#pragma once

#include <span>

#include "kernel/containers/BetterList.h"
#include "objects/engine/ObjectWrapper.h"

namespace LightQz {

/// Receives the end position, and `m_nUseID` and `m_userData` of the object's record.
using OnMoveEnd = runtime::Delegate<void(runtime::Vec3 position, int32_t useId, const runtime::Value& userData)>;
using OnScaleEnd = runtime::Delegate<void()>;
/// Receives the final facing in degrees.
using OnRotateEnd = runtime::Delegate<void(float facing)>;

/// An engine object that can move: it walks in a line or along a path, turns and scales over time, and hangs under a
/// parent node. The bodies of displays, effects, sounds, videos and 2D objects derive from it.
class DynamicObject : public ObjectWrapper {
public:
    // The motion flags. They are independent, so an object can turn while it walks.
    static constexpr int32_t STATE_MOVING = 2, STATE_SCALING = 4, STATE_ROTATING = 8, STATE_MULPOINTMOVING = 32;

    using ObjectWrapper::ObjectWrapper;

    void Destroy() override;
    bool Update(double fTime, float fDTime) override;
    bool Ray(const runtime::Ray& ray) override;
    /// Gives the node the pick volume of the record, if the record wants one.
    void ApplyPickVolume();

    /// The name of the instantiated resource.
    const std::string& GetName() const { return m_strOrigName; }
    int32_t GetResID() const { return m_nResID; }
    const std::shared_ptr<Resource>& GetRes() const { return m_res.Get(); }

    /// Does nothing before instantiation. An inactive object is hung under the parent when it is activated.
    virtual void SetParent(runtime::Node* parent);
    bool HasParent() const;
    /// The position of the object, also if it has a parent. `GetPos` is then the offset from that parent.
    runtime::Vec3 GetPosInWorld() const;
    /// Makes the next two animation starts follow the animation of the dynamic object with this handle. 0 ends that.
    void SetParentEntityHandle(uint32_t handle);

    // Motion. Speeds are in units per second, times in seconds and facings in degrees. An object that is put elsewhere
    // while it moves goes on from there.
    void SetListener(OnMoveEnd moveEnd, OnScaleEnd scaleEnd, OnRotateEnd rotateEnd);
    void RemoveListener() { SetListener({}, {}, {}); }
    /// Moves in a line to (x, 0, y). Refused during another such move, which includes its end listener.
    virtual bool MoveTo(float x, float y, float speed);
    /// Walks from the current position through the points, on the ground, and turns towards each.
    void Go(std::span<const runtime::Vec3> path, float speed, float turnTime);
    void Go(const BetterList<runtime::Vec3>& path, float speed, float turnTime);
    /// A move that is under way keeps its progress.
    void SetMoveSpeed(float speed);
    /// Turns the shorter way.
    virtual void RotateTo(float facing, float time);
    void RotateToPos(runtime::Vec3 point, float time);
    virtual void RotateByDir(runtime::Vec3 direction, float time);
    /// Changes the logic size evenly.
    void SacleTo(float size, float time);
    /// Ends a straight move without its listener. A path walk ends in the next update, with its listener.
    void StopMove();
    /// Ends turning and scaling, and empties the path.
    void StopImp();
    /// Clears these motion flags.
    void SetMoveTransformState(int32_t flags) { m_motion.state &= ~flags; }
    int32_t DynamicState() const { return m_motion.state; }
    /// The points that have not been reached. During a segment, the first is its end.
    BetterList<runtime::Vec3>& GetMovePath() { return m_motion.path; }
    /// The angle in radians of the direction from (x, y) to the target, measured clockwise from -y.
    static float calcAngle(float x, float y, float targetX, float targetY);

    // Hooks of the animated kinds.
    virtual void SetAnimTime(double /*seconds*/) {}
    virtual double GetAnimTime() { return 0; }
    virtual void SetAnimPercent(float /*fraction*/) {}
    virtual double GetAnimPercent() { return 0; }
    /// Receives the direction and the speed of a display's warp. Bodies of the ball game pass them to their material.
    virtual void UpdateWarpData(runtime::Vec4 /*params*/) {}

protected:
    void _UpdateObjectInfo() override;
    void _SyncBone() override;
    void __InnerSetPos() override;
    void _SetActive() override;
    void _SetSleep() override;

    // The ground plane of the game's kind.
    /// The point without its height.
    virtual runtime::Vec3 WithoutHeight(runtime::Vec3 point) const { return {point.x, 0, point.z}; }
    /// The point at the height of the ground.
    virtual runtime::Vec3 OnGround(runtime::Vec3 point) const;
    /// Starts a straight move between the two points. Returns false if one is under way.
    bool StartMove(runtime::Vec3 from, runtime::Vec3 to, float speed);

    /// The motions of the object, their listeners, and what the object hangs on. Parking the object resets all of it.
    struct Motion {
        int32_t state = 0;  // the motion flags

        // A straight move or a path walk.
        float speed = 6;
        runtime::Vec3 from, to;  // the ends of the straight move or of the current segment
        float duration = 6, elapsed = 0;
        BetterList<runtime::Vec3> path;
        bool inSegment = false;
        runtime::Vec3 reached;  // where the last step has put the object

        float turnFrom = 0, turnTo = 0;
        float turnDuration = 6, turnElapsed = 1;  // The duration also serves for the turn at each segment.
        runtime::Vec3 scaleFrom, scaleTo;
        float scaleDuration = 1, scaleElapsed = 1;

        OnMoveEnd moveEnd;
        OnScaleEnd scaleEnd;
        OnRotateEnd rotateEnd;

        runtime::Ref<runtime::Node> parent;
        uint32_t parentEntity = 0;
        int16_t followedStarts = 1;  // how many more animation starts keep the parent entity
    };
    Motion m_motion;
    bool m_bHasBones = false;  // The bone slots are filled from the node names.

private:
    void _UpdateDynamicState(float fDTime);
    void _Rotating(float fDTime);
    void _Scaling(float fDTime);
    void _Moving(float fDTime);
    void _Going(float fDTime);
    void GoOnAfterDisplacement();
    void StartSegment();
    bool Advance(float fDTime);
    void _MoveReset();
    void RaiseMoveEnd(runtime::Vec3 position);
};

}  // namespace LightQz
