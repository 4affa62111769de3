#pragma once

#include <memory>
#include <string>
#include <vector>

#include "tools/content/ParticleValueData.h"

// A particle group as the particle editor builds and exports it: a tree of render nodes and a bound. The format is the
// concatenation of the records in the order of their `Save`. A saved group cannot be read back.

namespace LightQz {

class BehaviorBaseData : public KindData {
public:
    using KindData::KindData;

    void Save(RuvoStream& stream, int32_t version) override { SaveRecords(stream, version, _type, _enable); }

    ValueBoolData _enable{true};
};

class BehaviorBillboardData final : public BehaviorBaseData {
public:
    BehaviorBillboardData() : BehaviorBaseData(4) {}

    std::unique_ptr<LeakTracker> NewEmpty() const override { return std::make_unique<BehaviorBillboardData>(); }
    void Save(RuvoStream& stream, int32_t version) override;
    /// The caller has read the kind and the switch.
    void Read(RuvoStream& stream, int32_t version) override { _useAxis.Read(stream, version); }

    ValueIntData _useAxis{-1};
};

class BehaviorSpriteSheetAnimationData final : public BehaviorBaseData {
public:
    BehaviorSpriteSheetAnimationData() : BehaviorBaseData(15) {}

    std::unique_ptr<LeakTracker> NewEmpty() const override {
        return std::make_unique<BehaviorSpriteSheetAnimationData>();
    }
    void Save(RuvoStream& stream, int32_t version) override;

    ValueIntData _rows{1}, _columns{4};
    ValueBoolData _totalEnable{false};
    ValueIntData _totalValue{999};
    ValueBoolData _durationEnable{true};
    std::unique_ptr<ValueOneBaseData> _durationValue = std::make_unique<ValueOneConstData>(1.0f);
    ValueBoolData _phaseEnable{false};
    std::unique_ptr<ValueOneBaseData> _phaseValue = std::make_unique<ValueOneConstData>(1.0f);
};

/// A node of the tree. Kind 0 is a plain node and kind 1 a mesh node.
class TypeNodeBaseData : public KindData {
public:
    /// Also sets each child's `_renderID` to its path: this node's id, a comma and the child's index.
    void Save(RuvoStream& stream, int32_t version) override;

    ValueBoolData _enable{true}, _isExpand{true}, _viewThumb{false};
    ValueStringData _name, _renderID;
    TypeNodeBaseData* _father = nullptr;  // For the editor; it is not saved.
    std::vector<std::unique_ptr<TypeNodeBaseData>> _childs;
};

class TypeRenderObjectData : public TypeNodeBaseData {
public:
    void Save(RuvoStream& stream, int32_t version) override;
    /// Saves the eight switches of what is animated.
    virtual void SaveEnable(RuvoStream& stream, int32_t version);

    ValueBoolData _distortion{false}, _loopEnable{false};
    ValueIntData _loopTime{-1};
    ValueBoolData _inherRot{true};
    ValueBoolData _tranfromEnable{true}, _rotateEnable{true}, _positionEnable{true}, _scaleEnable{true};
    ValueBoolData _colorEnable{true}, _uv1Enable{true}, _uv2Enable{true}, _visibleEnable{true};
};

class TypeNodeMeshData final : public TypeRenderObjectData {
public:
    explicit TypeNodeMeshData(std::string name);

    /// Clears a resource with the name "无", which is the editor's entry for none.
    void Save(RuvoStream& stream, int32_t version) override;
    /// Without a resource, the switches of colour and uv are saved as false.
    void SaveEnable(RuvoStream& stream, int32_t version) override;

    ValueResData _resID{0, ""};
    BehaviorBillboardData _billBoardValue;
    ValueBoolData& _billBoardEnable = _billBoardValue._enable;
    BehaviorSpriteSheetAnimationData _spriteValue;
};

class TypeNodeRootData final : public BaseData {
public:
    void Save(RuvoStream& stream, int32_t version) override { _rootNode.Save(stream, version); }

    TypeNodeMeshData _rootNode{"model"};
};

/// The shape of a bound. The only kind is 0, a sphere.
class BoundBaseData : public KindData {};

class SphereGroupData final : public BoundBaseData {
public:
    void Save(RuvoStream& stream, int32_t version) override { SaveRecords(stream, version, _type, _center, _radius); }
    /// The caller has read the kind and the centre.
    void Read(RuvoStream& stream, int32_t version) override { _radius.Read(stream, version); }

    ValueThreeConstData _center{0, 0, 0};
    ValueFloatData _radius;
};

class GroupBoundData final : public BaseData {
public:
    void Save(RuvoStream& stream, int32_t version) override;

    std::unique_ptr<BoundBaseData> _type = std::make_unique<SphereGroupData>();
};

class ParticleGroupItemData final : public BaseData {
public:
    void Save(RuvoStream& stream, int32_t version) override;

    TypeNodeRootData _root;
    GroupBoundData _bound;
};

}  // namespace LightQz
