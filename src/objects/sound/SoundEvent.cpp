/*
 * Stands between the sounds that want to play and the audio data they draw on. Each event keeps
 * its own list of waiting callbacks, so dropping them does not disturb another event that waits
 * for the same data.
 */
#include "objects/sound/SoundEvent.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "objects/registry/ObjectBaseInfo.h"

namespace LightQz {

void SoundEvent::Save(RuvoStream& /*stream*/) const {
    LDebug::Error("Save 接口未实现");
}

void SoundEvent::LinkSoundData(std::span<const std::shared_ptr<SoundData>> list) {
    // An index that was never read is still -1 and is rejected here too.
    if (m_dataIndex < 0 || m_dataIndex >= std::ssize(list)) {
        throw runtime::IndexError("The sound event " + name() + " refers to sound data that is not in the list!");
    }
    m_soundData = list[m_dataIndex];
}

void SoundEvent::SetToObjectInfo(ObjectBaseInfo& info) const {
    if (m_soundData != nullptr) {
        info.m_uResID = m_soundData->m_resID;
        info.m_strResName = m_soundData->m_resName;
    }
}

void SoundEvent::LoadSoundData(SoundDataLoaded callback) {
    OnSoundDataLoaded.push_back(std::move(callback));
    if (m_soundData == nullptr) {
        NotifyLoadEnded();
        return;
    }
    // Two requests during one load register two of these. The first to run empties the event's
    // whole list, and the second finds nothing left.
    m_soundData->LoadSoundData([weak = weak_from_this()] {
        if (const auto self = weak.lock()) {
            self->NotifyLoadEnded();
        }
    });
}

void SoundEvent::NotifyLoadEnded() {
    for (const SoundDataLoaded& callback : std::exchange(OnSoundDataLoaded, {})) {
        if (callback) {
            callback();
        }
    }
}

void SoundEvent::ReleaseEvent() {
    if (--m_iReferCount <= 0) {
        Release();
    }
    if (m_soundData != nullptr) {
        // `AcquireEvent` counts the event only. The use given back here is the one taken with
        // `AcquireSoundData`.
        m_soundData->ReleaseSoundData();
    }
}

}  // namespace LightQz
