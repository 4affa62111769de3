#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

#include "data/stream/RuvoStream.h"
#include "kernel/core/LeakTracker.h"

// The small records of which the records in ParticleGroupData.h consist.

namespace LightQz {

/// A record of the particle editor's export format. `version` is passed down unchanged.
class BaseData : public LeakTracker {
public:
    virtual void Save(RuvoStream& /*stream*/, int32_t /*version*/) {}
    virtual void Read(RuvoStream& /*stream*/, int32_t /*version*/) {}
};

/// One value in the stream's own encoding.
template <class T, auto WriteValue, auto ReadValue>
class PlainValueData final : public BaseData {
public:
    explicit PlainValueData(T value = {}) : _value(std::move(value)) {}

    const T& ValueData() const { return _value; }
    void SetValueData(T value) { _value = std::move(value); }
    void Save(RuvoStream& stream, int32_t /*version*/) override { (stream.*WriteValue)(_value); }
    void Read(RuvoStream& stream, int32_t /*version*/) override { _value = (stream.*ReadValue)(); }

private:
    T _value;
};
using ValueIntData = PlainValueData<int32_t, &RuvoStream::WriteInt, &RuvoStream::ReadInt>;
using ValueUIntData = PlainValueData<uint32_t, &RuvoStream::WriteUInt, &RuvoStream::ReadUInt>;
using ValueBoolData = PlainValueData<bool, &RuvoStream::WriteBool, &RuvoStream::ReadBool>;
using ValueFloatData = PlainValueData<float, &RuvoStream::WriteFloat, &RuvoStream::ReadFloat>;
using ValueStringData = PlainValueData<std::string, &RuvoStream::WriteString, &RuvoStream::ReadString>;

/// Saves the records one after the other.
template <class... Records>
void SaveRecords(RuvoStream& stream, int32_t version, Records&... records) {
    (records.Save(stream, version), ...);
}

/// Reads the records one after the other.
template <class... Records>
void ReadRecords(RuvoStream& stream, int32_t version, Records&... records) {
    (records.Read(stream, version), ...);
}

/// A reference to a resource.
class ValueResData final : public BaseData {
public:
    ValueResData(uint32_t id, std::string name) : _id(id), _name(std::move(name)) {}

    void Save(RuvoStream& stream, int32_t version) override { SaveRecords(stream, version, _id, _name, _extData); }
    void Read(RuvoStream& stream, int32_t version) override { ReadRecords(stream, version, _id, _name, _extData); }

    ValueUIntData _id;
    ValueStringData _name, _extData;
};

/// A record that begins with a word for its kind. `Read` leaves that word to the caller, who needs it to choose the
/// class.
class KindData : public BaseData {
public:
    explicit KindData(int32_t kind = 0) : _type(kind) {}

    void Save(RuvoStream& stream, int32_t version) override { _type.Save(stream, version); }

    ValueIntData _type;
};

/// A quantity of one float. The only kind is 0, a constant.
class ValueOneBaseData : public KindData {};

class ValueOneConstData final : public ValueOneBaseData {
public:
    explicit ValueOneConstData(float value) : _value(value) {}

    float ValueData() const { return _value.ValueData(); }
    void SetValueData(float value) { _value.SetValueData(value); }
    void Save(RuvoStream& stream, int32_t version) override { SaveRecords(stream, version, _type, _value); }
    void Read(RuvoStream& stream, int32_t version) override { _value.Read(stream, version); }

    ValueFloatData _value;
};

/// A quantity of three floats. The only kind is 0, a constant.
class ValueThreeBaseData : public KindData {};

class ValueThreeConstData final : public ValueThreeBaseData {
public:
    ValueThreeConstData(float x, float y, float z) : _x(x), _y(y), _z(z) {}

    runtime::Vec3 TransToVec3D() const { return {_x.ValueData(), _y.ValueData(), _z.ValueData()}; }
    void Save(RuvoStream& stream, int32_t version) override { SaveRecords(stream, version, _type, _x, _y, _z); }
    void Read(RuvoStream& stream, int32_t version) override { ReadRecords(stream, version, _x, _y, _z); }

    ValueFloatData _x, _y, _z;
};

}  // namespace LightQz
