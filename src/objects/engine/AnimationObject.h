#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "objects/engine/DynamicObject.h"
#include "runtime/animation/ClipPlayer.h"

namespace LightQz {

class AnimationEventLeaf;
class ConcomitantEffect;
class LQzAnimationEvent;
struct OBJECTANIMTION;

/// Animation indexes that are played one after the other. Lists are compared by identity, not by content.
using AnimationList = std::shared_ptr<const std::vector<int32_t>>;

/// A dynamic object that plays clips by their index in the animation table. Each clip is a resource of its own, which
/// is requested when its animation is first wanted. The request stays pending until the clip arrives, and then starts
/// at the time it would have reached. The object also owns its animation-event player and its accompanying effects.
///
/// This class keeps the books; each kind plays the clips by overriding `__PlayAnim` and `__PlayAnimQueued`.
class AnimationObject : public DynamicObject {
public:
    AnimationObject(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify);
    /// Prepares the object for the user that its record describes. It is the second phase of construction, which
    /// `runtime::Make` runs, and also part of a revival.
    virtual void Init();

    void Destroy() override;
    bool Update(double fTime, float fDTime) override;
    bool LateUpdate(double fTime, float fDTime) override;
    void Revive(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify) override;

    // Requests. A new request replaces a pending one. Fades and offsets are in seconds.
    /// Index 0 is ignored, and so is the started animation unless `bForce` is set.
    virtual void PlayAnimationFade(int32_t nameid, float fFadeLen, bool bForce, double fOffset = 0);
    /// The clips of a queue are not requested; they must be present.
    void PlayAnimationQueued(const AnimationList& names, float fFade, bool bForce);
    /// Also requests the animation, unless another request has been started.
    void SetDefaultAnimName(int32_t index);
    /// Makes the default animation the requested one and resets the event player.
    void ResetAnim();
    void StopAnim() { _StopPlay(); }
    void SetAnimAutoUpdate(bool automatic);
    /// Restarts the animation that the event player reports as current.
    void ReplayCurrentAnimId();

    // Clips and their resources.
    /// Requests the clip unless it is present or loading. Returns whether it is present.
    virtual bool QuestAnimationByAnimID(int32_t index);
    bool QuestAnimation(const std::string& name);
    /// Requests the resource of a clip. `dependResID` is 0 or a resource that must be loaded with it.
    virtual void AddSkeletonAnimation(int32_t index, int32_t resID, int32_t dependResID);
    void AddAnimation(int32_t resID, int32_t index, int32_t dependResID);
    /// Removes the loaded-callback from every animation resource that has been requested.
    void RemoveEvent(const runtime::Delegate<void(Resource&)>& callback);
    /// Whether the object can play the animation now.
    virtual bool HasAnimation(int32_t index) const;
    /// 0 if the clip was never requested, 1 if it is loading or could not be loaded, 2 if it is present.
    int32_t HasAnimationByID(int32_t index) const;
    /// Like `HasAnimationByID`, but a loaded resource also gives 2.
    int32_t GetAnimationResourceState(int32_t index) const;

    // State.
    bool AnimLoaded() const { return m_bAnimInited; }
    /// False while a request is pending.
    bool LastAminEventPlayed() const { return m_play.isStarted; }
    /// Whether the start of the event tree must leave what plays as it is, because something else than the default
    /// animation was requested before. Only the first call can return true.
    bool KeepsFirstRequest();
    /// Whether the pending request can never start, because the model has no player or its clip cannot be loaded.
    bool HasRequestFailed() const;
    int32_t GetCurrentAnimId() const { return m_play.requested; }
    int32_t GetCurAni() const { return m_play.started; }
    int32_t GetAnimationID() const { return m_play.playing; }
    int32_t GetDefaultAnim() const { return m_play.defaultIndex; }
    bool IsAnimStarted(int32_t index) const { return index == m_play.started; }
    bool IsPlayAnimation(int32_t index) const { return m_anim && IsAnimStarted(index); }

