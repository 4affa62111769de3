#pragma once

#include <cstdint>
#include <span>

#include "app/net/PoolFirstTypeCC.h"

namespace ZUroz {

class RuvoStreamQuick;
class ValuePools;

/// Walks message bodies by the schema and adds their values to the pools in wire order. Markers, counts, flags and
/// nested ids are pooled too, so that Lua can walk the pools by the same schema. The connections and the blob unpacker
/// use it, with different pools and limits.
class MessageDecoder {
public:
    /// Without a schema, every message consists of its id alone.
    MessageDecoder(const PoolFirstTypeCC* schema, RuvoStreamQuick& buf, ValuePools& pools, int32_t maxListLength)
        : schema(schema), buf(buf), pools(pools), maxListLength(maxListLength) {}

    /// Pools the id and the body at the stream's position as one message. An element count above the limit is logged
    /// and ends the message there; the result is then false. A body that cannot be decoded throws and pools nothing.
    bool Decode(int16_t id);

private:
    friend struct MessageDicContentType;
    using Kind = PoolFirstTypeCC::Kind;
    using Field = PoolFirstTypeCC::Field;

    std::span<const Field> FieldsOf(int16_t id) const;
    void SetData(std::span<const Field> fields);
    void SelectFunc(Kind kind);
    void readBean();
    void readCollection(const Field& field);
    void readArray(Kind element);
    void readList(Kind element);
    void readDic(Kind key, Kind value);
    int32_t readCount();
    int32_t readMarkerAndCount();
    template <class ReadElement>
    void Repeat(int32_t count, ReadElement readElement);

    // These pool the number and also return it.
    uint8_t readByte();
    int16_t readShort();
    int32_t readInt();

    const PoolFirstTypeCC* const schema;
    RuvoStreamQuick& buf;
    ValuePools& pools;
    const int32_t maxListLength;
    int depth = 0;
};

}  // namespace ZUroz
