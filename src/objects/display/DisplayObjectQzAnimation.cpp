/*
 * Plays animations and passes animation events for a display object by handing each call to its
 * AnimationObject or its AnimationEventFeature. Both are looked up on each call, and when one is
 * missing the call does nothing or returns a neutral value. Rates and events also travel on to
 * what is attached: displays take them through ForeachDisplay, plain objects through
 * ForeachObject. An event record is moved into the feature that handles it, so whatever is needed
 * afterwards has to be cloned before PassEvent runs.
 */
#include "objects/display/DisplayObjectQz.h"

#include <cmath>

#include "components/option/SceneNodeOption.h"
#include "kernel/core/LDebug.h"
#include "kernel/pool/PoolManager.h"
#include "objects/animevent/AnimationEventFeature.h"
#include "objects/animevent/LQzAnimationEvent.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/engine/AnimationObject.h"
#include "resources/core/AnimationCsv.h"
#include "runtime/core/TypeInfo.h"

namespace LightQz {

// Only a missing m_object is logged as an error. An object that yields no AnimationObject is
// ignored silently, as in the other playback calls below.
void DisplayObjectQz::PlayAnim(int32_t animID, float fadeTime, bool force, float offset) {
    if (!m_object) {
        LDebug::Error("effect " + std::string(kGenericObjectTypeName) + " can not use the interface!");
    } else if (AnimationObject* animation = GetAnimationObject()) {
        animation->PlayAnimationFade(animID, fadeTime, force, offset);
    }
}

void DisplayObjectQz::RePlayAnim(int32_t animID) {
    AnimationObject* animation = GetAnimationObject();
    // Each link of this chain may be null. A gap at any point ends up as a null player, so the
    // single test below covers them all.
    const SceneNodeOption* option = animation != nullptr ? animation->m_voz.Get() : nullptr;
    runtime::ClipPlayer* player = option != nullptr && option->_op != nullptr ? option->_op->_ani.Get() : nullptr;
    if (player == nullptr) {
        return;
    }
    // An ID of 0 asks for the default animation. If the default is 0 as well, there is nothing to
    // replay.
    animID = animID != 0 ? animID : animation->GetDefaultAnim();
    if (animID == 0) {
        return;
    }
    // Forced, without fade and from offset 0, so a clip that is already running starts again from
    // its beginning. The player finds its states by clip name, hence the translation from the ID.
    // Setting the speed to 1 after the start keeps an earlier rate from carrying over into the
    // replay.
    animation->PlayAnimationFade(animID, 0, true, 0);
    if (runtime::ClipPlayer::State* state = player->Find(AnimationCsv::GetAnimNameByIndex(animID))) {
        state->speed = 1;
    }
}

void DisplayObjectQz::StopPlayAnim() {
    if (AnimationObject* animation = GetAnimationObject()) {
        animation->StopAnim();
    }
}

void DisplayObjectQz::SetAnimTime(double seconds) {
    if (AnimationObject* animation = GetAnimationObject()) {
        animation->SetAnimTime(seconds);
    }
}

double DisplayObjectQz::GetAnimTime() const {
    AnimationObject* animation = GetAnimationObject();
    return animation != nullptr ? animation->GetAnimTime() : 0;
}

// The value 0 means no animation, in line with RePlayAnim, which treats 0 as nothing to play.
int32_t DisplayObjectQz::GetCurAnim() const {
    const AnimationObject* animation = GetAnimationObject();
    return animation != nullptr ? animation->GetCurAni() : 0;
}

bool DisplayObjectQz::IsPlayAnim(int32_t animID) const {
    const AnimationObject* animation = GetAnimationObject();
    return animation != nullptr && animation->IsPlayAnimation(animID);
}

void DisplayObjectQz::SetAnimAutoUpdate(bool automatic) {
    if (AnimationObject* animation = GetAnimationObject()) {
        animation->SetAnimAutoUpdate(automatic);
    }
}

float DisplayObjectQz::GetAnimationLifeByAnimID(int32_t animID) const {
    AnimationObject* animation = GetAnimationObject();
    return animation != nullptr ? animation->GetAnimationLifeByAnimID(animID) : 0;
}

// Guarantees a positive length. A missing animation object gives a life of 0 and so a result of
// 0.1, while a short clip of 0.05 is returned unchanged. GetAnimationLifeByAnimID gives the raw
// value.
float DisplayObjectQz::GetAnimLifeTime(int32_t animID) const {
    const float life = GetAnimationLifeByAnimID(animID);
    return life > 0 ? life : 0.1f;
}

void DisplayObjectQz::SetAnimPercent(float fraction) {
    if (AnimationObject* animation = GetAnimationObject()) {
        animation->SetAnimPercent(fraction);
    }
}

void DisplayObjectQz::SetAnimPercentByAnimId(int32_t animID, float fraction) {
    if (AnimationObject* animation = GetAnimationObject()) {
        animation->SetAnimPercentByAnimId(animID, fraction);
    }
}

void DisplayObjectQz::SetAnimPercentByAnimName(const std::string& name, float fraction) {
    if (AnimationObject* animation = GetAnimationObject()) {
        animation->SetAnimPercentByAnimName(name, fraction);
    }
}

void DisplayObjectQz::SetRootAnimClip(int32_t clipID) {
    if (AnimationObject* animation = GetAnimationObject()) {
        animation->SetRootAnimClip(clipID);
    }
}

// The rate runs down the tree of attached displays, as each child repeats this call. A display
// without an animation object ends its branch: neither it nor anything attached below it is
// changed.
void DisplayObjectQz::SetAnimationRate(float rate) {
    if (AnimationObject* animation = GetAnimationObject()) {
        animation->SetAnimationRate(rate);
        if (const AttachFeature* attachments = GetAttachFeature()) {
            attachments->ForeachDisplay([rate](DisplayObjectQz& child) { child.SetAnimationRate(rate); });
        }
    }
}

// Spreads like SetAnimationRate, with the same ID used for each child.
void DisplayObjectQz::SetAnimationRateByID(int32_t animID, float rate) {
    if (AnimationObject* animation = GetAnimationObject()) {
        animation->SetAnimationRateByID(animID, rate);
        if (const AttachFeature* attachments = GetAttachFeature()) {
            attachments->ForeachDisplay([=](DisplayObjectQz& child) { child.SetAnimationRateByID(animID, rate); });
        }
    }
}

// The name is resolved to an ID once, here, so attached displays receive the ID and not the name.
void DisplayObjectQz::SetAnimationRateByName(const std::string& name, float rate) {
    SetAnimationRateByID(AnimationCsv::GetAnimIndex(name), rate);
}

// Without an animation object the rate is 1, which leaves anything multiplied by it unchanged.
float DisplayObjectQz::GetAnimationRate() const {
    const AnimationObject* animation = GetAnimationObject();
    return animation != nullptr ? animation->GetCurAniRate() : 1;
}

// Game events -------------------------------------------------------------------------------------------------------

void DisplayObjectQz::SetUseAnimationEventTree(bool use, int32_t treeID) {
    // The feature is added only when events are switched on, an object exists and no feature is
    // there yet. Switching off never creates one. InitSelf has to run before the feature is given
    // its tree below.
    if (use && m_object && GetAnimationEventFeature() == nullptr) {
        AddFeature<AnimationEventFeature>(eFeatureType::eFT_AnimationEvent).InitSelf();
    }
    // Looked up again so that a feature just added and one that existed before take the same path.
    if (AnimationEventFeature* events = GetAnimationEventFeature()) {
        events->SetUseAnimationEventTree(use, treeID);
    }
}

int32_t DisplayObjectQz::GetAnimationTreeID() const {
    const AnimationEventFeature* events = GetAnimationEventFeature();
    return events != nullptr ? events->GetAnimationEventTree() : 0;
}

const AnimationEventLeaf* DisplayObjectQz::GetCurAniEventLeaf() const {
    const AnimationEventFeature* events = GetAnimationEventFeature();
    return events != nullptr ? events->GetCurAniEventLeaf() : nullptr;
}

void DisplayObjectQz::SetCurGameState(int32_t state) {
    if (AnimationEventFeature* events = GetAnimationEventFeature()) {
        events->SetCurGameState(state);
    }
}

float DisplayObjectQz::GetAnimationProcess() const {
    const AnimationEventFeature* events = GetAnimationEventFeature();
    return events != nullptr ? events->GetAnimationProcess() : 0;
}

void DisplayObjectQz::PassEvent(Pooled<UseEventData> usd) {
    AnimationEventFeature* events = GetAnimationEventFeature();
    if (events == nullptr || usd == nullptr) {
        return;
    }
    // The record is moved into the feature two lines below, so its contents are copied now for use
    // after that call.
    UseEventData passed;
    usd->_CloneTo(&passed);
    events->PassEvent(std::move(usd));

    // The interrupt callback of the previous event may have replaced the feature, or passed an event of its own, which
    // this one overrides.
    events = GetAnimationEventFeature();
    if (events == nullptr) {
        return;
    }
    events->SetUseData(&passed);
    // Attached displays are not given the record itself. Each child's feature is brought in line
    // with this one, so this has to follow the update of this feature's own data.
    if (const AttachFeature* attachments = GetAttachFeature()) {
        attachments->ForeachDisplay(
            [events](DisplayObjectQz& child) { events->UpdateEventTo(child.GetAnimationEventFeature()); });
    }
}

void DisplayObjectQz::FastPassEvent(int32_t eventID, runtime::Value exr, OnAEventEnd onAnimEnd,
                                    luaBridge::CallbackId useID) {
    Pooled<UseEventData> usd = Take<UseEventData>();
    usd->nEvent = eventID;
    usd->exr = std::move(exr);
    usd->onAnimEnd = std::move(onAnimEnd);
    usd->exrn = useID;

    // The record is gone once it has been passed on.
    UseEventData kept;
    // Cloned before the move, since PassEventToAttachObject still needs the event number, the
    // extra values and the callback.
    usd->_CloneTo(&kept);
    PassEvent(std::move(usd));
    // PassEvent has dealt with the attached displays; this step reaches the attached objects. It
    // comes second because the parts are checked against the animation the body is playing by
    // then.
    PassEventToAttachObject(kept);
}

void DisplayObjectQz::PassEventToBone(eBoneName bone, Pooled<UseEventData> usd) {
    const AttachFeature* attachments = GetAttachFeature();
    // This display needs an event feature of its own even though the child does the handling. If a
    // condition fails or the bone holds no display, the event is dropped and does not fall back to
    // this display.
    const bool hasRecord =
        GetAnimationEventFeature() != nullptr && attachments != nullptr && attachments->GetBoneDisplayInfo(bone);
    if (DisplayObjectQz* child = hasRecord ? attachments->GetAttachedDisplay(bone) : nullptr) {
        child->PassEvent(std::move(usd));
    }
}

void DisplayObjectQz::PassEventToAttachObject(const UseEventData& usd) {
    const AnimationObject* animation = GetAnimationObject();
    const AttachFeature* attachments = GetAttachFeature();
    if (GetAnimationEventFeature() == nullptr || animation == nullptr || attachments == nullptr) {
        return;
    }
    // The flag stands in for leaving the loop early, as the callback can only return from its own
    // round. The first synchronised part that is empty or lacks the body's current animation ends
    // the delivery. With three such parts where the second lacks it, only the first receives the
    // event. Parts that are not synchronised are skipped without stopping the rest.
    bool stopped = false;
    attachments->ForeachObject([&](AttachInfo& attachment) {
        if (stopped || !attachment.m_bSyncAnimation) {
            return;
        }
        stopped = !attachment.m_aobj || !attachment.m_aobj->HasAnimation(animation->GetAnimationID());
        if (!stopped) {
            // Every part gets a record of its own, because PassEvent takes ownership of what it is
            // given.
            Pooled<UseEventData> copy = Take<UseEventData>();
            copy->nEvent = usd.nEvent;
            copy->exr = usd.exr;
            copy->exrn = usd.exrn;
            copy->onAnimEnd = usd.onAnimEnd;
            attachment.m_aobj->PassEvent(std::move(copy));
        }
    });
}

// Sends the last event again to the attached objects without touching the body. Nothing happens
// when there is no feature or no last event.
void DisplayObjectQz::PassAttach() {
    const AnimationEventFeature* events = GetAnimationEventFeature();
    if (const UseEventData* last = events != nullptr ? events->LastEvent() : nullptr) {
        PassEventToAttachObject(*last);
    }
}

// Brings a single part to the point the body has reached, without passing an event. Both sides
// need an animation object with event data, and the part must have the body's current animation;
// otherwise it is left as it was.
void DisplayObjectQz::PlayOnAttach(AttachInfo& attachment) {
    AnimationObject* body = GetAnimationObject();
    AnimationObject* part = attachment.m_aobj.Get();
    if (!attachment.m_bSyncAnimation || body == nullptr || body->AnimEvent() == nullptr || part == nullptr ||
        part->AnimEvent() == nullptr) {
        return;
    }
    const int32_t animID = body->GetAnimationID();
    if (!part->HasAnimation(animID)) {
        return;
    }
    // The part takes over the body's tree and leaf before it starts to play, so its event state
    // already matches the clip.
    part->AnimEvent()->SetAnimTree(body->AnimEvent()->AnimTree());
    part->AnimEvent()->SetAnimEventLeaf(body->AnimEvent()->AnimEventLeaf());
    const float length = body->GetAnimationLifeByAnimID(animID);
    // The body's time can exceed one clip length, so it is wrapped: 7.5 seconds into a clip of 2
    // seconds starts the part at 1.5. A length of 0 would make fmod return NaN, so the part then
    // starts at 0.
    part->PlayAnimationFade(animID, 0, true, length > 0 ? std::fmod(body->AnimEvent()->GetAnimTime(), length) : 0);
}

void DisplayObjectQz::ReSetEvent(float fadeTime) {
    AnimationEventFeature* events = GetAnimationEventFeature();
    if (events == nullptr) {
        return;
    }
    events->ReSetEvent(fadeTime);
    // The size is read again on every round and entries are reached by index, which still works
    // after the list grows or shrinks. Empty entries are skipped.
    for (std::size_t i = 0; i < m_vRefObj.size(); ++i) {  // An interrupt callback may change the list.
        if (m_vRefObj[i]) {
            AnimationEventFeature::ResetEventTo(m_vRefObj[i]->GetAnimationEventFeature(), fadeTime);
        }
    }
}

}  // namespace LightQz
