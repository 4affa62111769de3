#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "data/files/DataBlockFile.h"

namespace LightQz {

/// Base of the blocks of a map's scene configuration.
class SceneDataBlock : public DataBlock {
public:
    using DataBlock::DataBlock;

    /// Appends the further resources that this block needs.
    virtual void GetExtendResources(std::vector<std::string>& /*resources*/) const {}

    std::string m_blockName;  // The name that tools display.

protected:
    /// Runs `read`. Returns false if it read past the end of the stream, or if `ReadCount` refused one of its counts.
    static bool TryRead(const RuvoStream& stream, const std::function<void()>& read);
};

/// Base of the scene configurations of 2D and 3D maps. `SceneCfgResource` fills it.
class SceneCfgBase : public DataBlockFile {
public:
    using DataBlockFile::DataBlockFile;

    /// Returns `m_loadError`, so unlike in the base class, true means that reading failed.
    bool Initialize(RuvoStream& stream) override;
    virtual void GetExtendResource(std::vector<std::string>& /*resources*/) const {}

    /// Creates a block in the slot of its type.
    template <class Block, class... Arguments>
    Block* AddBlock(Arguments&&... arguments) {
        auto block = std::make_unique<Block>(std::forward<Arguments>(arguments)...);
        Block* view = block.get();
        AddToSlot(std::move(block));
        return view;
    }

    bool m_loadError = false;

protected:
    /// Logs an error and returns null for a block of another class.
    static SceneDataBlock* _GetSceneBlock(DataBlock* block);

private:
    void AddToSlot(std::unique_ptr<DataBlock> block);
};

}  // namespace LightQz
