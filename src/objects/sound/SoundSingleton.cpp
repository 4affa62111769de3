/*
 * Keeps the list of live sounds and steers them by handle, by group and by event name. A 2D play
 * request finds its event in the current collection, becomes a sound with the settings of its
 * group and joins the list. It leaves through DestorySound, which the frame update calls for
 * finished sounds. Group volume and mute go to the sounds themselves and, where a group names a
 * VCA, to the middleware as well. Voice messages are passed on to the collection. InitSingleton
 * must run before SetSoundCollection, because it creates the node that carries the 2D players.
 */
#include "objects/sound/SoundSingleton.h"

#include <algorithm>
#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "kernel/pool/PoolManager.h"
#include "objects/registry/ObjectBaseInfo.h"
#include "objects/sound/EngineSound.h"
#include "objects/sound/LightQzAudioSourceBase.h"
#include "objects/sound/SoundConfigResource.h"
#include "objects/sound/SoundResource.h"
#include "objects/sound/backends/BankCollection.h"
#include "render/camera/RenderSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Required.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Camera.h"
#include "runtime/scene/Node.h"
#include "runtime/sound/EventSystem.h"
#include "runtime/sound/SoundDevice.h"

namespace LightQz {

using runtime::EventSystem;
using runtime::SoundResult;

namespace {

constexpr int32_t kSoundParamPoolSize = 32;

std::string SnapshotPath(const std::string& name) {
    return "snapshot:/" + name;
}

}  // namespace

SoundSingleton::SoundSingleton()
    : Singleton(true, eSingletonInitDeclare::eSoundSinleton, eSingletonDeclare::eSoundSinleton) {}

/// Quitting skips `UnInitSingleton`. The sounds then just stop, without their end callbacks.
SoundSingleton::~SoundSingleton() {
    for (const auto& sound : _dSoundList) {
        runtime::Destroy(sound->sceneNode());
    }
    runtime::Destroy(s_go2DSoundMgr.Get());
    DestroySoundCollection();
    EventSystem::Release();
}

void SoundSingleton::InitSingleton() {
    ResourceSingleton::Inst->RegManager(eResType::eSoundConfig, std::make_unique<SoundConfigResourceManager>());
    ResourceSingleton::Inst->RegManager(eResType::eSound, std::make_unique<SoundResourceManager>());
    PoolManager::Inst->RegObjectPool(SoundParam::kPoolType, MakePool<SoundParamPool>(kSoundParamPoolSize));
    // Back to the defaults of Group: volume 1, both mute flags clear and no VCA path.
    m_groups = {};
    m_vcaVolumes.clear();
    s_go2DSoundMgr = runtime::Node::Create("2DSoundMgr");
    if (GlobalConfig::s_UseMiddleware) {
        // This may throw after falling back to silent output. As the last step, it leaves the
        // managers, the pool and the node already set up when that happens.
        BankCollection::InitializeMiddleware();
    }
}

void SoundSingleton::UnInitSingleton() {
    // DestorySound erases from _dSoundList, so the loop walks a copy. Sounds go newest first, and
    // only 3D and looping ones are reported, since a one-shot 2D sound may well still be playing
    // at this point.
    const std::vector<std::shared_ptr<EngineSound>> sounds = _dSoundList;
    for (auto sound = sounds.rbegin(); sound != sounds.rend(); ++sound) {
        if (dynamic_cast<EngineSound3D*>(sound->get()) != nullptr) {
            LDebug::Error("程序结束时还有3D声音" + (*sound)->name(), "还没销毁");
        } else if ((*sound)->Loop()) {
            LDebug::Error("程序结束时循环播放的声音" + (*sound)->name(), "还没销毁");
        }
        DestorySound((*sound)->Handle());
    }
    _dSoundList.clear();
    _vNeedDestroyHandle.clear();
    // Cleared after the loop, because a sound that is destroyed may hand its player back to the
    // reserve.
    _vAudioSources.clear();
    m_dictMiddlewareSnapshotInstance.clear();
    runtime::Destroy(s_go2DSoundMgr.Get());
    DestroySoundCollection();
    // Comes last so that the snapshots, the banks and the voice channel are let go while the
    // middleware still runs. It does nothing if the middleware was not started.
    BankCollection::UninitializeMiddleware();
}

void SoundSingleton::SingletonUpdate(double /*fTime*/, float fDTime) {
    // The local pointer keeps the collection alive if a callback during the update replaces or
    // destroys it.
    if (const std::shared_ptr<SoundCollection> collection = m_collection) {
        collection->Update();
    }
    // An end callback or a fade may add and destroy sounds, this one too.
    for (std::size_t i = 0; i < _dSoundList.size(); ++i) {
        // The size is read again on each pass and the sound is held by a copied pointer, so
        // changes to the vector during Update invalidate neither the loop nor the current sound.
        const std::shared_ptr<EngineSound> sound = _dSoundList[i];
        if (!sound->Update(fDTime)) {
            // Removal waits until the loop is over. The list holds handles instead of pointers, so
            // a sound that a callback has destroyed in the meantime is simply not found.
            _vNeedDestroyHandle.push_back(sound->Handle());
        }
    }
    while (!_vNeedDestroyHandle.empty()) {
        const int32_t handle = _vNeedDestroyHandle.back();
        // Popped before the call, so the vector is consistent if destroying the sound leads back
        // into this class.
        _vNeedDestroyHandle.pop_back();
        DestorySound(handle);
    }
}

void SoundSingleton::PauseSingleton(bool pauseStatus) {
    PauseMasterBus(pauseStatus);
}

// Creating and destroying sounds.

int32_t SoundSingleton::Play2DSound(SoundParam& param) {
    if (m_collection == nullptr) {
        LDebug::Error("Return SoundSingleton._Play2DSound SoundHandle == null");
        return kNoCollection;
    }
    std::shared_ptr<SoundEvent> event = GetEventNoCase(param.uResName);
    // Both lookups log their own failure. They run before a handle is used up, and the group check
    // is what allows AddSound to dereference its result.
    if (event == nullptr || FindGroup(param.group) == nullptr) {
        return kNoEvent;
    }
    param.spatalBlend = 0;
    // The caller's request is changed here: with a back end that does not loop single sounds, such
    // as BankCollection, the flag becomes false.
    param.loop = param.loop && m_collection->LoopsAndFades();
    const auto sound = std::make_shared<EngineSound2D>(_uMaxHandle++, param);
    sound->SetAudioSource(TakeAudioSource());
    sound->SetSceneNode(s_go2DSoundMgr.Get());
    AddSound(sound, param);
    sound->SetAutoFadeInValue(FadeTime(param.fFadeIn));
    // Binding comes last because the sound can start once its data is there, and by then it needs
    // its player, node, volume, mute state and fade.
    sound->BindSound(std::move(event), param.uResId);
    return sound->Handle();
}

// Works without a collection, since no event is looked up here. The caller's request loses its
// group, end callback and loop flag, and the sound stays silent until the caller binds an event to
// it.
std::shared_ptr<EngineSound> SoundSingleton::Create3DSound(SoundParam& param) {
    param.group = eSoundGroup::eSG_UnGroup;
    param.onPlayEnd = nullptr;
    param.loop = false;
    param.spatalBlend = 1;
    const auto sound = std::make_shared<EngineSound3D>(_uMaxHandle++, param);
    AddSound(sound, param);
    return sound;
}

// The group must be valid, as the result of FindGroup is not checked. Handles have to be added in
// the order they were given out, because _TryGetSound relies on a sorted list.
void SoundSingleton::AddSound(const std::shared_ptr<EngineSound>& sound, const SoundParam& param) {
    const Group& group = *FindGroup(param.group);
    _dSoundList.push_back(sound);
    sound->SetMute(group.IsMute());
    sound->SetVolumeOrigin(param.fVolumeOrigin);
    sound->SetVolumeScale(group.volume);
}

LightQzAudioSourceBase* SoundSingleton::TakeAudioSource() {
    if (_vAudioSources.empty()) {
        // With the reserve empty, a new player is added to the shared node, so the number of 2D
        // sounds is not limited by the reserve.
        return LightQzAudioSourceBase::AddTo(*s_go2DSoundMgr);
    }
    LightQzAudioSourceBase* source = _vAudioSources.back().Get();
    _vAudioSources.pop_back();
    return source;
}

void SoundSingleton::ReserverAudioSource(LightQzAudioSourceBase* source) {
    // Disabled before it is listed, so players enter the reserve switched off.
    runtime::Required(source).SetEnabled(false);
    _vAudioSources.emplace_back(source);
}

void SoundSingleton::DestorySound(int32_t handle) {
    if (const std::shared_ptr<EngineSound> sound = _TryGetSound(handle, false)) {
        // Erased before the release steps, so a nested call with the same handle finds nothing and
        // the sound is not destroyed twice. The local pointer keeps it alive until the end of this
        // block.
        std::erase(_dSoundList, sound);
        sound->ReleaseEvent();
        sound->Destroy();
    }
}

// Single sounds.

float SoundSingleton::FadeTime(float seconds) const {
    // With BankCollection a requested fade of 0.5 seconds becomes 0 here, as it does when there is
    // no collection.
    return m_collection != nullptr && m_collection->LoopsAndFades() ? seconds : 0;
}

std::shared_ptr<EngineSound> SoundSingleton::_TryGetSound(int32_t handle, bool checkExitsts) const {
    // Binary search for the first handle that is not smaller. With handles 3, 7 and 9, a search
    // for 7 finds it, 8 lands on 9 and fails the equality test, and 12 reaches the end.
    const auto found = std::ranges::lower_bound(_dSoundList, handle, {}, &EngineSound::Handle);
    if (found != _dSoundList.end() && (*found)->Handle() == handle) {
        return *found;
    }
    if (checkExitsts) {
        LDebug::Warning("此声音已被销毁，请检查句柄", handle, {}, 2);
    }
    return nullptr;
}

void SoundSingleton::Stop(int32_t handle, float fFadeOut, bool bEndDestroy) {
    if (const auto sound = _TryGetSound(handle, true)) {
        sound->Stop(FadeTime(fFadeOut), bEndDestroy);
    }
}

void SoundSingleton::Pause(int32_t handle) {
    if (const auto sound = _TryGetSound(handle, true)) {
        sound->Pause();
    }
}

void SoundSingleton::Resume(int32_t handle) {
    if (const auto sound = _TryGetSound(handle, true)) {
        sound->Resume();
    }
}

float SoundSingleton::GetVolume(int32_t handle) const {
    const auto sound = _TryGetSound(handle, true);
    // This is the scale set by SetVolume or by the group, not the original volume of the request.
    // A result of 0 can therefore also mean a live sound that is turned down.
    return sound != nullptr ? sound->VolumeScale() : 0;
}

void SoundSingleton::SetVolume(int32_t handle, float volume) {
    if (const auto sound = _TryGetSound(handle, true)) {
        sound->SetVolumeScale(volume);
    }
}

void SoundSingleton::SetSoundTimeLine(int32_t handle, float seconds) {
    if (const auto sound = _TryGetSound(handle, true)) {
        // The sound takes milliseconds: 1.5 seconds becomes 1500.
        sound->SetSoundTimeLine(runtime::ToInt(seconds * 1000));
    }
}

void SoundSingleton::ChangeSoundGroup(int32_t handle, eSoundGroup newGroup) {
    const auto sound = _TryGetSound(handle, true);
    // The group is looked up only for a live sound, so a stale handle gives one warning and no
    // group error. The new group's volume replaces a scale that SetVolume has set on this sound.
    if (const Group* group = sound != nullptr ? FindGroup(newGroup) : nullptr) {
        sound->SetGroup(newGroup);
        sound->SetVolumeScale(group->volume);
        sound->SetMute(group->IsMute());
    }
}

// Groups and mixing.

const SoundSingleton::Group* SoundSingleton::FindGroup(eSoundGroup sg) const {
    const auto index = static_cast<int32_t>(sg);
    // The comparison is signed, so a negative value cast to the enum is rejected as well as
    // eSG_Max and above.
    if (index < 0 || index >= std::ssize(m_groups)) {
        LDebug::Error("There is no sound group " + runtime::ToText(index));
        return nullptr;
    }
    return &m_groups[index];
}

SoundSingleton::Group* SoundSingleton::FindGroup(eSoundGroup sg) {
    // The cast only removes the const that as_const added, since this overload is called on a
    // non-const object.
    return const_cast<Group*>(std::as_const(*this).FindGroup(sg));
}

bool SoundSingleton::GetGroupMute(eSoundGroup sg) const {
    const Group* group = FindGroup(sg);
    return group != nullptr && group->IsMute();
}

float SoundSingleton::GetGroupVolume(eSoundGroup sg) const {
    const Group* group = FindGroup(sg);
    return group != nullptr ? group->volume : 0;
}

void SoundSingleton::SetGroupMute(eSoundGroup sg, bool bMute) {
    if (Group* group = FindGroup(sg)) {
        // Only the game's own flag changes. If a cut scene still mutes the group, clearing it here
        // leaves the sounds muted, because IsMute combines both flags.
        group->mute = bMute;
        MuteSounds(sg);
        // A mute stores 0 for the VCA but keeps group->volume. With a volume of 0.6, muting stores
        // 0 and unmuting stores 0.6 again.
        SetVcaVolume(*group, bMute ? 0 : group->volume);
    }
}

void SoundSingleton::MuteGame(bool mute) {
    for (std::size_t i = 0; i < m_groups.size(); ++i) {
        const auto sg = static_cast<eSoundGroup>(i);
        // The exchange sets the flag and yields the old one, so a repeated call with the same
        // value skips the group. The test for eSG_Group8 comes first, which leaves the flag of
        // that group untouched.
        if (sg == eSoundGroup::eSG_Group8 || std::exchange(m_groups[i].muteForCut, mute) == mute) {
            continue;
        }
        try {
            MuteSounds(sg);
            // Applies without storing, so the game's value survives the cut: a stored 0.6 is sent
            // as 0 during it and as 0.6 afterwards.
            ApplyVcaVolume(m_groups[i]);
        } catch (...) {  // A group may name a VCA that no bank has. The cut must still start and end.
            runtime::Log::Caught("Muting a sound group");
        }
    }
}

void SoundSingleton::MuteSounds(eSoundGroup sg) {
    for (const auto& sound : _dSoundList) {
        if (sound->Group() == sg) {
            // Uses the combined flag, so neither the game nor a cut scene can unmute what the
            // other still mutes.
            sound->SetMute(FindGroup(sg)->IsMute());
        }
    }
}

void SoundSingleton::SetGroupVolume(eSoundGroup sg, float fValue) {
    Group* group = FindGroup(sg);
    if (group == nullptr) {
        return;
    }
    group->volume = fValue;
    // Tests the game's flag alone. During a cut scene the new volume still reaches the sounds and
    // the VCA store, while ApplyVcaVolume holds the VCA itself at 0.
    if (group->mute) {
        return;
    }
    for (const auto& sound : _dSoundList) {
        if (sound->Group() == sg) {
            sound->SetVolumeScale(fValue);
        }
    }
    SetVcaVolume(*group, fValue);
}

void SoundSingleton::SetSoundGroupVCAPath(eSoundGroup sg, const std::string& path) {
    if (Group* group = FindGroup(sg)) {
        // Only remembered here. The VCA receives a value at the next change of the group's volume
        // or mute state.
        group->vcaPath = path;
    }
}

void SoundSingleton::SetVcaVolume(const Group& group, float volume) {
    if (group.vcaPath) {
        // Stored first, because ApplyVcaVolume reads the value back from this map. For groups that
        // share a VCA the last call wins: 0.5 from one and then 0.8 from another leaves 0.8 for
        // both.
        m_vcaVolumes[*group.vcaPath] = volume;
        ApplyVcaVolume(group);
    }
}

/// Only the middleware has VCAs. Its players ignore the volume and the mute flag of their sounds.
void SoundSingleton::ApplyVcaVolume(const Group& group) {
    if (!EventSystem::IsValid() || !group.vcaPath) {
        return;
    }
    const std::string path = "vca:/" + *group.vcaPath;
    const auto stored = m_vcaVolumes.find(*group.vcaPath);
    // The cut scene comes first, then the stored value, then full volume 1 for a VCA that the game
    // has not set yet.
    const float volume = group.muteForCut ? 0 : stored != m_vcaVolumes.end() ? stored->second : 1;
    if (const SoundResult result = EventSystem::SetVcaVolume(path, volume); result != SoundResult::Ok) {
        // Reaches the callers of SetGroupMute and SetGroupVolume, by which time the flags, volumes
        // and sounds are already updated. MuteGame catches it for each group.
        throw runtime::KeyError("VCA not found: " + path + " result:" + ToText(result));
    }
}

void SoundSingleton::ActiveSnapshot(const std::string& name) {
    const std::string path = SnapshotPath(name);
    auto stored = m_dictMiddlewareSnapshotInstance.find(path);
    // Reloading the configuration invalidates the stored instances.
    if (stored == m_dictMiddlewareSnapshotInstance.end() || !stored->second->IsValid()) {
        std::shared_ptr<const runtime::EventDescription> description;
        std::shared_ptr<runtime::EventInstance> instance;
        if (EventSystem::GetEvent(path, description) != SoundResult::Ok ||
            EventSystem::CreateInstance(description, instance) != SoundResult::Ok) {
            LDebug::Error("启用快照时，没有找到Snapshot:" + path);
            return;
        }
        // Must replace and not just insert, since an invalid instance may still occupy the key.
        stored = m_dictMiddlewareSnapshotInstance.insert_or_assign(path, instance).first;
    }
    stored->second->Start();
}

void SoundSingleton::DeactiveSnapshot(const std::string& name) {
    const std::string path = SnapshotPath(name);
    if (const auto stored = m_dictMiddlewareSnapshotInstance.find(path);
        stored != m_dictMiddlewareSnapshotInstance.end()) {
        // The instance stays in the map, so the next activation can start it again without another
        // lookup.
        stored->second->Stop(false);
    } else {
        LDebug::Error("关闭快照时，没有找到Snapshot:" + path);
    }
}

void SoundSingleton::PauseMasterBus(bool paused) {
    // The device follows only if the bus accepted the change, so a failed pause does not suspend
    // it.
    if (EventSystem::SetBusPaused(EventSystem::kMasterBus, paused) == SoundResult::Ok) {
        runtime::SoundDevice::SetSuspended(paused);
    }
}

// Events.

std::shared_ptr<SoundEvent> SoundSingleton::GetEvent(const std::string& name) const {
    if (m_collection == nullptr) {
        LDebug::Log("SoundHandle为空，请检查资源是否加载完成 ", name);
        return nullptr;
    }
    if (name.empty()) {
        LDebug::Log("soundName为空 请为事件名字赋值");
        return nullptr;
    }
    // The key must match exactly. A name with capitals is found here only if the map holds it with
    // the same capitals.
    const auto found = m_collection->m_soundEventMap.find(name);
    return found != m_collection->m_soundEventMap.end() ? found->second : nullptr;
}

/// Logs an error if there is no such event.
std::shared_ptr<SoundEvent> SoundSingleton::GetEventNoCase(const std::string& name) const {
    std::shared_ptr<SoundEvent> event = GetEvent(runtime::text::ToLower(name));
    if (event == nullptr) {
        LDebug::Error("无法找到声音资源 " + name);
    }
    return event;
}

const SoundEventMap* SoundSingleton::GetEventMap() const {
    // Points into the collection, so it must not be kept after the collection has been replaced or
    // destroyed.
    return m_collection != nullptr ? &m_collection->m_soundEventMap : nullptr;
}

Pooled<ObjectBaseInfo> SoundSingleton::GetSoundObjectInfo(const std::string& name) const {
    const std::shared_ptr<SoundEvent> event = GetEvent(name);
    if (event == nullptr) {
        return nullptr;
    }
    Pooled<ObjectBaseInfo> info = Take<ObjectBaseInfo>();
    info->m_strName = name;
    event->SetToObjectInfo(*info);
    // These fields are written after SetToObjectInfo, so they win over anything the event puts
    // there.
    info->m_UserObject1 = name;
    info->m_eResType = eResType::eSound;
    info->m_eObjectType = eObjectType::eSoundObject;
    info->m_bStatic = false;
    return info;
}

int32_t SoundSingleton::GetBankResIdByName(const std::string& name) const {
    if (name.empty()) {
        LDebug::Error("strSoundName is null or empty");
        return -1;
    }
    const std::shared_ptr<SoundEvent> event = GetEvent(runtime::text::ToLower(name));
    // Uses GetEvent directly, so an unknown name gives -1 without the error that GetEventNoCase
    // logs.
    return event != nullptr ? runtime::Required(event->GetSoundData()).m_resID : -1;
}

bool SoundSingleton::PreloadSound(const std::string& name) {
    const std::shared_ptr<SoundEvent> event = GetEventNoCase(name);
    if (event != nullptr) {
        event->PreloadSoundData();
    }
    // Tells whether the event exists, not whether its data has been loaded.
    return event != nullptr;
}

bool SoundSingleton::UnloadSound(const std::string& name) {
    const std::shared_ptr<SoundEvent> event = GetEventNoCase(name);
    if (event != nullptr) {
        event->UnpreloadSoundData();
    }
    return event != nullptr;
}

// The collection.

void SoundSingleton::SetSoundCollection(std::shared_ptr<SoundCollection> collection) {
    // The reference is taken before the move, which leaves the parameter empty.
    SoundCollection& applied = runtime::Required(collection.get());
    SwitchSoundCollection(std::move(collection));
    const runtime::Camera* camera = RenderSingleton::Inst != nullptr ? RenderSingleton::Inst->GetMainCamera() : nullptr;
    // There may be no camera yet, in which case null is passed and SetupAudioListener can add the
    // listener later.
    applied.Initialization(camera != nullptr ? &camera->GetNode() : nullptr);
    _vAudioSources.clear();
    for (int32_t i = 0; i < m_PreCreateASCount; ++i) {
        ReserverAudioSource(LightQzAudioSourceBase::AddTo(*s_go2DSoundMgr));
    }
}

void SoundSingleton::SwitchSoundCollection(std::shared_ptr<SoundCollection> collection) {
    // The old collection is only released, without a call to its Destroy. Null is accepted and
    // leaves the service without a collection.
    m_collection = std::move(collection);
    if (m_collection != nullptr && s_go2DSoundMgr) {
        m_collection->SetupVoiceAS(*s_go2DSoundMgr);
    }
}

void SoundSingleton::DestroySoundCollection() {
    // The member is emptied before Destroy runs, so code called from there sees no collection, and
    // the second call, from the destructor after UnInitSingleton, does nothing.
    if (const std::shared_ptr<SoundCollection> collection = std::exchange(m_collection, nullptr)) {
        collection->Destroy();
    }
}

void SoundSingleton::SetupAudioListener(runtime::Node* goCam) {
    if (m_collection != nullptr) {
        m_collection->SetupListener(runtime::Required(goCam));
    }
}

// Voice messages.

void SoundSingleton::RecordVoice(int32_t iRecordSec, int32_t channels, int32_t frequency) {
    if (m_collection != nullptr) {
        m_collection->RecordVoice(iRecordSec, channels, frequency);
    }
}

std::optional<std::vector<float>> SoundSingleton::StopRecordVoice() {
    return m_collection != nullptr ? m_collection->StopRecordVoice() : std::nullopt;
}

float SoundSingleton::GetVoiceVolume() const {
    return m_collection != nullptr ? m_collection->GetVoiceVolume() : 0;
}

bool SoundSingleton::PlayVoice(std::span<const float> arrVoice, int32_t channel, int32_t frequency, float playVolume,
                               LightQz::StopPlayVoice onStop) {
    // Without a collection the result is false and onStop is dropped without being called.
    return m_collection != nullptr &&
           m_collection->PlayVoice(arrVoice, channel, frequency, playVolume, std::move(onStop));
}

void SoundSingleton::StopPlayVoice() {
    // Held locally because the stop callback may replace the collection while it is still running.
    if (const std::shared_ptr<SoundCollection> collection = m_collection) {
        collection->StopPlayVoice();
    }
}

}  // namespace LightQz
