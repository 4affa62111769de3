#pragma once

#include <cstdint>
#include <string>

#include "elements/ElementCombineLocation.h"
#include "elements/records/ElementData.h"
#include "objects/registry/DisplayRef.h"

namespace LightQz {

class DisplayObjectQz;
class ElementCombine;
class FrameKeyElementData;

/// What a track is created with. The combine keeps all of it alive for as long as the track exists.
struct TrackContext {
    /// The record as the class that the track plays, or one of its bases. The factory has checked the class.
    template <class Record>
    const Record& As() const {
        return static_cast<const Record&>(data);
    }

    ELEMENTDATA& data;
    const FrameKeyElementData& keys;
    ElementCombineLocation& location;
    ElementCombine& combine;
};

/// Base of all tracks. It keeps the track's clock, starts and stops the track, and reports hits and the end to the
/// request. While the track plays, it calls `TryEffectLocation` every frame until that succeeds, and then, whatever the
/// result, `OnUpdateKeyframe` and `UpdateCustom`. A repeating combine restarts the same track object.
///
/// The "bound" display object is the request's source if the record has `_bPosBindSource`, otherwise its destination.
/// The "other" display object is on the opposite side. Once it is deleted there is none, even if its handle is reused.
class ElementTrack {
public:
    explicit ElementTrack(const TrackContext& context);
    virtual ~ElementTrack();
    ElementTrack(const ElementTrack&) = delete;
    ElementTrack& operator=(const ElementTrack&) = delete;

    /// Computes the track's times. A track whose time the request has cut away entirely ends here.
    void Init();
    void PrepareNeedInfo();
    /// Returns false if the track has ended by its time or its motion in this call.
    bool UpdateElement(float fDTime, float updateScaleFactor);
    /// Unlike its name suggests, this also starts the track, if its time has come or its parent allows it. Returns
    /// whether the track has started.
    bool IsCanStart();
    /// A track whose record names nothing to play is dead from the start and never reports anything.
    bool IsDead() const { return m_run.state >= State::Ended || m_bNothingToPlay; }
    /// Whether the track waits to start with its parent, which has ended already.
    bool WaitsForEndedParent() const;
    void SetVisible(bool visible);

    /// Ends the track because its combine is destroyed.
    void OutterTryDestroy(bool toTargetState);
    /// Ends the track in its target state. The caller keeps the combine alive, which a callback may delete.
    void EngineDestroy();
    /// Makes the track of a repeating combine wait for its start again.
    void ResetStartState();

    int32_t GetSelfIndex() const { return m_elData._nSelfIndex; }
    int32_t GetParentIndex() const { return m_elData._nParentIndex; }
    const std::string& GetElementCombineName() const;

    /// Set when the track has ended because it could not play or a display object was destroyed. The combine counts it
    /// and clears the flag.
    bool m_bIsInnerDead = false;

protected:
    /// Reads ahead what the track needs at its start, if the request asks for it. `IsPreloaded` returns the result.
    virtual bool PreLoadData() { return false; }
    bool IsPreloaded() const { return m_run.preloaded; }
    /// Called after the creation and before each restart.
    virtual void OnPrepareStart() {}
    /// Starts the track's effect on the scene. Returns false to be called again in the next frame.
    virtual bool TryEffectLocation() = 0;
    /// `fCurTime` is the track's clock, which counts from the start of the combine.
    virtual void OnUpdateKeyframe(float /*fCurTime*/, float /*fDTime*/) {}
    /// Returns false to end the track.
    virtual bool UpdateCustom(float /*fDTime*/) { return true; }
    virtual void OnVisibleChange() {}
    /// Releases what the track has created and, with `toTargetState`, completes what it has changed. Overrides must
    /// call the base, which reports the hit of a track that ends by itself.
    virtual void OnDestroy(bool toTargetState);
    /// Ends a track that cannot play, for example because its target is missing.
    void Abort();