    // Lengths in seconds, which need no loaded clip.
    /// Practically endless for a looping animation, and -1 for one that the model does not have.
    virtual float GetAnimationLifeByAnimID(int32_t index);
    /// The length of one pass, or 0.
    virtual float GetAnimationClipLifeByAnimID(int32_t index);
    static float GetAnimationClipLife(int32_t resID);
    /// Logs and returns 0 if the model does not have the animation.
    int32_t GetAnimationResID(int32_t index) const;
    /// The model's row of the table "objectanimationresid", or null.
    std::shared_ptr<const OBJECTANIMTION> GetAnimationCSV() const;

    // Time and poses. Setting a pose stops playback; a pose whose clip is missing is applied when the clip arrives.
    double GetAnimTime() override { return GetAnimTimeByAnimId(m_play.playing); }
    double GetAnimTimeByAnimId(int32_t index) const;
    double GetAnimPercent() override;
    void SetAnimTime(double seconds) override;
    void SetAnimPercent(float fraction) override { SetAnimPercentByAnimId(m_play.playing, fraction); }
    void SetAnimPercentByAnimId(int32_t index, float fraction);
    void SetAnimPercentByAnimName(const std::string& name, float fraction);

    // The speed of a clip is the object's rate times the factor of its index.
    /// A rate that is set before instantiation is lost.
    virtual void SetAnimationRate(float rate) { InnerSetAnimationRate(rate); }
    void SetAnimationRateByID(int32_t index, float factor);
    float GetCurAniRate() const { return m_play.startedSpeed * m_play.rate; }

    // The animation-event tree: AnimationObjectEvents.cpp. Without a player these do nothing or return 0.
    LQzAnimationEvent* AnimEvent() const { return m_aniEvent.get(); }
    virtual void SetUseAnimationEventTree(bool use, int32_t treeId);
    /// Whether the record has these values already.
    bool NeedSetTree(bool use, int32_t treeId) const;
    int32_t GetAnimationEventTree() const { return m_ObjectInfo->m_bUseAnimTree ? m_ObjectInfo->m_nAnimTree : 0; }
    void SetAnimationTree(int32_t treeId);
    /// The event id 0 returns the tree to its root.
    void PassEvent(Pooled<UseEventData> usd) override;
    void PassFullEvent(int32_t nEventTree, Pooled<UseEventData> usd) override;
    void ReSetEvent(float fFadeTime);
    void ResetAnimation();
    void SetRootAnimClip(int32_t clipId);
    int32_t GetCurGameState() const { return m_play.gameState; }
    void SetCurGameState(int32_t state) { m_play.gameState = state; }
    float GetAnimationProcess() const;
    bool IsAnimationProtected() const;
    const AnimationEventLeaf* GetCurAniEventLeaf() const;

protected:
    ~AnimationObject() override;

    void _GetSceneNodeByRes(Resource& resource) override;
    void _UpdateObjectInfo() override;
    void OnInited() override;
    void _SetSleep() override;

    // Playback, which each kind implements. The base versions of the first three throw AbstractMethodError.
    /// Starts the clip, sets `m_play.playing` and calls `__NotityAnimStart`.
    virtual void __PlayAnim(int32_t nameid, float fFade, double offset);
    virtual void __PlayAnimQueued(const AnimationList& names, float fFade);
    virtual void __PlayInvAnim(int32_t nameid);
    virtual void _StartPlay() {}
    virtual void _StopPlay();
    /// Ends the accompanying effects of the previous animation and starts that of this one.
    void __NotityAnimStart(int32_t nameid);

    void _UseAnimation(int32_t nameid, float fFadeLen, bool bForce);
    void _UseAnimationQueued(const AnimationList& names, float fFade, bool bForce);
    void _InnerPlay(float fLen);
    /// Runs in every frame until the last request has been started.
    void StartPendingRequest();
    void _InnerPlayQueued(float fLen);
    void _InnerInvPlay();

