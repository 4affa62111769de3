#pragma once

#include <memory>
#include <string>

#include "objects/sound/SoundEvent.h"

namespace runtime {
struct EventDescription;
}

namespace LightQz {

/// An event of the middleware. Its name is in lower case. It looks its description up by path once its bank is loaded.
class MiddlewareEvent : public SoundEvent {
public:
    void Save(RuvoStream& stream) const override;
    void Load(RuvoStream& stream) override;
    /// Stops all instances of the event.
    void Destroy() override;

    bool AudioIsLoaded() override;
    /// Loads the bank and the samples, and keeps both until `UnpreloadSoundData`. It does nothing if the bank is
    /// already loaded.
    void PreloadSoundData() override;
    void UnpreloadSoundData() override;
    bool IsPreLoadedSoundDataSuc() override;

    /// Makes this the event with that path in the bank at `bankIndex`, in place of `Load` and `LinkSoundData`.
    void Assign(std::string path, std::shared_ptr<SoundData> bank, int32_t bankIndex);

    /// Null while the description is not loaded.
    const std::shared_ptr<const runtime::EventDescription>& description() const { return m_description; }
    /// Logs an error and returns false if no loaded bank has the path.
    bool LoadEventDescription();

protected:
    void Release() override;

private:
    /// How far the preload has come that was requested last and has not been undone.
    enum class Preload { None, Loading, Decoding, Done };

    void OnPreloadEnded();
    bool SamplesAreLoading() const;
    /// From here on, the preload holds a use of the event and of the bank.
    void FinishPreload();

    std::string m_eventPath;
    std::shared_ptr<const runtime::EventDescription> m_description;
    Preload m_preload = Preload::None;
};

}  // namespace LightQz
