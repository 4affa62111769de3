#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "resources/core/ResourceUse.h"

namespace LightQz {

class RuvoStream;

/// Called once when the load of sound data has ended. If it has failed, the data is still missing. It must hold its
/// target weakly, because the load may end after the target is destroyed.
using SoundDataLoaded = std::function<void()>;

/// One loadable unit of audio: a bank of the middleware, or a clip. Unless a subclass has the bytes itself, it loads
/// them as a resource. It is always owned by a `shared_ptr`.
class SoundData : public std::enable_shared_from_this<SoundData> {
public:
    virtual ~SoundData() = default;

    /// Sets the resource name too.
    virtual void SetName(const std::string& name) { m_name = m_resName = name; }
    /// `readData` and `saveData` say whether the record includes the bytes of a bank.
    virtual void Read(RuvoStream& stream, bool readData);
    virtual void Save(RuvoStream& stream, bool saveData) const;

    /// Requests the resource unless it is loading or loaded. After a failure, the next call requests it again.
    virtual void LoadSoundData(SoundDataLoaded callback);
    /// Drops the waiting callbacks and releases the data, which cannot be loaded again.
    virtual void Destroy();
    /// Releases the resource if the data is loaded. It can be loaded again.
    virtual void Release();

    void AcquireSoundData() { ++m_iReferCount; }
    /// Calls `Release` at a count of 0 or below, except in development mode.
    void ReleaseSoundData();

    std::string m_name;
    std::string m_resName;
    int32_t m_resID = 0;
    bool m_soundDataLoaded = false;
    int32_t m_iReferCount = 0;

protected:
    /// Takes the bank or the clip out of the loaded resource.
    virtual void TakeContent() {}
    /// Whether the resource decodes its samples while it loads.
    virtual bool PreloadsSamples() const { return true; }

    ResourceUse m_resource;

private:
    void OnLoadEnded(bool loaded);
    void NotifyEnded();

    std::vector<SoundDataLoaded> m_OnSoundLoaded;
    bool m_bDestroyed = false;
};

}  // namespace LightQz