    /// Looks for the clip player of a new node.
    virtual void _GetAnimation() { AnimationObject::_CheckAnimation(); }
    /// Whether there is a clip player. The first call that finds it also caches its states.
    virtual bool _CheckAnimation();
    virtual bool _QuestAnimationByAnimID(int32_t index);
    /// Whether this kind of object can play the resource.
    virtual bool CanPlay(const Resource& resource) const;
    /// Adds the loaded clip of the index to the player. Returns whether the clip exists.
    virtual bool CreateAnimationClip(int32_t index);
    /// Removes the clip before its resource is released.
    virtual void DestroyAnimationClip(int32_t index);
    /// Releases all animation resources.
    void DestroyResource();
    virtual void InnerSetAnimationRate(float rate);

    /// What the object keeps for one animation index.
    struct AnimationSlot {
        ResourceUse resource;
        runtime::ClipPlayer::State* state = nullptr;  // It belongs to `m_anim`; read it through `StateOf`.
        float speed = 1;
    };
    /// Null for an index outside the animation table.
    AnimationSlot* SlotOf(int32_t index);
    const AnimationSlot* SlotOf(int32_t index) const;
    runtime::ClipPlayer::State* StateOf(int32_t index) const;

    /// A clip that is to be shown at a fraction of its length as soon as it has arrived.
    struct PendingPose {
        std::string name;
        float fraction = 0;
    };
    /// What the present user of the object has requested and what plays. It is reset when the object is parked.
    struct Playback {
        bool isAutomatic = true;  // The event player and the kind may start clips by themselves.
        int32_t defaultIndex = 1;
        std::string defaultName = "stand";
        float rate = 1;

        // The last request, and what was started last.
        int32_t requested = 0, started = 0;
        float startedSpeed = 1;  // A copy of the slot's speed, because every frame needs it.
        AnimationList requestedList, startedList;
        bool isQueue = false;    // The last request was a queue.
        bool isStarted = false;  // The last request has been started.
        float fade = 0.2f;
        double offset = 0;  // It grows with time, so that a late clip catches up.
        std::optional<PendingPose> pose;
        bool treeIsNew = true;  // The event tree has not started anything yet.
        bool hasAskedForStandIn = false;

        // What is playing. The kinds write these.
        int32_t playing = 0;
        AnimationList playingList;
        float playingFade = 0.2f;
        bool isPlaying = false;

        float frameTime = 0;  // of the last update
        int32_t gameState = 0;
        int32_t rootClip = 0;
    };

    std::vector<AnimationSlot> m_animations;
    runtime::Ref<runtime::ClipPlayer> m_anim;
    bool m_bAnimInited = false;  // The clip player has been found.
    Playback m_play;

private:
    void SetStarted(int32_t index);
    /// Plays the default animation, as soon as it can be played, but leaves the request pending. An object that has
    /// never played anything would otherwise stay in its bind pose, or invisible as a sprite, if the requested clip
    /// cannot be loaded or comes with the extra pack.
    void PlayStandIn();
    void OnAnimLoaded(int32_t index, runtime::AnimationClip& clip);
    /// Whether the object can play the clip. One that comes with the extra pack has been reported as failed before, so
    /// it is taken from its resource here.
    bool BindClip(int32_t index);
    void RequestPose(int32_t index, const std::string& name, float fraction);
    /// How far the clip of an animation has come.
    enum class eClipState : uint8_t {
        eUnrequested,
        eLoading,
        eMissing,  // It cannot be loaded, unless the extra pack brings it.
        eLoaded,   // Only its resource has loaded.
        ePresent,
    };
    eClipState ClipState(int32_t index) const;
    bool FollowParentAnimation();
    bool _SampleAnimation(const std::string& name, float fraction);
    void SampleState(const runtime::ClipPlayer::State& state, double seconds);
    runtime::ClipPlayer* RootClipPlayer() const;

    bool UsesTree() const { return m_aniEvent != nullptr && m_ObjectInfo->m_bUseAnimTree; }
    void CreateEventPlayer();
    void StopDefaultClip();
    void _AutoRegConcomitantEvent(int32_t index);
    template <class Predicate>
    void DeleteConcomitantEffectsIf(Predicate ends);
    void ReleaseEvents();

    std::unique_ptr<LQzAnimationEvent> m_aniEvent;
    Pooled<UseEventData> m_usd;
    std::vector<std::shared_ptr<ConcomitantEffect>> m_lisAllConcomitantEffect;
};

}  // namespace LightQz
