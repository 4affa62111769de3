/*
 * Stores the packages of cells that can be blocked at run time, and reads and writes them as a
 * count followed by the packages. The list is replaced as a whole and never changed in place,
 * because searches may still hold the previous one. Reading does not fill the index map, so
 * `CreateIndexMap` has to run afterwards before `GetIndex` can find anything.
 */
#include "scene/path/DynamicBlock.h"

#include "data/stream/ReadCount.h"
#include "scene/path/PathBlockTypes.h"

namespace LightQz {

void BlockPackage::Load(RuvoStream& stream) {
    m_id = stream.ReadInt();
    m_runs.resize(ReadCountOrZero(stream, 2 * RuvoStream::s_IntSize));
    for (Run& run : m_runs) {
        // Braces guarantee that the left end is read before the right one.
        run = {stream.ReadInt(), stream.ReadInt()};
    }
}

void BlockPackage::Save(RuvoStream& stream) const {
    stream.WriteInt(m_id);
    stream.WriteInt(static_cast<int32_t>(m_runs.size()));
    for (const Run& run : m_runs) {
        stream.WriteInt(run.m_left);
        stream.WriteInt(run.m_right);
    }
}

DynamicBlock::DynamicBlock() : DynamicBlock(PathBlockTypes::For3D().dynamicBlock, &ReadCount) {
    m_blockName = "动态阻挡配置";
}

DynamicBlock::DynamicBlock(DBType type, CountReader readCount)
    : SceneDataBlock(1, std::move(type)), m_readCount(readCount) {}

void DynamicBlock::CreateIndexMap() {
    m_indexMap.clear();
    int32_t index = 0;
    for (const BlockPackage& package : *m_blockPackage) {
        // With the ids 7, 9, 7 the map gives 2 for 7 and 1 for 9.
        m_indexMap[package.m_id] = index++;
    }
}

int32_t DynamicBlock::GetIndex(int32_t id) const {
    const auto found = m_indexMap.find(id);
    return found != m_indexMap.end() ? found->second : -1;
}

void DynamicBlock::_VersionInitialization() {
    _AssginReader(1, runtime::Bind<&DynamicBlock::_ReadVersion_1>(this));
}

void DynamicBlock::_DataInitialization() {
    m_enable = false;
    m_blockPackage = std::make_shared<Packages>();
    m_indexMap.clear();
}

bool DynamicBlock::_ReadVersion_1(RuvoStream& stream) {
    // Filled locally, so an incomplete read leaves `m_enable` and the current list as they were.
    Packages packages;
    const bool complete = TryRead(stream, [&] {
        // The smallest package is an id and a run count of zero, hence two integers.
        packages.resize(m_readCount(stream, 2 * RuvoStream::s_IntSize));
        for (BlockPackage& package : packages) {
            package.Load(stream);
        }
    });
    if (complete) {
        m_enable = true;
        m_blockPackage = std::make_shared<Packages>(std::move(packages));
    }
    return complete;
}

bool DynamicBlock::WriteBlockData(RuvoStream& stream) {
    stream.WriteInt(static_cast<int32_t>(m_blockPackage->size()));
    for (const BlockPackage& package : *m_blockPackage) {
        package.Save(stream);
    }
    return true;
}

void DynamicBlock::Destroy() {
    // Searches that share the old list keep it; this block only lets go of its own reference.
    _DataInitialization();
    SceneDataBlock::Destroy();
}

DynamicBlock2D::DynamicBlock2D() : DynamicBlock(PathBlockTypes::For2D().dynamicBlock, &ReadCountOrZero) {}

}  // namespace LightQz
