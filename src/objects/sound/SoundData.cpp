#include "objects/sound/SoundData.h"

#include <utility>

#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/sound/SoundResource.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {

void SoundData::Read(RuvoStream& stream, bool /*readData*/) {
    m_name = stream.ReadString();
    m_resName = stream.ReadString();
    m_resID = stream.ReadInt();
}

void SoundData::Save(RuvoStream& stream, bool /*saveData*/) const {
    stream.WriteString(m_name);
    stream.WriteString(m_resName);
    stream.WriteInt(m_resID);
}

void SoundData::LoadSoundData(SoundDataLoaded callback) {
    if (m_resID == 0) {
        LDebug::Error("错误的声音资源id -- " + m_resName);
        return;
    }
    if (m_bDestroyed) {
        return;
    }
    const std::shared_ptr<Resource> requested = std::move(m_resource);
    m_resource = ResourceSingleton::Inst->LoadResourceByID(m_resID, [weak = weak_from_this()](Resource& resource) {
        if (const auto self = weak.lock()) {
            self->ResourceOnLoaded(resource);
        }
    });
    ResourceSingleton::Inst->UnLoadResource(requested);  // `Release` gives back a single reference.
    if (m_resource == nullptr) {
        return;
    }
    if (callback) {
        m_OnSoundLoaded.push_back(std::move(callback));
    }
    if (auto* sound = dynamic_cast<SoundResource*>(m_resource.get()); sound != nullptr && PreloadsSamples()) {
        sound->m_bPreLoadSample = true;
    }
    if (m_resource->IsLoaded()) {
        ResourceOnLoaded(*m_resource);
    }
}

void SoundData::ResourceOnLoaded(Resource& resource) {
    if (m_bDestroyed) {
        return;
    }
    TakeContent(resource);
    m_soundDataLoaded = true;
    // The newest goes first, because a preload that ran before a later play of the same event could refuse that play.
    const std::vector<SoundDataLoaded> waiting = std::exchange(m_OnSoundLoaded, {});
    for (auto callback = waiting.rbegin(); callback != waiting.rend(); ++callback) {
        (*callback)();
    }
}

void SoundData::Destroy() {
    m_bDestroyed = true;
    m_OnSoundLoaded.clear();
    m_name.clear();
    Release();
    if (m_resource != nullptr) {  // It is still loading.
        ResourceSingleton::Inst->UnLoadResource(std::exchange(m_resource, nullptr));
    }
}

void SoundData::Release() {
    if (std::exchange(m_soundDataLoaded, false) && m_resource != nullptr) {
        ResourceSingleton::Inst->UnLoadResource(std::exchange(m_resource, nullptr));
    }
}

void SoundData::ReleaseSoundData() {
    if (--m_iReferCount <= 0 && !GlobalConfig::UseDevelop()) {
        Release();
    }
}

}  // namespace LightQz