    runtime::Vec3 SidePosition(bool source) const { return source ? m_location._vSrcPos : m_location._vDestPos; }
    /// The display object, or null if there is none or it is still loading.
    static DisplayObjectQz* Ready(const DisplayRef& display);
    /// Whether the player's own character is the source or the destination.
    bool InvolvesPlayer() const;

    // These make the track end when the bound or the other display object is destroyed. If it does not exist, they end
    // the track at once and return false.
    bool AddDependSrcObjectDestory() { return Watch(m_watchedSrc, m_bound); }
    bool AddDependDestObjectDestory() { return Watch(m_watchedDest, m_other); }
    bool AddDependObjectDestory(bool listenSrc, bool listenDes);

    // The request's rotations in degrees, swapped unless the record has `_bRotBindSource`.
    float GetSourceRot() const;
    float GetDestinationRot() const;
    /// Turns a configured offset about the vertical axis and converts it to map units.
    static runtime::Vec3 RotateToWorld(runtime::Vec3 offset, float rotY);
    /// Applies the request's factor and addend to an effect's scale.
    void SetLocationScale(runtime::Vec3& scale) const;
    /// The speed at which the track's effect objects play.
    float GetEffectUpdateScaleFactor() const {
        return m_bUpdateScaleEnable ? m_location._fElementUpdateScaleFactor : 1;
    }
    /// The element's id, for log lines.
    std::string ElementId() const { return std::to_string(m_location._uElementCombineID); }

    const ELEMENTDATA& m_elData;
    const FrameKeyElementData& m_vKeys;
    ElementCombineLocation& m_location;
    ElementCombine& m_combineCtrl;
    const DisplayRef& m_bound;
    const DisplayRef& m_other;
    const bool m_bIsLimitState;
    bool m_bVisible = true;

    // Constructors of subclasses set these.
    bool m_bConfigTimeCollidedEnable = true;
    /// Whether the track shows effect objects. In the limit state such a track does nothing and ends early.
    bool m_bShowsEffect = false;
    bool m_bNothingToPlay = false;

private:
    /// An ended track can be restarted. A finished one cannot.
    enum class State { Waiting, Running, Ended, Finished };
    /// What belongs to one run of the track.
    struct Run {
        State state = State::Waiting;
        double clock = 0;  // seconds
        bool preloaded = false;
        bool located = false;  // `TryEffectLocation` has succeeded.
        bool hitReported = false, hitTimeReported = false;
    };

    void SetEndTime(double time);
    void LimitUnUpdateLogic();
    bool ParentAllowsStart();
    bool IsCanStop() const;
    void IsConfigTimeCollided();
    bool OnPlayUpdate(double fCurTime, float fDTime);
    void CallCollidedTarget();
    void Destroy(bool toTargetState, bool trueDestroy);

    bool Watch(runtime::Ref<DisplayObjectQz>& watched, const DisplayRef& object);
    void DestoryListenerHandle();
    void OnTargetEntityDestroy(DisplayObjectQz& display);

    Run m_run;
    bool m_bUpdateScaleEnable = true;
    bool m_bLimitUseLogic = true;
    bool m_bAskingParent = false;
    // Seconds on the track's clock. A hit time of 0 or less means none.
    double m_fBeginTime = 0, m_fEndTime = 0, m_fCollidedTime = 0;
    // These also read a deleted display, which notifies its listeners later.
    runtime::Ref<DisplayObjectQz> m_watchedSrc, m_watchedDest;
};

/// A track that only occupies its time span: it starts its children, and reports its hit time and its end.
class IdleElementTrack : public ElementTrack {
public:
    using ElementTrack::ElementTrack;

protected:
    bool TryEffectLocation() override { return true; }
};
using SlowMotionElementTrack = IdleElementTrack;
using SceneLightingElementTrack = IdleElementTrack;
using HeadTitleElementTrack = IdleElementTrack;
using FootPrintElementTrack = IdleElementTrack;
using InverseVisibleElementTrack = IdleElementTrack;

}  // namespace LightQz
