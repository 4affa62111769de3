/*
 * Restores a merge description from a stream, field by field in stored order. The root record
 * reads the version and passes it to its parts, which load their record lists through one shared
 * helper. Those lists own their records through unique pointers, while the lookup maps and the
 * vectors per group hold raw pointers to them. Destroy therefore clears the lookups before the
 * lists. Reading appends to a list, so an object that is read again needs Destroy first.
 */
#include "data/anim/MergerResourceData.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

/// Reads a count, followed by that number of records. Each takes at least `minRecordSize` bytes.
template <class Item>
static void ReadItems(RuvoStream& lf, int32_t version, uint32_t minRecordSize,
                      std::vector<std::unique_ptr<Item>>& items) {
    const int32_t count = ReadCountOrZero(lf, minRecordSize);
    for (int32_t i = 0; i < count; ++i) {
        items.push_back(std::make_unique<Item>());
        items.back()->Read(lf, version);
    }
}

void MergerFileItemBaseData::Read(RuvoStream& lf, int32_t) {
    _resName = lf.ReadString();
    _resID = lf.ReadUInt();
    _isMerger = lf.ReadBool();
}

void MergerTexBmpItemData::Read(RuvoStream& lf, int32_t version) {
    MergerFileItemBaseData::Read(lf, version);
    _saveBmpMapName = lf.ReadString();
    _uStart = lf.ReadFloat();
    _vStart = lf.ReadFloat();
    _uEnd = lf.ReadFloat();
    _vEnd = lf.ReadFloat();
}

void MergerTextureData::Read(RuvoStream& lf, int32_t version) {
    // The smallest record has 4 bytes of id, 1 of flag, 16 for four floats and 2 for each of two
    // empty strings, 25 in all.
    ReadItems(lf, version, 25, _texItems);
    for (const auto& item : _texItems) {
        _texsDic[item->_resName] = item.get();
    }
}

void MergerTextureData::Destroy() {
    _texsDic.clear();
    _texItems.clear();
}

void MergerMatItemData::Read(RuvoStream& lf, int32_t version) {
    MergerFileItemBaseData::Read(lf, version);
    _matData = lf.ReadBytes();
}

void MergerMaterialData::Read(RuvoStream& lf, int32_t version) {
    // An empty name takes 2 bytes, the id 4, the flag 1 and an empty byte block 4, which makes 11.
    ReadItems(lf, version, 11, _matItems);
    for (const auto& item : _matItems) {
        _matDic[item->_resName] = item.get();
    }
}

void MergerMaterialData::Destroy() {
    _matDic.clear();
    _matItems.clear();
}

void MergerModelItemData::Read(RuvoStream& lf, int32_t version) {
    MergerFileItemBaseData::Read(lf, version);
    _modelData = lf.ReadBytes();
}

void MergerModelData::Read(RuvoStream& lf, int32_t version) {
    ReadItems(lf, version, 11, _modelItems);
}

void MergerModelData::Destroy() {
    _modelItems.clear();
}

void MergerEffectNodeItemData::Read(RuvoStream& lf, int32_t) {
    _isMergerd = lf.ReadBool();
    _mergerIndex = lf.ReadInt();
    _renderID = lf.ReadString();
    _modelID = lf.ReadString();
    _shipMat = lf.ReadString();
    const int32_t count = ReadCountOrZero(lf, 2);
    for (int32_t i = 0; i < count; ++i) {
        _shipTexs.push_back(lf.ReadString());
    }
}

void MergerEffectNodeItemData::Destroy() {
    _shipTexs.clear();
}

void MergerNodeItemData::Read(RuvoStream& lf, int32_t version) {
    _isMerger = lf.ReadBool();
    // The flag takes 1 byte, the index 4, three empty strings 2 each and the texture count 4,
    // which makes 15.
    ReadItems(lf, version, 15, _effNodes);
}

void MergerNodeItemData::Destroy() {
    _effNodes.clear();
}

void MergerNodesData::Read(RuvoStream& lf, int32_t version) {
    ReadItems(lf, version, 5, _effNodes);
    for (const auto& group : _effNodes) {
        // Without a node there is no head to file the group under, and front() on an empty vector
        // is undefined.
        if (group->_effNodes.empty()) {
            continue;
        }
        std::vector<MergerEffectNodeItemData*> nodes;
        for (const auto& node : group->_effNodes) {
            nodes.push_back(node.get());
            _mergeredRenderS[node->_modelID] = node.get();
            _mergeredNameInfos[node->_renderID] = group->_effNodes.size() > 1;
        }
        // Refers to the string inside the node, not to the pointer vector, so it stays valid when
        // the vector is moved.
        const std::string& head = nodes.front()->_renderID;
        _mergeredHeads.push_back(head);
        _mergeredInfos[head] = std::move(nodes);
    }
    // The first number counts distinct render ids, the second counts groups, including empty ones.
    // Groups of 3, 1 and 0 nodes with distinct ids log 4 and 3.
    LDebug::Log("合并批次，原始RenderObject数量: ", static_cast<int32_t>(_mergeredNameInfos.size()),
                "\t合并后数量: " + runtime::ToText(static_cast<uint64_t>(_effNodes.size())));
}

void MergerNodesData::Destroy() {
    _mergeredInfos.clear();
    _mergeredNameInfos.clear();
    _mergeredHeads.clear();
    _mergeredRenderS.clear();
    _effNodes.clear();
}

void MergerUnMergerInfo::Read(RuvoStream& lf, int32_t) {
    for (int i = 0; i < 4; ++i) {
        lf.ReadString();
    }
}

void MergerResourceData::Read(RuvoStream& lf, int32_t) {
    _version = lf.ReadInt();
    _extFlag = lf.ReadString();
    // Dropped, but it must be consumed so that the first part starts at the right byte.
    lf.ReadString();
    for (MergerBaseData* part : std::initializer_list<MergerBaseData*>{&_srcRes, &_mergerTex, &_mergerMat,
                                                                       &_mergerModel, &_mergerNodes, &_unmergerInfo}) {
        // The parts get the version found in the stream, not the caller's argument.
        part->Read(lf, _version);
    }
}

void MergerResourceData::Destroy() {
    _mergerTex.Destroy();
    _mergerMat.Destroy();
    _mergerModel.Destroy();
    _mergerNodes.Destroy();
}

}  // namespace LightQz
