/*
 * Drives a clip player or an animator by hand, one time step per Update, until the play reaches
 * the end it is heading for. The static functions find or add the component on the animated node,
 * and Begin stores the options before PlayNameDir passes the play on to clips or to an animator
 * state. Update then advances it, disables the component at the end and announces that end. The
 * last direction ties these together: it decides which end counts as finished, where a jump goes
 * and whether the node is deactivated. Callbacks must be added after a play has begun, since
 * beginning one empties the list.
 */
#include "ui/controls/play/ActiveAnimation.h"

#include <algorithm>
#include <cmath>

#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Scope.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/RealTime.h"
#include "ui/core/panel/UIPanel.h"

template const runtime::Type& runtime::TypeOf<LightQz::ActiveAnimation>();

namespace LightQz {

static const runtime::Described<ActiveAnimation> describedActiveAnimation;

using UIEnum::eDirection;
using UIEnum::eDisableCondition;
using UIEnum::eEnableCondition;

void ActiveAnimation::Describe(runtime::TypeInfo<ActiveAnimation>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.ActiveAnimation")
        .Base<StreamDataBehaviour>()
        .Field("onFinished", &ActiveAnimation::onFinished)
        .Field("evenReceiver", &ActiveAnimation::evenReceiver)
        .Field("callWhenFinished", &ActiveAnimation::callWhenFinished)
        .Message("Finish", &ActiveAnimation::Finish)
        .Message("Reset", &ActiveAnimation::Reset);
}

void ActiveAnimation::Start() {
    // Valid delegates replace the older message, so that the end is not announced in both ways.
    if (evenReceiver && EventDelegate::IsValid(onFinished)) {
        evenReceiver = nullptr;
        callWhenFinished.clear();
    }
}

// Starting a play.

ActiveAnimation* ActiveAnimation::PlayAnimNameDirInfo(runtime::ClipPlayer& animation, const std::string& clipName,
                                                      eDirection playDirection, eEnableCondition enableBeforePlay,
                                                      eDisableCondition disableCondition, bool loopEnable) {
    if (!EnsureActive(animation.GetNode(), enableBeforePlay)) {
        return nullptr;
    }
    auto* play = animation.GetNode().GetOrAdd<ActiveAnimation>();
    play->mAnim = &animation;
    play->Begin(clipName, playDirection, disableCondition, loopEnable);
    return play;
}

ActiveAnimation* ActiveAnimation::PlayAnimtorNameDirInfo(runtime::Animator& animator, const std::string& clipName,
                                                         eDirection playDirection, eEnableCondition enableBeforePlay,
                                                         eDisableCondition disableCondition, bool loopEnable) {
    // eIgnoreDisabledState skips the activity check altogether, so an animator on an inactive node
    // can be played.
    if (enableBeforePlay != eEnableCondition::eIgnoreDisabledState &&
        !EnsureActive(animator.GetNode(), enableBeforePlay)) {
        return nullptr;
    }
    auto* play = animator.GetNode().GetOrAdd<ActiveAnimation>();
    play->mAnimator = &animator;
    play->Begin(clipName, playDirection, disableCondition, loopEnable);
    return play;
}

ActiveAnimation* ActiveAnimation::PlayAnimNameDir(runtime::ClipPlayer& animation, const std::string& clipName,
                                                  eDirection playDirection) {
    return PlayAnimNameDirInfo(animation, clipName, playDirection, eEnableCondition::eDoNothing,
                               eDisableCondition::eDoNotDisable, false);
}

ActiveAnimation* ActiveAnimation::PlayAnimDir(runtime::ClipPlayer& animation, eDirection playDirection) {
    return PlayAnimNameDir(animation, "", playDirection);
}

bool ActiveAnimation::EnsureActive(runtime::Node& node, eEnableCondition enableBeforePlay) {
    if (node.ActiveInTree()) {
        return true;
    }
    if (enableBeforePlay != eEnableCondition::eEnableThenPlay) {
        return false;
    }
    WgtTools::SetActive(&node, true);
    for (UIPanel* panel : node.GetAllBelow<UIPanel>()) {
        panel->Refresh();
    }
    return true;
}

void ActiveAnimation::Begin(const std::string& clipName, eDirection playDirection, eDisableCondition disableCondition,
                            bool loopEnable) {
    mLoopEnable = loopEnable;
    // The condition is converted to a direction by its number, so that AnnounceEnd can compare it
    // directly with the last direction.
    mDisableDirection = UIEnum::Direction::IntToType(UIEnum::DisableCondition::TypeToInt(disableCondition));
    // Callbacks left from an earlier play must not fire at the end of this one.
    onFinished.clear();
    PlayNameDir(clipName, playDirection);
    if (!mAnim && mAnimator) {
        // A step of zero applies the chosen state at once without moving the time.
        mAnimator->Step(0);
    }
}

void ActiveAnimation::PlayNameDir(const std::string& clipName, eDirection playDirection) {
    if (playDirection == eDirection::eToggle) {
        // Before the first play the last direction is eToggle, so the first toggle goes forward.
        playDirection = mLastDirection == eDirection::eForward ? eDirection::eReverse : eDirection::eForward;
    }
    if (mAnim) {
        PlayClip(clipName, playDirection);
    } else if (mAnimator) {
        PlayState(clipName, playDirection);
    }
}

void ActiveAnimation::PlayClip(const std::string& clipName, eDirection direction) {
    SetEnabled(true);
    mAnim->SetEnabled(false);  // This component advances the time instead.
    // A clip that is already playing is not started again, so it keeps its time and can turn round
    // midway.
    if (clipName.empty() ? !mAnim->Playing() : !mAnim->Playing(clipName)) {
        mAnim->Play(clipName);
    }
    const bool reverse = direction == eDirection::eReverse;
    for (const auto& state : mAnim->States()) {
        if (clipName.empty() || state->name == clipName) {
            // The sign is set from the absolute value, so repeated calls do not flip it: a speed
            // of 2 becomes -2 in reverse and stays -2 if reverse is asked for again.
            state->speed = reverse ? -std::abs(state->speed) : std::abs(state->speed);
            // A clip resting at the end it would run towards is moved to the opposite end. Played
            // forward, a clip of length 1.5 at time 1.5 restarts at 0, while one at 0.6 goes on
            // from there.
            if (state->time == (reverse ? 0 : state->Length())) {
                state->time = reverse ? state->Length() : 0;
            }
        }
    }
    mNotify = true;
    mLastDirection = direction;
    mAnim->Sample();
}

void ActiveAnimation::PlayState(const std::string& clipName, eDirection direction) {
    // Must be worked out before the direction is overwritten, because isPlaying judges by the old
    // one. A running state of the same name then just changes direction where it is, without a
    // seek.
    const bool turnsRound = Enabled() && isPlaying() && mClip == clipName;
    mNotify = true;
    mLastDirection = direction;
    if (!turnsRound) {
        SetEnabled(true);
        mClip = clipName;
        Seek(direction == eDirection::eReverse);
    }
}

// The position.

void ActiveAnimation::Seek(bool toClipEnd) {
    if (mAnim) {
        // Without an earlier play there is no direction to go by, and the clips stay where they
        // are.
        if (mLastDirection != eDirection::eToggle) {
            for (const auto& state : mAnim->States()) {
                state->time = toClipEnd ? state->Length() : 0;
            }
        }
    } else if (mAnimator) {
        const runtime::Animator::State* state = mAnimator->Current();
        // Without a stored name the current state is restarted. The last argument is the
        // normalised time, 1 for the end and 0 for the start.
        mAnimator->Play(mClip.empty() && state != nullptr ? state->name : mClip, 0, toClipEnd ? 1.0f : 0.0f);
    }
}

void ActiveAnimation::Finish() {
    // Forward plays finish at the end of the clip and reverse plays at its start. The end is not
    // announced here; that is left to Update.
    Seek(mLastDirection == eDirection::eForward);
    if (mAnim) {
        mAnim->Sample();
    }
}

void ActiveAnimation::Reset() {
    Seek(mLastDirection == eDirection::eReverse);
}

bool ActiveAnimation::isPlaying() const {
    const auto isInside = [this](double time, float length) {
        return mLastDirection == eDirection::eToggle ||
               (mLastDirection == eDirection::eReverse ? time > 0 : time < length);
    };
    if (mAnim) {
        // The play lasts as long as at least one enabled clip is still short of its end.
        return std::ranges::any_of(mAnim->States(), [&](const auto& state) {
            return state->enabled && isInside(state->time, state->Length());
        });
    }
    return mAnimator && isInside(playbackTime(), 1);
}

float ActiveAnimation::playbackTime() const {
    const runtime::Animator::State* state = mAnimator ? mAnimator->Current() : nullptr;
    if (state == nullptr) {
        return 0;
    }
    // The fixed 0.5 lies strictly between 0 and 1, so isPlaying stays true in both directions and
    // the loop has no end. Otherwise a normalised time of 1.3 is clamped to 1, which ends a
    // forward play.
    return mLoopEnable && state->Loops() ? 0.5f
                                         : std::clamp(static_cast<float>(mAnimator->NormalizedTime()), 0.0f, 1.0f);
}

// Running.

void ActiveAnimation::Update() {
    const float delta = RealTime::deltaTime();
    if (delta == 0) {
        return;
    }
    if (!mAnimator && !mAnim) {
        SetEnabled(false);
    } else if (!(mAnimator ? AdvanceAnimator(delta) : AdvanceClips(delta))) {
        // Disabling comes before the announcement, because a callback may start the next play,
        // which enables the component again.
        SetEnabled(false);
        AnnounceEnd();
    }
}

bool ActiveAnimation::AdvanceAnimator(float delta) {
    // An animator is reversed through a negative time step, whereas clips carry the direction in
    // the sign of their speed.
    mAnimator->Step(mLastDirection == eDirection::eReverse ? -delta : delta);
    if (isPlaying()) {
        return true;
    }
    if (mAnimator) {
        mAnimator->SetEnabled(false);
    }
    return false;
}

bool ActiveAnimation::AdvanceClips(float delta) {
    bool running = false;
    for (const auto& state : mAnim->States()) {
        if (state->enabled) {
            const float movement = delta * state->speed;
            state->time += movement;
            // At time 0.9 of a clip of length 1, a movement of 0.2 gives 1.1. That is past the
            // end, so the time is set to exactly 1 and this clip no longer keeps the play running.
            if (movement < 0 ? state->time > 0 : state->time < state->Length()) {
                running = true;
            } else {
                state->time = movement < 0 ? 0 : state->Length();
            }
        }
    }
    // Sampled even when every clip has ended, so that the final pose is shown.
    mAnim->Sample();
    return running;
}

void ActiveAnimation::AnnounceEnd() {
    // The flag is cleared before the callbacks run. If it is set again afterwards, one of them has
    // begun another play.
    if (!std::exchange(mNotify, false)) {
        return;
    }
    // While another announcement is in progress the callbacks are skipped, but the deactivation
    // below still applies.
    if (current == nullptr) {
        const runtime::ScopedAssign announcing(current, this);
        EventDelegate::Execute(onFinished);
        if (evenReceiver && !callWhenFinished.empty()) {
            evenReceiver->Send(callWhenFinished);
        }
    }
    const bool playsAgain = mNotify;  // A callback has started the next play.
    if (!playsAgain && mDisableDirection != eDirection::eToggle && mDisableDirection == mLastDirection) {
        WgtTools::SetActive(&GetNode(), false);
    }
}

}  // namespace LightQz
