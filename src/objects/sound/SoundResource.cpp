/*
 * Holds the loaded audio of a sound resource, either a middleware bank built from bytes or a clip
 * that the loader hands over. A bank is built in `ProcessLoading`, which may run on a worker and
 * announces success through `m_bLoaded`; a clip arrives through `SetSceneNode`. Instantiating
 * makes no copies: callers receive the one wrapper or clip that the resource holds.
 */
#include "objects/sound/SoundResource.h"

#include <utility>

#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Log.h"
#include "runtime/core/Scope.h"
#include "runtime/sound/AudioClip.h"
#include "runtime/sound/EventSystem.h"

namespace LightQz {

using runtime::EventSystem;
using runtime::SoundResult;

void SoundResource::DestroySceneNode(runtime::Object* obj) {
    // Instances of a sound are not counted as render objects, so that count stays as it is.
    const runtime::ScopedAssign unchanged(GlobalConfig::s_RenderObjectNums, GlobalConfig::s_RenderObjectNums);
    Resource::DestroySceneNode(obj);
}

bool MiddlewareSoundResource::ProcessLoading() {
    const auto logFailure = [this](const char* step, SoundResult result) {
        runtime::Log::Error("加载Middleware资源" + std::string(step) + " " + name() + "失败，res=" + ToText(result));
    };
    if (!EventSystem::IsValid()) {
        return false;
    }
    // The bytes are needed only while there is no bank. A call that finds one goes straight to the
    // samples.
    if (m_bank == nullptr && !HasData()) {
        LogDamaged();
        return false;
    }
    if (m_bank == nullptr) {
        const std::span<const uint8_t> bytes = m_Streamdata->GetByteBuffer();
        if (const SoundResult result = EventSystem::LoadBank({bytes.begin(), bytes.end()}, m_bank);
            result != SoundResult::Ok) {
            logFailure("LoadBank", result);
            return false;
        }
    }
    if (m_bPreLoadSample && !m_bank->LoadSampleData()) {
        logFailure("LoadSampleData", SoundResult::BadFormat);  // The other clips of the bank can be played.
    }
    // Set last, because other threads take it as the sign that `m_bank` is complete.
    m_bLoaded = true;
    return true;
}

runtime::Object* MiddlewareSoundResource::InstantiateSceneNode(eCullLayerDefine layer) {
    Resource::InstantiateSceneNode(layer);
    // The wrapper is made on the first call after the load, and later calls return the same one.
    // It holds its own share of the bank.
    if (m_bLoaded && !m_bankWarpper) {
        m_bankWarpper = runtime::Make<BankResourceWarpper>();
        m_bankWarpper->bank = m_bank;
    }
    return m_bankWarpper.Get();
}

void MiddlewareSoundResource::_DestoryRes() {
    // `exchange` clears the flag and tells whether the load had finished. If it had not, `m_bank`
    // may be null and must not be dereferenced.
    if (m_bLoaded.exchange(false) && m_bPreLoadSample) {
        m_bank->UnloadSampleData();
    }
    EventSystem::UnloadBank(std::exchange(m_bank, nullptr));
    runtime::Destroy(m_bankWarpper.Get());
}

bool NativeSoundResource::IsLoaded() const {
    return static_cast<bool>(m_audioclip);
}

void NativeSoundResource::SetSceneNode(runtime::Object* obj) {
    // An object of another type gives null, so `IsLoaded` and `_LoadByCustom` then return false.
    m_audioclip = dynamic_cast<runtime::AudioClip*>(obj);
}

runtime::Object* NativeSoundResource::InstantiateSceneNode(eCullLayerDefine layer) {
    Resource::InstantiateSceneNode(layer);
    return m_audioclip.Get();
}

void NativeSoundResource::_DestoryRes() {
    // Only audio data that was preloaded for this resource is unloaded here. The clip itself is
    // merely let go.
    if (m_audioclip && m_bPreLoadSample) {
        m_audioclip->UnloadAudioData();
    }
    m_audioclip = nullptr;
}

std::string FlashSoundResource::GetFullUrl() {
    ReCreateFullPath();
    return m_strFullUrl;
}

void FlashSoundResource::SetSceneNode(runtime::Object* obj) {
    // The first clip is kept, whereas the native resource takes the latest object it is given.
    if (!m_cClip) {
        m_cClip = dynamic_cast<runtime::AudioClip*>(obj);
    }
}

runtime::Object* FlashSoundResource::InstantiateSceneNodeAndCombine(eCullLayerDefine /*layer*/) {
    return m_cClip.Get();
}

std::shared_ptr<Resource> SoundResourceManager::CreateResource(const std::shared_ptr<ResInfo>& resInfo) {
    // The setting is read for each new resource, so an existing one keeps its class.
    if (GlobalConfig::s_UseMiddleware) {
        return Resource::Make<MiddlewareSoundResource>(resInfo);
    }
    return Resource::Make<NativeSoundResource>(resInfo);
}

}  // namespace LightQz
