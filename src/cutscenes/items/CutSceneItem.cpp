/*
 * Runs an item against the cut's clock. Init builds tracks with callbacks for the playable key
 * types, and UpdateItem moves the state from eStop through eStart to ePlaying, and back to eStop
 * when the window ends. Start picks the first keys; Playing then advances the tracks and passes
 * keys and interpolation coefficients to the callbacks. Init has to run before the first update,
 * since without tracks no key is played.
 */
#include "cutscenes/items/CutSceneItem.h"

#include <algorithm>

#include "cutscenes/CutSceneFactory.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/data/CutSceneKeys.h"
#include "cutscenes/keys/IKeyCallBack.h"
#include "cutscenes/player/CutScenes.h"

namespace LightQz {

CutSceneItem::CutSceneItem(CutScenes& timeline, CutSceneItemBaseData& data)
    : mCut(timeline.Data()), mCutScenes(timeline), mData(data) {}

CutSceneItem::~CutSceneItem() = default;

void CutSceneItem::Init() {
    const std::span<const eCutSceneKeyType> playable = mData.InvalidKeyType();
    for (const eCutSceneKeyType type : mData.KeyTypeList()) {
        // A type needs to be in both lists to get a track, and one that occurs twice in
        // KeyTypeList still gets a single track.
        if (std::ranges::find(playable, type) != playable.end() && FindTrack(type) == nullptr) {
            mTracks.push_back({type, CutSceneFactory::CreateKeyCallBack(type, *this), mData.GetHeadKey(type)});
        }
    }
}

bool CutSceneItem::UpdateItem(float time) {
    const bool loop = mCutScenes.IsInLoop();
    // In a loop the window is cut down to the loop's borders: an item from 2 to 8 with borders 4
    // and 6 runs from 4 up to, but not including, 6.
    const float begin = loop ? std::max(BeginTime(), mCutScenes.CutSceneStartBorder()) : BeginTime();
    const float end = loop ? std::min(EndTime(), mCutScenes.CutSceneEndBorder()) : EndTime();
    // This comes before the start test, so an item whose window has already passed reports its end
    // without ever starting.
    if (time >= end) {
        m_nCurState = eCutSceneState::eStop;
        return false;
    }
    if (time >= begin && m_nCurState == eCutSceneState::eStop) {
        m_nCurState = eCutSceneState::eStart;
        Start(time);
        // The camera must be in place for the first image. Other items enter their keys in the next update.
        if (ItemType() != eCutSceneItemsType::eCSI_Camera) {
            return true;
        }
    }
    // If the node is not there yet after the start, the state stays eStart, and the keys are
    // entered in the first update that finds a node.
    if (m_nCurState == eCutSceneState::eStop || ItemSceneNode() == nullptr) {
        return true;
    }
    if (m_nCurState == eCutSceneState::eStart) {
        m_nCurState = eCutSceneState::ePlaying;
        for (const Track& track : mTracks) {
            if (track.current != nullptr) {
                track.callBack->KeyEnter(*track.current);
            }
        }
    }
    Playing(time);
    return true;
}

void CutSceneItem::Start(float time) {
    for (Track& track : mTracks) {
        track.current = time >= track.head->KeyTime() ? track.head : nullptr;
        // The direction type is set before any key is entered, so UseTangent is already right for
        // the position track, whichever track comes first.
        if (track.type == eCutSceneKeyType::eRotation && track.current != nullptr) {
            mCurDirType = static_cast<const CutSceneRotateKey*>(track.current)->DirType();
        }
    }
}

void CutSceneItem::Playing(float time) {
    for (Track& track : mTracks) {
        if (UpdateKeys(track, time)) {
            track.callBack->KeyEnter(*track.current);
        }
        if (track.current == nullptr) {
            continue;
        }
        if (track.current->HasNext()) {
            track.callBack->Interpolate(time, track.current->GetInterpolateCoe(time));
        } else if (mbNeedInterpolateAfterLastKey) {
            track.callBack->Interpolate(time, 0);
        }
    }
}

// Jumps to the latest due key. With keys at 0, 1, 2 and 3, key 0 current and a time of 2.5, key 2
// becomes current, key 1 is never entered, and OnKeyEnd runs once. The first key of a track
// becomes current without OnKeyEnd, because no key has ended.
bool CutSceneItem::UpdateKeys(Track& track, float time) {
    const auto isDue = [time](const CutSceneKeyBase* key) { return key != nullptr && time >= key->KeyTime(); };
    if (track.current == nullptr) {
        track.current = isDue(track.head) ? track.head : nullptr;
        return track.current != nullptr;
    }
    if (!isDue(track.current->Next())) {
        return false;
    }
    while (isDue(track.current->Next())) {
        track.current = track.current->Next();
    }
    track.callBack->OnKeyEnd();
    return true;
}

// Tracks whose first key never came are included, so a callback's Destroy must cope with KeyEnter
// not having been called.
void CutSceneItem::Destroy() {
    for (const Track& track : mTracks) {
        track.callBack->Destroy();
    }
}

void CutSceneItem::PauseItem() {
    for (const Track& track : mTracks) {
        if (track.current != nullptr) {
            track.callBack->OnKeyPause();
        }
    }
}

void CutSceneItem::ResumeItem() {
    for (const Track& track : mTracks) {
        if (track.current != nullptr) {
            track.callBack->OnKeyResume();
        }
    }
}

eWorldType CutSceneItem::WorldType() const {
    return mCut->WorldType();
}

CutSceneRoleManager& CutSceneItem::RoleManager() const {
    return mCut->RoleManager();
}

const CutSceneKeyBase* CutSceneItem::GetCurKeyByType(eCutSceneKeyType type) const {
    const Track* track = FindTrack(type);
    return track != nullptr ? track->current : nullptr;
}

IKeyCallBack* CutSceneItem::GetKeyCallBack(eCutSceneKeyType type) const {
    const Track* track = FindTrack(type);
    return track != nullptr ? track->callBack.get() : nullptr;
}

const CutSceneItem::Track* CutSceneItem::FindTrack(eCutSceneKeyType type) const {
    const auto found = std::ranges::find(mTracks, type, &Track::type);
    return found != mTracks.end() ? &*found : nullptr;
}

}  // namespace LightQz
