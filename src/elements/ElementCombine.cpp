/*
 * Plays one combine: builds tracks from the enabled records of a shared definition, steps them
 * every frame and reports when the whole has completed or starts again. `Init` is separate from
 * the constructor, so a `shared_ptr` to the combine can exist before tracks raise callbacks.
 * Completion depends on a running count of ended tracks and on two time limits. Callbacks can call
 * `Destroy` in the middle of a loop, so `m_destroyed` is checked before a combine completes or
 * restarts.
 */
#include "elements/ElementCombine.h"

#include <algorithm>
#include <limits>

#include "elements/tracks/ElementTrack.h"
#include "elements/tracks/ElementTrackFactory.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

ElementCombine::ElementCombine(uint32_t handle, Pooled<ElementCombineLocation> location,
                               std::shared_ptr<ELEMENTCOMBINE_DATA> data)
    : m_uHandle(handle),
      m_Location(std::move(location)),
      m_source(m_Location->_uHandleSrc),
      m_destination(m_Location->_uHandleDest),
      m_data(std::move(data)),
      m_flyHitTargetCall(m_Location->_ElementHitTarget),
      m_configTimeHitTargetCall(m_Location->_ElementConfigTimeHitTarget) {}

ElementCombine::~ElementCombine() {
    // The callbacks are declared after the track array and would be destroyed before it, so the
    // tracks are released by hand first.
    for (std::size_t i = 0; i < m_listElementTrackCount; ++i) {
        m_listElementTrack[i] = nullptr;  // The tracks refer to the other members.
    }
}

void ElementCombine::Init() {
    ApplyEndlessTime();
    CreateTracks();
}

/// The changes to the definition also hold for all later combines that play it.
void ElementCombine::ApplyEndlessTime() {
    bool endless = IsRepeat();
    // This case overrides the answer for repeating combines: at least one record must loop, or the
    // normal lifetime stays in force.
    if (IsForeverAlive()) {
        endless = false;
        for (const auto& record : m_data->_listElement) {
            if (record->GetLoopEnable()) {
                record->_fEndTime = ELEMENT_GLOBAL_DATA::MAX_TIME_VALUE;
                endless = true;
            }
        }
        if (!endless) {
            LDebug::Error("ElementData Can not forever playing!!", m_data->_strDesc);
        }
    }
    if (endless) {
        // Both limits are raised, because the update stops at whichever is reached first.
        m_data->_fLifeTime = m_Location->_fOutterLifeTime = std::numeric_limits<float>::max();
    }
}

void ElementCombine::CreateTracks() {
    static const FrameKeyElementData kNoKeys;
    for (std::size_t i = 0; i < m_data->_listElement.size(); ++i) {
        ELEMENTDATA& record = *m_data->_listElement[i];
        if (!record._bEnable) {
            continue;
        }
        if (m_listElementTrackCount == m_listElementTrack.size()) {
            LDebug::Error("The element " + std::to_string(m_data->_uID) + " has more than " +
                          std::to_string(m_listElementTrack.size()) + " enabled tracks; the rest are not played.");
            return;
        }
        // Keys belong to a record by its position in the definition, with disabled records
        // counted. The key list may be shorter.
        const FrameKeyElementData& keys = i < m_data->_listKeys.size() ? m_data->_listKeys[i] : kNoKeys;
        if (auto track = ElementTrackFactory::CreateElementTrack({record, keys, *m_Location, *this})) {
            track->Init();
            track->PrepareNeedInfo();
            // The track joins the array only after its preparation, so a callback raised by `Init`
            // or `PrepareNeedInfo` can find the earlier tracks by index but not this one.
            m_listElementTrack[m_listElementTrackCount++] = std::move(track);
        }
    }
}

/// Whether all tracks that are left wait to start with tracks that have ended.
bool ElementCombine::OnlyWaits() const {
    const auto waiting =
        std::ranges::count_if(Tracks(), [](const auto& track) { return track->WaitsForEndedParent(); });
    // With 5 tracks, 3 ended and 2 waiting give 5, so nothing is left that could run.
    return m_nEndTrackNums + static_cast<std::size_t>(waiting) == m_listElementTrackCount;
}

