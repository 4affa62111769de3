/*
 * Brings a bank into the middleware by one of two routes. Bytes from the stream are kept in
 * `m_data` and loaded by `_CreateBank` as they are read, or by a later `LoadSoundData` if that did
 * not succeed. A bank without bytes takes the resource loading of `SoundData`, and `TakeContent`
 * shares the bank that the resource holds.
 */
#include "objects/sound/backends/BankData.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "objects/sound/SoundResource.h"
#include "runtime/sound/EventSystem.h"

namespace LightQz {

void BankData::Read(RuvoStream& stream, bool readData) {
    SoundData::Read(stream, readData);
    if (readData) {
        const int32_t size = ReadCount(stream, 1);
        stream.ReadWithLen(m_data.emplace(size), size);
        _CreateBank();
    }
}

void BankData::Save(RuvoStream& stream, bool saveData) const {
    SoundData::Save(stream, saveData);
    if (saveData) {
        const std::span<const uint8_t> bytes = m_data ? *m_data : std::span<const uint8_t>();
        // Missing bytes are written as size 0, so that a reader finds a length in either case.
        stream.WriteInt(static_cast<int32_t>(bytes.size()));
        stream.Write(bytes);
    }
}

void BankData::_CreateBank() {
    if (!runtime::EventSystem::IsValid() || m_soundDataLoaded || !m_data) {
        return;
    }
    const runtime::SoundResult result = runtime::EventSystem::LoadBank(*m_data, m_bank);
    m_soundDataLoaded = result == runtime::SoundResult::Ok;
    if (!m_soundDataLoaded) {
        LDebug::Error("加载Bank" + m_name + "失败 内容" + ToText(result));
    }
}

void BankData::LoadSoundData(SoundDataLoaded callback) {
    if (!m_data) {
        SoundData::LoadSoundData(std::move(callback));
        return;
    }
    // Does nothing if the bank is loaded. The callback runs even after a failure, so
    // `m_soundDataLoaded` tells the outcome.
    _CreateBank();
    if (callback) {
        callback();
    }
}

void BankData::TakeContent() {
    if (const auto* holder = m_resource.Content<BankResourceWarpper>()) {
        m_bank = holder->bank;
    }
}

void BankData::Destroy() {
    m_data.reset();
    SoundData::Destroy();
}

void BankData::Release() {
    // Only a bank that was loaded from bytes is unloaded here. One that came with a resource is
    // just let go.
    if (m_soundDataLoaded && !m_resource) {
        runtime::EventSystem::UnloadBank(m_bank);
    }
    m_bank = nullptr;
    SoundData::Release();
}

}  // namespace LightQz
