/*
 * Holds the sound data and events that are read from a configuration stream, links them and
 * destroys them, and reports the end of a voice.
 */
#include "objects/sound/SoundCollection.h"

#include <utility>

#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "runtime/scene/Node.h"
#include "runtime/sound/AudioSource.h"

namespace LightQz {

void SoundCollection::Save(RuvoStream& /*stream*/) const {
    LDebug::Error("Save 接口未实现");
}

void SoundCollection::Load(RuvoStream& /*stream*/) {
    LDebug::Error("Load 接口未实现");
}

void SoundCollection::Initialization(runtime::Node* /*goCam*/) {
    LDebug::Error("Initialization 接口未实现");
}

void SoundCollection::SetupListener(runtime::Node& camera) const {
    camera.GetOrAdd<runtime::AudioListener>();
}

void SoundCollection::Destroy() {
    // Both containers are emptied before their elements are destroyed, so code called from there
    // finds none of them. Events go before the data they are linked to.
    for (const auto& [name, event] : std::exchange(m_soundEventMap, {})) {
        event->Destroy();
    }
    for (const auto& data : std::exchange(m_soundDataList, {})) {
        data->Destroy();
    }
}

void SoundCollection::ReadLists(RuvoStream& stream, std::shared_ptr<SoundData> (*makeData)(),
                                std::shared_ptr<SoundEvent> (*makeEvent)()) {
    constexpr uint32_t kMinDataSize = 8, kMinEventSize = 6;
    // The stream's counter may already be above 0, so only its change matters: 2 before and 2
    // after is fine, 3 after throws.
    const uint32_t shortReads = stream.ShortReads();
    for (int32_t count = ReadCount(stream, kMinDataSize); count > 0; --count) {
        m_soundDataList.emplace_back(makeData())->Read(stream, false);
    }
    for (int32_t count = ReadCount(stream, kMinEventSize); count > 0; --count) {
        const std::shared_ptr<SoundEvent> event = makeEvent();
        event->Load(stream);
        // Of two events with the same name, the later one stays.
        m_soundEventMap[event->name()] = event;
    }
    if (stream.ShortReads() != shortReads) {
        throw OutOfRanceError("soundcfg ");
    }
    // Linking waits until both lists are complete and the stream has proved long enough.
    for (const auto& [name, event] : m_soundEventMap) {
        event->LinkSoundData(m_soundDataList);
    }
}

void SoundCollection::NotifyVoiceStopped() {
    // Cleared before the call, so the callback runs once and may register a successor.
    if (const LightQz::StopPlayVoice callback = std::exchange(onStopPlayVoice, nullptr)) {
        callback();
    }
}

}  // namespace LightQz
