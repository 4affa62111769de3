/*
 * Finds the description of an event by its path and runs the preload of its bank and samples.
 * `m_preload` goes from None to Loading in `PreloadSoundData`, to Decoding in `OnPreloadEnded` and
 * to Done in `FinishPreload`, which may also be reached later through `IsPreLoadedSoundDataSuc`.
 * Undoing a preload sets None, and a callback that arrives after that stops there.
 */
#include "objects/sound/backends/MiddlewareEvent.h"

#include <chrono>
#include <thread>
#include <utility>

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/sound/EventSystem.h"

namespace LightQz {

void MiddlewareEvent::Save(RuvoStream& stream) const {
    stream.WriteString(name());
    stream.WriteString(m_eventPath);
    stream.WriteInt(m_dataIndex);
}

void MiddlewareEvent::Load(RuvoStream& stream) {
    Setname(runtime::text::ToLower(stream.ReadString()));
    m_eventPath = stream.ReadString();
    m_dataIndex = stream.ReadInt();
}

void MiddlewareEvent::Assign(std::string path, std::shared_ptr<SoundData> bank, int32_t bankIndex) {
    // Without a slash, `rfind` gives `npos`, and adding 1 wraps to 0, so the whole path becomes
    // the name. `event:/UI/Click` gives `click`. The path is moved away only afterwards.
    Setname(runtime::text::ToLower(path.substr(path.rfind('/') + 1)));
    m_eventPath = std::move(path);
    m_soundData = std::move(bank);
    m_dataIndex = bankIndex;
}

void MiddlewareEvent::Destroy() {
    if (const auto description = std::exchange(m_description, nullptr)) {
        runtime::EventSystem::ReleaseAllInstances(*description);
    }
    m_preload = Preload::None;
    SoundEvent::Destroy();
}

bool MiddlewareEvent::LoadEventDescription() {
    // A description that is no longer valid is looked up again.
    if (m_description != nullptr && m_description->valid) {
        return true;
    }
    m_description = nullptr;
    const runtime::SoundResult result = runtime::EventSystem::GetEvent(m_eventPath, m_description);
    if (result != runtime::SoundResult::Ok) {
        LDebug::Error("加载事件描述时出错: " + ToText(result) + " event path:" + m_eventPath +
                      " bank资源id:" + runtime::ToText(m_soundData != nullptr ? m_soundData->m_resID : 0));
    }
    return m_description != nullptr;
}

bool MiddlewareEvent::AudioIsLoaded() {
    // The path is looked up only if the base check passes, because a failed lookup logs an error.
    return SoundEvent::AudioIsLoaded() && LoadEventDescription();
}

void MiddlewareEvent::PreloadSoundData() {
    if (m_preload != Preload::None || m_soundData == nullptr || m_soundData->m_soundDataLoaded) {
        return;
    }
    // Set before the call, because a bank with its own bytes runs the callback at once. The weak
    // pointer lets the event be destroyed while the bank is loading.
    m_preload = Preload::Loading;
    m_soundData->LoadSoundData([weak = weak_from_this()] {
        if (const auto self = weak.lock()) {
            static_cast<MiddlewareEvent&>(*self).OnPreloadEnded();
        }
    });
}

void MiddlewareEvent::OnPreloadEnded() {
    constexpr int kMaxPolls = 500;
    if (m_preload != Preload::Loading) {  // It has been undone.
        return;
    }
    if (!AudioIsLoaded()) {
        // Back to None, so that a later request can try again.
        m_preload = Preload::None;
        return;
    }
    // The bank resource has usually decoded the samples on its worker already, so there is nothing to wait for.
    if (m_description->sound != nullptr) {
        m_description->sound->LoadAsync();
    }
    m_preload = Preload::Decoding;
    // Blocks the calling thread for up to 500 sleeps of at least a millisecond. Samples that take
    // longer leave the state at Decoding, and `IsPreLoadedSoundDataSuc` finishes the preload.
    for (int poll = 0; poll < kMaxPolls && SamplesAreLoading(); ++poll) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (!SamplesAreLoading()) {
        FinishPreload();
    }
}

bool MiddlewareEvent::SamplesAreLoading() const {
    return m_description->sound != nullptr && m_description->sound->LoadState() == runtime::Sound::State::Loading;
}

void MiddlewareEvent::FinishPreload() {
    AcquireEvent();
    m_soundData->AcquireSoundData();
    m_preload = Preload::Done;
}

bool MiddlewareEvent::IsPreLoadedSoundDataSuc() {
    if (m_preload != Preload::Decoding) {
        return true;
    }
    // The description is checked first because `SamplesAreLoading` dereferences it.
    if (!LoadEventDescription() || SamplesAreLoading()) {
        return false;
    }
    FinishPreload();
    return true;
}

void MiddlewareEvent::UnpreloadSoundData() {
    // Only Done has acquired anything. In the earlier states, resetting to None is enough.
    if (std::exchange(m_preload, Preload::None) == Preload::Done) {
        ReleaseEvent();
    }
}

void MiddlewareEvent::Release() {
    // Decoding cannot go on without the description. Loading may stay, since its callback looks
    // the description up anew.
    if (m_preload == Preload::Decoding) {
        m_preload = Preload::None;
    }
    m_description = nullptr;
}

}  // namespace LightQz
