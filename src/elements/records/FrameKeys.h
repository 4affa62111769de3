#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "elements/records/ElementStreamData.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// One key of a track: a time in seconds and a vector.
class FrameKeyVector_3DValueData final : public CopiedRecord<FrameKeyVector_3DValueData> {
public:
    FrameKeyVector_3DValueData() = default;
    FrameKeyVector_3DValueData(float frame, runtime::Vec3 value) : _frame(frame), _value(value) {}

    void Fields(RecordArchive& field) override;
    FrameKeyVector_3DValueData Clone() const { return *this; }
    runtime::Vec3 GetValue() const { return _value; }
    /// Sets only the time, from the first string.
    void SetValue(std::span<const std::string> datas);

    float _frame = 0;
    runtime::Vec3 _value;
};

/// A list of keys. They are played in stored order, and the id, name, loop flag and default value are only stored.
class FrameKeyVector_3DTypeData final : public CopiedRecord<FrameKeyVector_3DTypeData> {
public:
    FrameKeyVector_3DTypeData(int32_t id, std::string_view name, runtime::Vec3 defaultValue)
        : _id(id), _name(name), _defalutData(0, defaultValue) {}

    void Fields(RecordArchive& field) override;
    FrameKeyVector_3DTypeData Clone() const { return *this; }
    void SortKeyFrames();
    /// The time of the last key after `SortKeyFrames`, and -1 before.
    float maxTime() const { return _maxTime; }

    int32_t _id;
    std::string _name;
    bool _loop = false;
    FrameKeyVector_3DValueData _defalutData;
    std::vector<FrameKeyVector_3DValueData> _keyFrames;

private:
    float _maxTime = -1;
};

/// The keys of one track. Position effects play all three lists and flights turn by the first rotation key. Sounds,
/// variable-speed flights and post effects use the offset list as a curve of volumes, speeds and parameters.
class FrameKeyElementData final : public CopiedRecord<FrameKeyElementData> {
public:
    void Fields(RecordArchive& field) override;
    FrameKeyElementData Clone() const { return *this; }
    /// Whether any list has keys.
    bool IsNeedSave() const;

    FrameKeyVector_3DTypeData rotationFrame{1, "Rotation", {}};  // Euler angles in degrees
    FrameKeyVector_3DTypeData scaleFrame{2, "Scale", {1, 1, 1}};
    FrameKeyVector_3DTypeData offsetFrame{3, "Offset", {}};
};

}  // namespace LightQz
