#pragma once

#include <memory>
#include <optional>

#include "objects/sound/SoundCollection.h"
#include "runtime/sound/Recording.h"

namespace runtime {
class EventInstance;
}

namespace LightQz {

class BankData;

/// The back end that plays the events of banks through the middleware, `runtime::EventSystem`. It also records voice
/// messages and plays them on the bus "bus:/Record".
///
/// Its body of the sound configuration, in the encoding of `RuvoStream`:
///
///     master bank      name, resource name, resource id, byte count, bytes
///     strings bank     the same
///     count, banks     name, resource name, resource id
///     count, events    name, path in the bank, index of the bank
class BankCollection : public SoundCollection {
public:
    /// Starts the middleware with the settings of `GlobalConfig` and the phone's output format. If that fails, it
    /// starts it without sound and then throws ApplicationError.
    static void InitializeMiddleware();
    static void UninitializeMiddleware();
    static bool initializated();

    void Save(RuvoStream& /*stream*/) const override {}
    void Load(RuvoStream& stream) override;
    void Initialization(runtime::Node* goCam) override;
    void SetupListener(runtime::Node& camera) const override;
    bool LoopsAndFades() const override { return false; }
    void Update() override;
    void Destroy() override;

    void RecordVoice(int32_t iRecordSec, int32_t channels, int32_t frequency) override;
    /// The samples are padded to whole frames of the speech codec.
    std::optional<std::vector<float>> StopRecordVoice() override;
    /// The peak of the latest samples, from 0 to 99.
    float GetVoiceVolume() const override;
    bool PlayVoice(std::span<const float> arrVoice, int32_t channel, int32_t frequency, float playVolume,
                   LightQz::StopPlayVoice onStop) override;
    void StopPlayVoice() override;

    std::shared_ptr<BankData> m_master, m_master_string;

private:
    void StopVoiceChannel();

    std::optional<runtime::Recording> _soundRecord;
    std::shared_ptr<runtime::EventInstance> _chVoice;
};

}  // namespace LightQz
