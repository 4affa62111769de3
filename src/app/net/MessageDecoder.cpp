#include "app/net/MessageDecoder.h"

#include "app/net/RuvoStreamQuick.h"
#include "app/net/SerializerType.h"
#include "app/net/ValuePools.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"

namespace ZUroz {
namespace {

/// Unwinds the decoder from a collection whose count is above the limit.
struct TooManyElements {};

}  // namespace

inline uint8_t MessageDecoder::readByte() {
    const uint8_t value = buf.ReadByte();
    pools.IntListAdd(value);
    return value;
}

inline int16_t MessageDecoder::readShort() {
    const int16_t value = buf.ReadShort();
    pools.IntListAdd(value);
    return value;
}

inline int32_t MessageDecoder::readInt() {
    const int32_t value = buf.ReadInt();
    pools.IntListAdd(value);
    return value;
}

/// Tests one bit for each kind, the most common first. A switch would become an indirect jump, which the processor
/// predicts far worse.
inline void MessageDecoder::SelectFunc(Kind kind) {
    const auto is = [kind](Kind wanted) { return (static_cast<unsigned>(kind) & static_cast<unsigned>(wanted)) != 0; };
    if (is(Kind::Int)) {
        readInt();
    } else if (is(Kind::Long)) {
        const LightQz::RuvoLong value = buf.ReadRuvoLong();
        pools.UIntListAdd(value.high());
        pools.UIntListAdd(value._low);
    } else if (is(Kind::Float)) {
        pools.FloatListAdd(buf.ReadFloat());
    } else if (is(Kind::Short)) {
        readShort();
    } else if (is(Kind::Byte)) {
        readByte();
    } else if (is(Kind::String)) {
        pools.StringListAdd(buf.ReadBigStringByte());
    } else if (is(Kind::Message)) {
        readBean();
    }
}

// Decode, readBean and readCollection have all their reads inlined, because a call costs as much as reading a value.
[[gnu::flatten]] bool MessageDecoder::Decode(int16_t id) {
    bool complete = true;
    depth = 0;
    try {
        pools.IntListAdd(id);
        SetData(FieldsOf(id));
    } catch (const TooManyElements&) {
        runtime::Log::Error("数组长度超过" + std::to_string(maxListLength) + ",检查下是不是协议不匹配了");
        complete = false;
    } catch (...) {
        pools.DiscardUnfinishedMessage();
        throw;
    }
    pools.UpdatePoolDataLengthList();
    return complete;
}

inline std::span<const MessageDecoder::Field> MessageDecoder::FieldsOf(int16_t id) const {
    return schema != nullptr ? schema->FieldsOf(id) : std::span<const Field>();
}

inline void MessageDecoder::SetData(std::span<const Field> fields) {
    if (depth++ > kMaxMessageDepth) {
        throw runtime::ParseError("The message is nested too deep!");
    }
    for (const Field& field : fields) {
        if (field.kind <= Kind::Message) {
            SelectFunc(field.kind);
        } else {
            readCollection(field);
        }
    }
    --depth;
}

[[gnu::flatten, gnu::noinline]] void MessageDecoder::readBean() {
    if (const int16_t id = readShort(); id != SerializerType::NONE) {
        SetData(FieldsOf(id));
    }
}

/// A missing scalar field reads as 0, but a collection that is cut short fails the message.
[[gnu::flatten, gnu::noinline]] void MessageDecoder::readCollection(const Field& field) {
    const std::size_t shortReads = buf.ShortReads();
    switch (field.kind) {
        case Kind::Array: readArray(field.element); break;
        case Kind::List: readList(field.element); break;
        default: readDic(field.key, field.element); break;
    }
    if (buf.ShortReads() != shortReads) {
        ByteUtil::ThrowPastEnd();
    }
}

/// Stops at the first element that is cut short or takes no bytes, so the work is bounded by the data, not the count.
template <class ReadElement>
void MessageDecoder::Repeat(int32_t count, ReadElement readElement) {
    const std::size_t shortReads = buf.ShortReads();
    for (; count > 0 && buf.ShortReads() == shortReads; --count) {
        const std::size_t start = buf.Position();
        readElement();
        if (buf.Position() == start) {
            break;
        }
    }
}

int32_t MessageDecoder::readCount() {
    const int32_t count = readInt();
    if (count > maxListLength) {
        throw TooManyElements();
    }
    return count;
}

/// A null list or map has no count.
int32_t MessageDecoder::readMarkerAndCount() {
    return readShort() == SerializerType::NONE ? 0 : readCount();
}

void MessageDecoder::readArray(Kind element) {
    Repeat(readCount(), [&] { SelectFunc(element); });
}

void MessageDecoder::readList(Kind element) {
    const int32_t count = readMarkerAndCount();
    if (count == 0) {
        return;
    }
    const bool sharedType = readByte() == 1;
    if (element != Kind::Message) {
        readShort();
        Repeat(count, [&] { SelectFunc(element); });
    } else if (sharedType) {
        const std::span<const Field> fields = FieldsOf(readShort());
        Repeat(count, [&] { SetData(fields); });
    } else {
        Repeat(count, [&] { SetData(FieldsOf(readShort())); });
    }
}

void MessageDecoder::readDic(Kind key, Kind value) {
    const int32_t count = readMarkerAndCount();
    if (count == 0) {
        return;
    }
    const MessageDicContentType header = MessageDicContentType::Read(*this);
    Repeat(count, [&] {
        if (header.multiKeys) {
            readShort();
        }
        SelectFunc(key);
        const int16_t valueId = header.multiVals ? readShort() : header.proId;
        if (value != Kind::Message) {
            SelectFunc(value);
        } else if (!MessageDicContentType::IsNullValue(valueId)) {
            SetData(FieldsOf(valueId));
        }
    });
}

}  // namespace ZUroz