bool ElementCombine::UpdateElementCombine(float fDTime) {
    const std::size_t endedBefore = m_nEndTrackNums;
    for (const auto& track : Tracks()) {
        // A track that was marked dead outside its own update is counted here, and clearing the
        // flag keeps this branch from counting it twice.
        if (track->m_bIsInnerDead) {
            track->m_bIsInnerDead = false;
            ++m_nEndTrackNums;
        } else if (!track->UpdateElement(fDTime, m_Location->_fElementUpdateScaleFactor)) {
            ++m_nEndTrackNums;
        }
    }
    // The clock ignores the scale factor that the tracks get: with a lifetime of 2 and a scale of
    // 0.5, the combine still completes after 2 seconds.
    m_fElspTime += fDTime;
    // Only the end of another track can still start those that wait, and none has ended in this frame.
    const bool isStuck = m_nEndTrackNums == endedBefore && !IsRepeat() && OnlyWaits();
    const bool over = isStuck || m_nEndTrackNums == m_listElementTrackCount || m_fElspTime >= m_data->_fLifeTime ||
                      m_fElspTime >= m_Location->_fOutterLifeTime;
    // A callback during the track updates may have destroyed the combine, which must then neither
    // report its end nor restart.
    return over && !m_destroyed && Complete();
}

/// Returns false if the combine starts again instead.
bool ElementCombine::Complete() {
    if (!IsRepeat()) {
        if (m_Location->_ElementCombineEnd) {
            m_Location->_ElementCombineEnd(*m_Location);
        }
        return true;
    }
    // Without records a restart would have nothing to play, so the combine completes, here without
    // the end callback.
    if (m_data->_listElement.empty()) {
        return true;
    }
    for (const auto& track : Tracks()) {
        // Restarting a track can raise a callback that destroys the combine; the remaining tracks
        // are then left alone.
        if (!m_destroyed) {
            track->ResetStartState();
        }
    }
    m_fElspTime = 0;
    m_nEndTrackNums = 0;
    return false;
}

void ElementCombine::Destroy(bool toTargetState) {
    // Both are set before the loop, because ending a track can raise callbacks that lead back into
    // this object.
    m_destroyed = true;
    m_flyHitTargetCall = nullptr;
    for (const auto& track : Tracks()) {
        track->OutterTryDestroy(toTargetState);
    }
}

bool ElementCombine::OnItemElementPlayCom(int32_t selfIndex, eElementType type, eTrackCollideType collideType) {
    const OnElementHitTarget& callback =
        collideType == eTrackCollideType::eCollideConfigTime ? m_configTimeHitTargetCall : m_flyHitTargetCall;
    // Without a callback the hit counts as accepted, so the children go on.
    const bool accepted = !callback || callback(m_uHandle, *m_Location, selfIndex, type);
    // A refused hit ends the direct children of the track, except in a combine that lives forever.
    if (!accepted && !IsForeverAlive()) {
        for (const auto& track : Tracks()) {
            if (track->GetParentIndex() == selfIndex) {
                track->EngineDestroy();
            }
        }
    }
    return accepted;
}

ElementTrack* ElementCombine::FindTrack(int32_t selfIndex) const {
    // The search compares the tracks' own indices, since skipped records make array positions
    // differ from positions in the definition.
    for (const auto& track : Tracks()) {
        if (track->GetSelfIndex() == selfIndex) {
            return track.get();
        }
    }
    LDebug::Warning("element Index is Invalild + ", selfIndex, {}, 2);
    return nullptr;
}

bool ElementCombine::IsEnd(int32_t selfIndex) {
    const ElementTrack* track = FindTrack(selfIndex);
    return track == nullptr || track->IsDead();
}

bool ElementCombine::IsBegin(int32_t selfIndex) {
    ElementTrack* track = FindTrack(selfIndex);
    return track == nullptr || track->IsCanStart();
}

void ElementCombine::SetVisible(bool visible) {
    if (m_visible != visible) {
        m_visible = visible;
        for (const auto& track : Tracks()) {
            track->SetVisible(visible);
        }
    }
}

}  // namespace LightQz
