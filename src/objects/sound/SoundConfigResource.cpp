/*
 * Turns the configuration's bytes into a collection for the back end that `GlobalConfig` selects
 * and hands it to the sound service. A normal load installs the collection in `OnLoaded`, while a
 * forced reload also does so inside `_LoadByCustom`, after tearing down the old one. Outside a
 * reload, the service is left alone until loading has succeeded.
 */
#include "objects/sound/SoundConfigResource.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "objects/sound/SoundSingleton.h"
#include "objects/sound/backends/BankCollection.h"
#include "objects/sound/backends/NativeSoundCollection.h"
#include "runtime/core/Log.h"

namespace LightQz {

bool SoundConfigResource::IsLoaded() const {
    return GlobalConfig::UseDevelop() || m_collection != nullptr;
}

bool SoundConfigResource::_LoadByCustom() {
    if (m_bForceReload) {
        SoundSingleton::Inst->StopPlayVoice();  // Its callback would otherwise be lost with the collection.
        SoundSingleton::Inst->DestroySoundCollection();
    }
    // The old collection goes before the data is checked, so a failed load leaves this resource
    // without one.
    _DestoryRes();
    if (!HasData()) {
        return false;
    }
    std::shared_ptr<SoundCollection> collection;
    if (GlobalConfig::s_UseMiddleware) {
        collection = std::make_shared<BankCollection>();
    } else {
        collection = std::make_shared<NativeSoundCollection>();
    }
    try {
        // The new collection stays local until it is read completely. If `Load` throws midway,
        // `m_collection` is still null.
        collection->Load(*m_Streamdata);
    } catch (const runtime::Error&) {
        runtime::Log::Caught("Loading " + name());
        collection->Destroy();
        return false;
    }
    m_collection = std::move(collection);
    if (m_bForceReload) {
        SoundSingleton::Inst->SwitchSoundCollection(m_collection);
    }
    return true;
}

void SoundConfigResource::OnLoaded(int32_t nUseData) {
    Resource::OnLoaded(nUseData);
    if (!GlobalConfig::UseDevelop() && IsLoaded()) {
        SoundSingleton::Inst->SetSoundCollection(m_collection);
    }
}

void SoundConfigResource::_DestoryRes() {
    if (const std::shared_ptr<SoundCollection> collection = std::exchange(m_collection, nullptr)) {
        if (SoundSingleton::Inst != nullptr && SoundSingleton::Inst->GetSoundCollection() == collection.get()) {
            SoundSingleton::Inst->DestroySoundCollection();
        }
        // `Destroy` tolerates a second call, so it runs whether or not the service held this
        // collection.
        collection->Destroy();
    }
}

}  // namespace LightQz
