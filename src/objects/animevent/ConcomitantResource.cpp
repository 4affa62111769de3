/*
 * Reads the accompanying-effect file into the tables of ConcomitantEffectData. The stream holds
 * the models with their rows for each state, followed by the effect records, and both parts add to
 * the tables as they are read. LoadCustom turns an error on the way into a failed load with empty
 * tables.
 */
#include "objects/animevent/ConcomitantResource.h"

#include <algorithm>

#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "objects/animevent/ConcomitantEffectData.h"
#include "resources/core/AnimationCsv.h"

namespace LightQz {
namespace {

constexpr uint32_t kIdAndCountSize = 8, kMinEffectRecordSize = 40;
constexpr int32_t kStateCountOfOldFiles = 10000000;

std::shared_ptr<const ConDataExt> ReadConcomitantRow(RuvoStream& lf) {
    auto row = std::make_shared<ConDataExt>();
    // An entry takes an id and a position, but the row stores its ids first and its positions
    // after them, hence the two loops.
    const int32_t count = ReadCountOrZero(lf, RuvoStream::s_IntSize + RuvoStream::s_Float3Size);
    row->Anim.resize(count);
    row->Pos.resize(count);
    for (int32_t& effect : row->Anim) {
        effect = lf.ReadInt();
    }
    for (runtime::Vec3& position : row->Pos) {
        position = lf.ReadVector3();
    }
    // The file may arrive before the animation table, whose size is not known then.
    if (const int32_t animations = AnimationCsv::MaxAnimationNums(); animations > 0 && count > animations) {
        // The cut comes after the whole row has been read, so the stream stands at the next row.
        // With 300 entries and 250 animations, the last 50 are dropped.
        row->Anim.resize(animations);
        row->Pos.resize(animations);
    }
    return row;
}

void ReadConcomitantModel(RuvoStream& lf) {
    const int32_t modelId = lf.ReadInt();
    const int32_t count = lf.ReadInt();
    if (count < 1) {
        return;
    }
    // The message does not stop the read; the check of the remaining length follows. It is
    // computed in 64 bits because count times 8 can exceed 32.
    if (count >= kStateCountOfOldFiles) {
        LDebug::Error("读写数据出错，可能用的是旧版本的文件");
    }
    lf.CheckRest(int64_t{count} * kIdAndCountSize);
    ConcomitantEffectData::States states;
    for (int32_t i = 0; i < count; ++i) {
        const int32_t state = lf.ReadInt();
        states[state] = ReadConcomitantRow(lf);
    }
    // The states are collected first and stored together, so an exception in a row leaves this
    // model's earlier entry as it was. Otherwise the new states replace the old ones as a whole.
    ConcomitantEffectData::s_AllAnimConcomitant()[modelId] = std::move(states);
}

}  // namespace

bool ConcomitantResource::LoadCustom() {
    if (!HasData()) {
        return false;
    }
    try {
        m_bLoaded = _LoadStream(*m_Streamdata);
    } catch (const runtime::Error& error) {
        LDebug::Error("The accompanying-effect file is damaged: ", error.what());
        // Models read before the error are already in the tables, so everything is dropped,
        // including what an earlier load left there.
        Clear();
        m_bLoaded = false;
    }
    return m_bLoaded;
}

bool ConcomitantResource::_LoadStream(RuvoStream& lf) {
    const uint32_t shortReads = lf.ShortReads();
    for (int32_t left = ReadCountOrZero(lf, kIdAndCountSize); left > 0; --left) {
        ReadConcomitantModel(lf);
    }
    for (int32_t left = ReadCountOrZero(lf, kMinEffectRecordSize); left > 0; --left) {
        ConcomitantEffectData::LoadData(lf);
    }
    // The counter is compared with its value at the start, so only short reads of this load count.
    // The test has to follow both loops to cover them.
    if (lf.ShortReads() != shortReads) {
        throw OutOfRanceError("The length of the accompanying-effect file ");
    }
    return true;
}

void ConcomitantResource::Clear() {
    ConcomitantEffectData::s_AllAnimConcomitant().clear();
    ConcomitantEffectData::s_AlldicConcomitant().clear();
}

}  // namespace LightQz
