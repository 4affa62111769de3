/*
 * Shows an actor and its mount in the pose they have at a given time of the cut. MainpulateKey
 * works the pose out from the first key onwards on each call, so the time may jump in either
 * direction. FreezeAnimation then holds the clip at that moment, and FollowRider keeps the mount
 * with its rider.
 */
#include "cutscenes/preview/AnimKeyPreview.h"

#include <utility>

#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/data/CutSceneKeys.h"
#include "objects/display/DisplayObjectQz.h"
#include "runtime/animation/ClipPlayer.h"

namespace LightQz {
namespace {

// The animation is started only if another one is current, so repeated calls just move the clip.
// For a key at 2.0 and a time of 3.5 the clip stands at 1.5 + 0.2 = 1.7.
void FreezeAnimation(DisplayObjectQz* display, int32_t animation, const std::string& clipName, float crossTime,
                     float secondsSinceKey) {
    constexpr float kLead = 0.2f;
    if (display == nullptr || !display->IsInited() || display->GetNode() == nullptr) {
        return;
    }
    if (display->GetCurAnim() != animation) {
        display->PlayAnim(animation, crossTime, true);
    }
    const auto* player = display->GetNode()->GetBelow<runtime::ClipPlayer>(true);
    if (runtime::ClipPlayer::State* state = player != nullptr ? player->Find(clipName) : nullptr) {
        state->time = secondsSinceKey + kLead;
        state->speed = 0;
    }
}

}  // namespace

void AnimKeyPreview::AnalyseKeyData() {
    if (DisplayObjectQz* display = DisplayObject()) {
        display->RePlayAnim(0);
        isPlayingDefault = true;
    }
}

void AnimKeyPreview::MainpulateKey(float currentTime) {
    DisplayObjectQz* display = DisplayObject();
    if (display == nullptr) {
        return;
    }
    // A key that names no animation, mount or mount animation of its own continues those of the keys before it.
    const CutSceneAnimKey* riderKey = nullptr;
    const CutSceneAnimKey* horseKey = nullptr;
    CutSceneAnimKey riding;
    // Relies on keys sorted by time. A repeated rider animation keeps its earlier key: animation 5
    // at 1 s and again at 2 s has run for 2 s at 3 s. A repeated mount animation counts from its
    // latest key. A key without a mount id keeps the mount if it names a mount animation; with
    // neither, it removes the mount.
    for (const auto& entry : itemData.GetKeys(eCutSceneKeyType::eAnim)) {
        const auto& key = static_cast<const CutSceneAnimKey&>(*entry);
        if (key.KeyTime() > currentTime) {
            break;
        }
        riderKey = key.mAnim > 0 && (riderKey == nullptr || key.mAnim != riderKey->mAnim) ? &key : riderKey;
        riding.mHouseID = key.mHouseID != 0 || key.mHouseAnim == 0 ? key.mHouseID : riding.mHouseID;
        horseKey = riding.mHouseID == 0 ? nullptr : key.mHouseAnim != 0 ? &key : horseKey;
    }
    riding.mHouseAnim = horseKey != nullptr ? horseKey->mHouseAnim : 0;
    mMount.CheckHouse(riding, csData.WorldType());

    if (riderKey != nullptr) {
        FreezeAnimation(display, riderKey->mAnim, riderKey->mAnimName, riderKey->mCrossTime,
                        currentTime - riderKey->KeyTime());
        isPlayingDefault = false;
    } else if (!std::exchange(isPlayingDefault, true)) {
        display->RePlayAnim(0);
    }
    if (horseKey != nullptr) {
        FreezeAnimation(mMount.HouseDisplay(), horseKey->mHouseAnim, horseKey->mHouseAnimName, horseKey->mCrossTime,
                        currentTime - horseKey->KeyTime());
    }
}

void AnimKeyPreview::FollowRider() {
    runtime::Node* horse = mMount.HouseSceneNode();
    if (horse != nullptr && InnerObject() != nullptr) {
        mMount.Follow(*InnerObject());
        // The mount is hidden and shown together with its rider.
        horse->SetActive(InnerObject()->Active());
    }
}

}  // namespace LightQz
