/*
 * Loads one unit of audio on demand and tells everyone who asked when the attempt has ended.
 * `LoadSoundData` queues the callback and starts a request if none is running; `OnLoadEnded`
 * records the outcome, and `NotifyEnded` empties the queue after failure as well as success. A use
 * count decides when the data is released, and `Destroy` rules out further loading.
 */
#include "objects/sound/SoundData.h"

#include <utility>

#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/sound/SoundResource.h"

namespace LightQz {

void SoundData::Read(RuvoStream& stream, bool /*readData*/) {
    m_name = stream.ReadString();
    m_resName = stream.ReadString();
    m_resID = stream.ReadInt();
}

void SoundData::Save(RuvoStream& stream, bool /*saveData*/) const {
    stream.WriteString(m_name);
    stream.WriteString(m_resName);
    stream.WriteInt(m_resID);
}

void SoundData::LoadSoundData(SoundDataLoaded callback) {
    if (callback) {
        m_OnSoundLoaded.push_back(std::move(callback));
    }
    if (m_resID == 0) {
        LDebug::Error("错误的声音资源id -- " + m_resName);
    }
    // These cases answer before the call returns. With an id of 0 the callback still runs and
    // finds `m_soundDataLoaded` false.
    if (m_soundDataLoaded || m_bDestroyed || m_resID == 0) {
        NotifyEnded();
        return;
    }
    if (!m_resource.HasEnded()) {  // It is loading.
        return;
    }
    m_resource.Request(m_resID, runtime::Bind<&SoundData::OnLoadEnded>(this));
    if (auto* sound = dynamic_cast<SoundResource*>(m_resource.Get().get()); sound != nullptr && PreloadsSamples()) {
        sound->m_bPreLoadSample = true;
    }
}

void SoundData::OnLoadEnded(bool loaded) {
    m_soundDataLoaded = loaded;
    if (loaded) {
        TakeContent();
    } else {
        m_resource.Release();
    }
    NotifyEnded();
}

// The queue is emptied before the calls, so a callback that asks for another load adds to a fresh
// queue, not to the one being walked.
void SoundData::NotifyEnded() {
    // The newest goes first, because a preload that ran before a later play of the same event could refuse that play.
    const std::vector<SoundDataLoaded> waiting = std::exchange(m_OnSoundLoaded, {});
    for (auto callback = waiting.rbegin(); callback != waiting.rend(); ++callback) {
        (*callback)();
    }
}

void SoundData::Destroy() {
    m_bDestroyed = true;
    m_OnSoundLoaded.clear();
    m_name.clear();
    Release();
    m_resource.Release();  // It may still be loading.
}

void SoundData::Release() {
    if (std::exchange(m_soundDataLoaded, false)) {
        m_resource.Release();
    }
}

void SoundData::ReleaseSoundData() {
    // With two users the count goes 2, 1, 0 and the second release frees the data.
    if (--m_iReferCount <= 0 && !GlobalConfig::UseDevelop()) {
        Release();
    }
}

}  // namespace LightQz
