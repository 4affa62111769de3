#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "objects/sound/SoundEvent.h"
#include "objects/sound/SoundParam.h"

namespace runtime {
class Node;
}

namespace LightQz {

using SoundEventMap = std::unordered_map<std::string, std::shared_ptr<SoundEvent>>;

/// The events and the sound data of one back end, as the sound configuration lists them. `SoundConfigResource` reads
/// it and `SoundSingleton` drives it. Live sounds share its events, which therefore stay valid after `Destroy`.
class SoundCollection {
public:
    virtual ~SoundCollection() = default;

    virtual void Save(RuvoStream& stream) const;
    /// Reads the back end's body of the configuration. Throws if it is damaged.
    virtual void Load(RuvoStream& stream);
    /// Called with the main camera's node when the service applies the collection.
    virtual void Initialization(runtime::Node* goCam);
    /// Adds the audio source for voice messages to the node.
    virtual void SetupVoiceAS(runtime::Node& /*node*/) {}
    /// Makes the node a listener unless it is one.
    virtual void SetupListener(runtime::Node& camera) const;
    /// Whether the service loops and fades the sounds. The banks of the middleware decide both themselves.
    virtual bool LoopsAndFades() const { return true; }
    virtual void Update() {}
    /// Destroys all events and sound data. A second call does nothing.
    virtual void Destroy();

    // Voice messages. `SoundSingleton` forwards these.
    virtual void RecordVoice(int32_t /*iRecordSec*/, int32_t /*channels*/, int32_t /*frequency*/) {}
    virtual std::optional<std::vector<float>> StopRecordVoice() { return std::nullopt; }
    virtual float GetVoiceVolume() const { return 0; }
    /// Replaces the playback in progress without calling its callback.
    virtual bool PlayVoice(std::span<const float> /*arrVoice*/, int32_t /*channel*/, int32_t /*frequency*/,
                           float /*playVolume*/, LightQz::StopPlayVoice /*onStop*/) {
        return false;
    }
    virtual void StopPlayVoice() {}

    std::vector<std::shared_ptr<SoundData>> m_soundDataList;  // In file order; events refer to them by index.
    SoundEventMap m_soundEventMap;

protected:
    /// Reads the list of sound data and the list of events, which both bodies end with, and links them.
    template <class Data, class Event>
    void ReadLists(RuvoStream& stream) {
        ReadLists(
            stream, []() -> std::shared_ptr<SoundData> { return std::make_shared<Data>(); },
            []() -> std::shared_ptr<SoundEvent> { return std::make_shared<Event>(); });
    }
    /// Calls the callback of the voice playback, if there is one, and clears it.
    void NotifyVoiceStopped();

    LightQz::StopPlayVoice onStopPlayVoice;

private:
    void ReadLists(RuvoStream& stream, std::shared_ptr<SoundData> (*makeData)(),
                   std::shared_ptr<SoundEvent> (*makeEvent)());
};

}  // namespace LightQz
