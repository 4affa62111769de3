/*
 * Writes a particle group to a stream from the outside in: the item writes its own leading values,
 * then the node tree, then the bound. Nodes and behaviours call the `Save` of their base class
 * first and then append their own fields, so the order of calls and arguments is the format.
 * Saving also changes the data, since child ids are renewed on the way and a resource choice of
 * none is cleared.
 */
#include "tools/content/ParticleGroupData.h"

#include "runtime/core/Required.h"

namespace LightQz {

using runtime::Required;

void BehaviorBillboardData::Save(RuvoStream& stream, int32_t version) {
    BehaviorBaseData::Save(stream, version);
    _useAxis.Save(stream, version);
}

void BehaviorSpriteSheetAnimationData::Save(RuvoStream& stream, int32_t version) {
    BehaviorBaseData::Save(stream, version);
    SaveRecords(stream, version, _rows, _columns, _totalEnable, _totalValue, _durationEnable,
                Required(_durationValue.get()));
    stream.WriteFloat(0);
    SaveRecords(stream, version, _phaseEnable, Required(_phaseValue.get()));
}

void TypeNodeBaseData::Save(RuvoStream& stream, int32_t version) {
    SaveRecords(stream, version, _type, _enable, _isExpand, _viewThumb, _name, _renderID);
    stream.WriteInt(static_cast<int32_t>(_childs.size()));
    for (std::size_t i = 0; i < _childs.size(); ++i) {
        TypeNodeBaseData& child = Required(_childs[i].get());
        // The id has to be set before the child is saved, because the child writes it and builds
        // the ids of its own children from it. Under a node with the id "0", the second child gets
        // "0,1" and that child's first child "0,1,0".
        child._renderID.SetValueData(_renderID.ValueData() + "," + std::to_string(i));
        child.Save(stream, version);
    }
}

void TypeRenderObjectData::Save(RuvoStream& stream, int32_t version) {
    // The base class writes the whole subtree of children here, so the remaining fields of this
    // node follow those of its descendants.
    TypeNodeBaseData::Save(stream, version);
    SaveRecords(stream, version, _distortion, _loopEnable, _loopTime, _inherRot);
    SaveEnable(stream, version);
    stream.WriteInt(0);
}

void TypeRenderObjectData::SaveEnable(RuvoStream& stream, int32_t version) {
    // Position is written before rotation, unlike in the declaration of the members.
    SaveRecords(stream, version, _tranfromEnable, _positionEnable, _rotateEnable, _scaleEnable, _colorEnable,
                _uv1Enable, _uv2Enable, _visibleEnable);
}

TypeNodeMeshData::TypeNodeMeshData(std::string name) {
    _type.SetValueData(1);
    _name.SetValueData(std::move(name));
    _billBoardEnable.SetValueData(false);
    _spriteValue._enable.SetValueData(false);
}

void TypeNodeMeshData::Save(RuvoStream& stream, int32_t version) {
    TypeRenderObjectData::Save(stream, version);
    if (_resID._name.ValueData() == "无") {
        _resID._name.SetValueData("");
        _resID._id.SetValueData(0);
    }
    SaveRecords(stream, version, _resID, _billBoardEnable, _billBoardValue, _spriteValue);
}

void TypeNodeMeshData::SaveEnable(RuvoStream& stream, int32_t version) {
    if (_resID._id.ValueData() != 0) {
        TypeRenderObjectData::SaveEnable(stream, version);
        return;
    }
    // Only the stream gets false for these three. The members keep their values, and eight
    // switches are still written.
    ValueBoolData off(false);
    SaveRecords(stream, version, _tranfromEnable, _positionEnable, _rotateEnable, _scaleEnable, off, off, off,
                _visibleEnable);
}

void GroupBoundData::Save(RuvoStream& stream, int32_t version) {
    Required(_type.get()).Save(stream, version);
}

void ParticleGroupItemData::Save(RuvoStream& stream, int32_t version) {
    stream.WriteUInt(static_cast<uint32_t>(version));
    stream.WriteString("");
    SaveRecords(stream, version, _root, _bound);
    stream.WriteInt(-1);
}

}  // namespace LightQz
