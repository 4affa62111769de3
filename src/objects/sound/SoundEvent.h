#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "kernel/core/LeakTracker.h"
#include "objects/sound/SoundData.h"

namespace LightQz {

class ObjectBaseInfo;

/// A named, playable sound that draws on one `SoundData`. All live sounds that play it share it, and its use count
/// says when the audio may be released. It is always owned by a `shared_ptr`.
class SoundEvent : public LeakTracker, public std::enable_shared_from_this<SoundEvent> {
public:
    /// The event's record in the sound configuration.
    virtual void Save(RuvoStream& stream) const;
    virtual void Load(RuvoStream& /*stream*/) {}
    /// Resolves the index that `Load` has read. Throws IndexError if it lies outside the list.
    void LinkSoundData(std::span<const std::shared_ptr<SoundData>> list);
    /// The sounds that wait for the event end.
    void Destroy() override { NotifyLoadEnded(); }

    /// Null until the event is linked.
    SoundData* GetSoundData() const { return m_soundData.get(); }
    /// Names the resource of the sound data in the creation record of a sound object.
    void SetToObjectInfo(ObjectBaseInfo& info) const;

    /// Whether the event can be played immediately.
    virtual bool AudioIsLoaded() { return m_soundData != nullptr && m_soundData->m_soundDataLoaded; }
    /// Loads the data. `callback` is called once when the load has ended, and `AudioIsLoaded` then tells its outcome.
    void LoadSoundData(SoundDataLoaded callback);
    /// Drops the callbacks of all sounds that wait for this event.
    void StopLoadSoundData() { OnSoundDataLoaded.clear(); }
    virtual void PreloadSoundData() {}
    virtual void UnpreloadSoundData() {}
    /// False while a preload is still decoding. A sound does not start then.
    virtual bool IsPreLoadedSoundDataSuc() { return true; }

    void AcquireEvent() { ++m_iReferCount; }
    /// Also releases one use of the sound data. Calls `Release` at a count of 0 or below.
    void ReleaseEvent();

    int32_t m_iReferCount = 0;

protected:
    /// Nothing plays the event any more. Other sounds may still wait for its data, so their callbacks stay.
    virtual void Release() {}

    int32_t m_dataIndex = -1;
    std::shared_ptr<SoundData> m_soundData;

private:
    void NotifyLoadEnded();

    std::vector<SoundDataLoaded> OnSoundDataLoaded;
};

}  // namespace LightQz
