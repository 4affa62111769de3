/*
 * Reads blocks of a scene configuration and records whether that worked. `TryRead` turns a failed
 * block read into false, and `Initialize` keeps the result of the whole file in `m_loadError`.
 */
#include "scene/core/SceneCfgBase.h"

#include "data/files/DataBlockFactory.h"
#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

// Reading past the end is only counted by the stream, so the counter is compared before and after.
// Short reads of earlier blocks thus do not fail this one. Exceptions other than OutOfRanceError
// pass through.
bool SceneDataBlock::TryRead(const RuvoStream& stream, const std::function<void()>& read) {
    const uint32_t shortReads = stream.ShortReads();
    try {
        read();
    } catch (const OutOfRanceError&) {
        return false;
    }
    return stream.ShortReads() == shortReads;
}

bool SceneCfgBase::Initialize(RuvoStream& stream) {
    m_loadError = true;  // It stays set if reading throws.
    m_loadError = !DataBlockFile::Initialize(stream);
    return m_loadError;
}

// A null block gives null without a log entry.
SceneDataBlock* SceneCfgBase::_GetSceneBlock(DataBlock* block) {
    auto* sceneBlock = dynamic_cast<SceneDataBlock*>(block);
    if (block != nullptr && sceneBlock == nullptr) {
        LDebug::Error("数据包格式错误", block->GetBlockType().Name());
    }
    return sceneBlock;
}

void SceneCfgBase::AddToSlot(std::unique_ptr<DataBlock> block) {
    m_DBTypeLibrary.Binding(this);
    m_DBTypeLibrary.AddBlock(std::move(block));
}

}  // namespace LightQz
