#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "kernel/core/Singleton.h"
#include "objects/sound/SoundParam.h"

namespace runtime {
class EventInstance;
class Node;
}  // namespace runtime

namespace LightQz {

class EngineSound;
class LightQzAudioSourceBase;
class ObjectBaseInfo;
class SoundCollection;
class SoundEvent;

using SoundEventMap = std::unordered_map<std::string, std::shared_ptr<SoundEvent>>;

/// The sound service. It owns every sound that is playing or waiting for its data, and addresses each by a handle that
/// counts up from 1. `GlobalConfig::s_UseMiddleware` selects the back end for the whole run. Main thread only.
class SoundSingleton : public Singleton {
public:
    static inline SoundSingleton* Inst = nullptr;
    /// The results of `Play2DSound` that are not handles.
    static constexpr int32_t kNoEvent = 0, kNoCollection = -1;

    SoundSingleton();
    ~SoundSingleton() override;

    void InitSingleton() override;
    void UnInitSingleton() override;
    bool IsNeedCleanup() const override { return false; }
    void SingletonUpdate(double fTime, float fDTime) override;
    void PauseSingleton(bool pauseStatus) override;

    // Creating and destroying sounds. Both ways of creating overwrite some fields of the request.
    /// Plays the event with the lower-cased name, as soon as its data is loaded.
    int32_t Play2DSound(SoundParam& param);
    /// Creates a sound in `eSG_UnGroup` that has no event and no node yet; see `EngineSound::BindSound`.
    std::shared_ptr<EngineSound> Create3DSound(SoundParam& param);
    /// A stale handle is ignored.
    void DestorySound(int32_t handle);
    void OnSoundEnd(int32_t handle) { DestorySound(handle); }

    // Single sounds. A stale handle logs a warning.
    /// The middleware ignores `fFadeOut`, which is in seconds.
    void Stop(int32_t handle, float fFadeOut, bool bEndDestroy);
    void Pause(int32_t handle);
    void Resume(int32_t handle);
    /// 0 for a stale handle.
    float GetVolume(int32_t handle) const;
    void SetVolume(int32_t handle, float volume);
    void SetSoundTimeLine(int32_t handle, float seconds);
    void ChangeSoundGroup(int32_t handle, eSoundGroup newGroup);
    /// Returns null for a stale handle, with a warning if `checkExitsts` is set.
    std::shared_ptr<EngineSound> _TryGetSound(int32_t handle, bool checkExitsts) const;

    // Groups. A value that is not a group logs an error and changes nothing.
    /// Whether the game or a cut scene has muted the group.
    bool GetGroupMute(eSoundGroup sg) const;
    void SetGroupMute(eSoundGroup sg, bool bMute);
    /// Mutes all groups but `eSG_Group8` for a cut scene, without changing what the game sets meanwhile.
    void MuteGame(bool mute);
    float GetGroupVolume(eSoundGroup sg) const;
    /// The volume of a muted group is only stored.
    void SetGroupVolume(eSoundGroup sg, float fValue);

    // The middleware's mixing.
    /// Names the VCA, without "vca:/", through which the group's volume and mute flag take effect.
    void SetSoundGroupVCAPath(eSoundGroup sg, const std::string& path);
    void ActiveSnapshot(const std::string& name);
    void DeactiveSnapshot(const std::string& name);
    void PauseAll() { PauseMasterBus(true); }
    void ResumeAll() { PauseMasterBus(false); }

    // Events. The first three use the name as it is given; the others convert it to lower case.
    std::shared_ptr<SoundEvent> GetEvent(const std::string& name) const;
    /// Null without a collection.
    const SoundEventMap* GetEventMap() const;
    /// A new creation record for a 3D sound object, or null if there is no such event.
    Pooled<ObjectBaseInfo> GetSoundObjectInfo(const std::string& name) const;
    /// The id of the resource that holds the event's data, or -1.
    int32_t GetBankResIdByName(const std::string& name) const;
    bool PreloadSound(const std::string& name);
    bool UnloadSound(const std::string& name);

    // The collection of the active back end, which the sound configuration resource reads.
    /// Applies the collection at start-up: initialises it and fills the reserve of players.
    void SetSoundCollection(std::shared_ptr<SoundCollection> collection);
    /// Replaces the collection without initialising it.
    void SwitchSoundCollection(std::shared_ptr<SoundCollection> collection);
    void DestroySoundCollection();
    /// Null until a collection is applied.
    SoundCollection* GetSoundCollection() const { return m_collection.get(); }

    /// Disables the player of a 2D sound and returns it to the reserve.
    void ReserverAudioSource(LightQzAudioSourceBase* source);
    /// Adds the active back end's kind of listener unless the node has one. Without a collection it does nothing.
    void SetupAudioListener(runtime::Node* goCam);

    // Voice messages.
    void RecordVoice(int32_t iRecordSec, int32_t channels, int32_t frequency);
    /// Returns nothing if there was no recording.
    std::optional<std::vector<float>> StopRecordVoice();
    float GetVoiceVolume() const;
    bool PlayVoice(std::span<const float> arrVoice, int32_t channel, int32_t frequency, float playVolume,
                   LightQz::StopPlayVoice onStop);
    void StopPlayVoice();

private:
    struct Group {
        bool IsMute() const { return mute || muteForCut; }

        float volume = 1;
        bool mute = false;
        bool muteForCut = false;
        std::optional<std::string> vcaPath;
    };

    static constexpr int32_t m_PreCreateASCount = 32;

    const Group* FindGroup(eSoundGroup sg) const;
    Group* FindGroup(eSoundGroup sg);
    void AddSound(const std::shared_ptr<EngineSound>& sound, const SoundParam& param);
    /// Applies the mute flags of the group to its sounds.
    void MuteSounds(eSoundGroup sg);
    LightQzAudioSourceBase* TakeAudioSource();
    /// 0 if the back end does not fade single sounds.
    float FadeTime(float seconds) const;
    /// Stores the volume that the game wants for the group's VCA, and applies it.
    void SetVcaVolume(const Group& group, float volume);
    void ApplyVcaVolume(const Group& group);
    void PauseMasterBus(bool paused);
    std::shared_ptr<SoundEvent> GetEventNoCase(const std::string& name) const;

    std::array<Group, static_cast<int>(eSoundGroup::eSG_Max)> m_groups;
    /// What the game has set last for each VCA. Several groups may share one, and the end of a cut scene restores it.
    std::unordered_map<std::string, float> m_vcaVolumes;
    std::vector<std::shared_ptr<EngineSound>> _dSoundList;  // Oldest first, and so sorted by handle.
    int32_t _uMaxHandle = 1;
    std::vector<int32_t> _vNeedDestroyHandle;
    std::shared_ptr<SoundCollection> m_collection;
    runtime::Ref<runtime::Node> s_go2DSoundMgr;
    std::vector<runtime::Ref<LightQzAudioSourceBase>> _vAudioSources;  // The idle players, taken from the end.
    std::unordered_map<std::string, std::shared_ptr<runtime::EventInstance>> m_dictMiddlewareSnapshotInstance;
};

}  // namespace LightQz
