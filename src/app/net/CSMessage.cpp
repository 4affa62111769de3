/*
 * Reads and writes message fields, from scalars up to lists, maps and nested messages. The
 * operations take no stream: `read` makes the given stream current and calls the subclass's
 * `reading`, while writes go to the shared outgoing buffer. Nested messages are obtained from
 * `CSMessagePool` by id and pass through `read` again, which limits their depth. Lists, arrays and
 * maps share `ForEachElement`, which checks the count against the bytes that remain. To send, the
 * buffer is emptied, filled by `write`, and handed to the main connection under the message's id.
 */
#include "app/net/CSMessage.h"

#include <algorithm>

#include "app/net/ByteSocketManager.h"
#include "app/net/CSMessagePool.h"
#include "app/net/CSRuvoStreamWarp.h"
#include "runtime/core/Errors.h"
#include "script/debug/BridgeDebuger.h"

namespace ZUroz {
namespace {

using Streams = CSRuvoStreamWarp;

/// Calls `readElement` for each element. The last one may lack fields, but none is begun after a read fell short.
template <class ReadElement>
void ForEachElement(int32_t count, const ReadElement& readElement) {
    const RuvoStreamQuick& stream = Streams::In();
    // An element is taken to need at least one byte, so 5 elements with 4 bytes left are refused
    // before the first is read. A count of 0 or less passes and runs no loop.
    if (count > 0 && static_cast<std::size_t>(count) > stream.Remaining()) {
        throw runtime::ParseError("The message is too short for " + std::to_string(count) + " elements!");
    }
    // Only short reads since this point count. With 3 elements, one in the second throws before
    // the third is begun, while one in the third goes through.
    for (const std::size_t shortReads = stream.ShortReads(); count > 0; --count) {
        if (stream.ShortReads() != shortReads) {
            ByteUtil::ThrowPastEnd();
        }
        readElement();
    }
}

int32_t NotNegative(int32_t count) {
    if (count < 0) {
        throw runtime::ParseError("The message holds the negative count " + std::to_string(count) + "!");
    }
    return count;
}

/// A negative count gives no elements.
template <class ReadElement>
auto ReadElements(int32_t count, const ReadElement& readElement) {
    // Nothing is reserved for the announced count, so the memory grows only with the elements that
    // were really read.
    std::vector<decltype(readElement())> values;
    ForEachElement(count, [&] { values.push_back(readElement()); });
    return values;
}

template <class T>
std::vector<T> ReadArray(T (*readElement)()) {
    return ReadElements(NotNegative(CSMessage::readInt()), readElement);
}

/// Reads what follows the count of a list of scalars. Its flag byte and type code are not needed.
template <class T>
std::vector<T> ReadListElements(int32_t count, T (*readElement)()) {
    // A list of 0 elements ends at its count, so reading the flag and type here would consume the
    // next field. A negative count does have them read, and then gives no elements.
    if (count != 0) {
        CSMessage::readByte();
        CSMessage::readShort();
    }
    return ReadElements(count, readElement);
}

template <class T>
std::optional<std::vector<T>> ReadList(T (*readElement)()) {
    // A null list gives nothing and an empty one gives an empty vector, so callers can tell them
    // apart. A marker other than `NONE` is not checked further.
    if (CSMessage::readShort() == SerializerType::NONE) {
        return std::nullopt;
    }
    return ReadListElements(NotNegative(CSMessage::readInt()), readElement);
}

/// Returns null if the id has no class.
std::shared_ptr<CSMessage> TryReadFields(int16_t id) {
    std::shared_ptr<CSMessage> message = CSMessagePool::Inst().F_GetMessage(id);
    if (message != nullptr) {
        message->read(Streams::In());
    }
    return message;
}

std::string UnregisteredText(int16_t id) {
    return "Message" + std::to_string(id) + "没有注册，导致无法读取";
}

/// The id -1 gives null.
std::shared_ptr<CSMessage> ReadFields(int16_t id) {
    std::shared_ptr<CSMessage> message = TryReadFields(id);
    // A null result has two causes: `NONE`, which is a valid null message, and an id without a
    // class, which is an error.
    if (message == nullptr && id != SerializerType::NONE) {
        throw runtime::ParseError(UnregisteredText(id));
    }
    return message;
}

std::shared_ptr<CSMessage> ReadIdAndFields() {
    return ReadFields(CSMessage::readShort());
}

/// Returns nothing for an id without a class, and logs it.
std::optional<std::shared_ptr<CSMessage>> TryReadIdAndFields() {
    // The result has three forms: a message, a null pointer for `NONE`, and nothing for an
    // unregistered id. `readBean` turns the last two into null, while `ReadRegisteredMessages`
    // keeps the null and skips the other.
    const int16_t id = CSMessage::readShort();
    std::shared_ptr<CSMessage> message = TryReadFields(id);
    if (message == nullptr && id != SerializerType::NONE) {
        luaBridge::BridgeDebuger::LogError(UnregisteredText(id));
        return std::nullopt;
    }
    return message;
}

// The count must not be 0, because the readers expect no flag and no type after a count of 0.
void WriteListHead(std::size_t count, int16_t elementType) {
    CSMessage::writeShort(SerializerType::ArrayList_JAVA);
    CSMessage::writeInt(static_cast<int32_t>(count));
    CSMessage::writeByte(1);  // all elements have the following type
    CSMessage::writeShort(elementType);
}

template <class Map, class WriteKey, class WriteValue>
void WriteDic(const Map* map, int16_t keyType, WriteKey writeKey, int16_t valueType, WriteValue writeValue) {
    if (map == nullptr) {
        CSMessage::writeShort(SerializerType::NONE);
        return;
    }
    CSMessage::writeShort(SerializerType::HashMap_JAVA);
    CSMessage::writeInt(static_cast<int32_t>(map->Size()));
    if (!map->Empty()) {
        // Both types are declared as shared, so they are written once here and each entry is just
        // its key and its value. An empty map ends at its count.
        CSMessage::writeByte(MessageDicContentType::kSharedKeyType | MessageDicContentType::kSharedValueType);
        CSMessage::writeShort(keyType);
        CSMessage::writeShort(valueType);
    }
    for (const auto& [key, value] : *map) {
        writeKey(key);
        writeValue(value);
    }
}

}  // namespace

void CSMessage::read(RuvoStreamQuick& buf) {
    // Each nested message calls this method again, so the limit bounds the recursion and the stack
    // that received data can use up.
    if (Streams::Reading::Depth() > kMaxMessageDepth) {
        throw runtime::ParseError("The message is nested too deep!");
    }
    // The static readers take their stream from `Streams::In()`. The scope ends even if `reading`
    // throws.
    const Streams::Reading scope(buf);
    reading();
}

void CSMessage::F_SendMsg() const {
    ByteSocketManager& sockets = *ByteSocketManager::Inst();
    // `write` appends, so whatever an earlier message left in the buffer would be sent in front of
    // these fields.
    sockets.ResetWriteProtoStreamBuffer();
    write();
    sockets.F_Send(getId(), true);
}

void CSMessage::writeInt(int32_t value) {
    Streams::Out().WriteInt(value);
}

void CSMessage::writeShort(int32_t value) {
    // The value -1 is written as 65535, whose 16 bits are -1 again in the `int16_t` of
    // `readShort`.
    Streams::Out().WriteUShort(static_cast<uint16_t>(value));
}

void CSMessage::writeByte(uint8_t value) {
    Streams::Out().WriteByte(value);
}

void CSMessage::writeBool(bool value) {
    Streams::Out().WriteBool(value);
}

void CSMessage::writeFloat(float value) {
    Streams::Out().WriteFloat(value);
}

void CSMessage::writeString(std::string_view value) {
    Streams::Out().WriteBigString(value);
}

void CSMessage::writeStringAsc(std::string_view value) {
    Streams::Out().WriteBigStringAsc(value);
}

void CSMessage::writeLong(Id value) {
    Streams::Out().WriteRuvoLong(value);
}

int32_t CSMessage::readInt() {
    return Streams::In().ReadInt();
}

int16_t CSMessage::readShort() {
    return Streams::In().ReadShort();
}

uint8_t CSMessage::readByte() {
    return Streams::In().ReadByte();
}

float CSMessage::readFloat() {
    return Streams::In().ReadFloat();
}

std::string CSMessage::readString() {
    return Streams::In().ReadBigString();
}

std::string CSMessage::readStringAsc() {
    return Streams::In().ReadBigStringAsc();
}

CSMessage::Id CSMessage::readLong() {
    return Streams::In().ReadRuvoLong();
}

std::vector<uint8_t> CSMessage::readByteArr() {
    return Streams::In().ReadByteArr();
}

void CSMessage::writeIntArray(const std::vector<int32_t>& values) {
    writeInt(static_cast<int32_t>(values.size()));
    std::ranges::for_each(values, writeInt);
}

void CSMessage::writeByteArray(const std::vector<uint8_t>& values) {
    writeInt(static_cast<int32_t>(values.size()));
    Streams::Out().WriteBytes(values);
}

void CSMessage::writeLongArray(const std::vector<Id>& values) {
    writeInt(static_cast<int32_t>(values.size()));
    std::ranges::for_each(values, writeLong);
}

std::vector<int32_t> CSMessage::readIntArray() {
    return ReadArray(readInt);
}

std::vector<uint8_t> CSMessage::readByteArray() {
    return ReadArray(readByte);
}

std::vector<int16_t> CSMessage::readShortArray() {
    return ReadArray(readShort);
}

std::vector<std::string> CSMessage::readStringArray() {
    return ReadArray(readString);
}

std::vector<CSMessage::Id> CSMessage::readLongArray() {
    return ReadArray(readLong);
}

std::vector<int32_t> CSMessage::readIntListFromArray() {
    return ReadElements(readInt(), readInt);
}

// A null collection has no count after its marker, so it is reported as 0, the same as an empty
// one. A negative count is passed on unchanged.
int32_t CSMessage::ReadMarkerAndCount() {
    return readShort() == SerializerType::NONE ? 0 : readInt();
}

void CSMessage::writeLongList(const std::vector<Id>& values) {
    if (values.empty()) {
        writeShort(SerializerType::NONE);
        return;
    }
    WriteListHead(values.size(), SerializerType::LONG_JAVA);
    std::ranges::for_each(values, writeLong);
}

std::optional<std::vector<int32_t>> CSMessage::readIntList() {
    return ReadList(readInt);
}

std::optional<std::vector<uint8_t>> CSMessage::readByteList() {
    return ReadList(readByte);
}

std::optional<std::vector<int16_t>> CSMessage::readShortList() {
    return ReadList(readShort);
}

std::optional<std::vector<std::string>> CSMessage::readStringList() {
    return ReadList(readString);
}

std::optional<std::vector<CSMessage::Id>> CSMessage::readLongList() {
    return ReadList(readLong);
}

std::vector<int32_t> CSMessage::readIntListFromList() {
    return ReadListElements(ReadMarkerAndCount(), readInt);
}

void CSMessage::writeIntIntDic(const Map<int32_t, int32_t>* map) {
    WriteDic(map, SerializerType::INT, writeInt, SerializerType::INT, writeInt);
}

void CSMessage::writeIntByteDic(const Map<int32_t, uint8_t>* map) {
    WriteDic(map, SerializerType::INT, writeInt, SerializerType::BYTE, writeByte);
}

void CSMessage::writeStringStringDic(const Map<std::string, std::string>* map) {
    WriteDic(map, SerializerType::STRING_JAVA, writeString, SerializerType::STRING_JAVA, writeString);
}

CSMessage::DicHead CSMessage::ReadDicHead() {
    const int32_t count = ReadMarkerAndCount();
    // A null or empty map has no type header, so none may be read for it.
    return count == 0 ? DicHead() : DicHead{MessageDicContentType::Read(CSMessage()), count};
}

void CSMessage::ReadEntries(const DicHead& head, const std::function<void()>& readKey,
                            const std::function<void(int16_t)>& readValue) {
    // An entry is the key's type code if `multiKeys` is set, the key, the value's type code if
    // `multiVals` is set, and the value. The key's code is dropped, because the caller has fixed
    // how keys are read. Without `multiVals`, the code from the head holds for every value.
    ForEachElement(head.count, [&] {
        if (head.multiKeys) {
            readShort();
        }
        readKey();
        readValue(head.multiVals ? readShort() : head.proId);
    });
}

void CSMessage::readIntToIntDic(Map<int32_t, int32_t>& map) {
    const DicHead head = ReadDicHead();
    // The head is read here instead of by the default argument of `ReadDic`, so that the count can
    // be tested first. A count of 100000 is still read, but 100001 leaves the map as it was.
    if (head.count > 100000) {
        luaBridge::BridgeDebuger::LogWarning("长度超过限制，两端协议有可能不匹配，消息" + std::to_string(head.proId) +
                                             "被忽略");
        return;
    }
    ReadDic(map, readInt, readInt, head);
}

void CSMessage::writeBean(const CSMessage* value) {
    // For null no id is written here, because the call below writes `NONE` in its place.
    if (value != nullptr) {
        writeShort(value->getId());
    }
    writeBeanWithoutId(value);
}

void CSMessage::writeBeanWithoutId(const CSMessage* value) {
    if (value != nullptr) {
        value->write();
    } else {
        writeShort(SerializerType::NONE);
    }
}

void CSMessage::WriteMessageList(const Messages<CSMessage>& list) {
    if (list.empty()) {
        writeShort(SerializerType::NONE);
        return;
    }
    // The head states one id for the whole list and takes it from the first element, which
    // therefore has to exist.
    if (list.front() == nullptr) {
        throw runtime::NullReferenceError("The first message of a list is null!");
    }
    WriteListHead(list.size(), list.front()->getId());
    for (const std::shared_ptr<CSMessage>& element : list) {
        writeBeanWithoutId(element.get());
    }
}

std::shared_ptr<CSMessage> CSMessage::readBean() {
    return TryReadIdAndFields().value_or(nullptr);
}

CSMessage::Messages<CSMessage> CSMessage::readMessageArray() {
    return ReadElements(readInt(), ReadIdAndFields);
}

std::optional<CSMessage::Messages<CSMessage>> CSMessage::readMessageList() {
    if (readShort() == SerializerType::NONE) {
        return std::nullopt;
    }
    return ReadMessageListElements(NotNegative(readInt()));
}

CSMessage::Messages<CSMessage> CSMessage::ReadMessageListElements(int32_t count) {
    if (count == 0) {
        return {};
    }
    // With the flag 1 the id stands once, in front of all elements, which then consist of their
    // fields alone. With another flag each element begins with its own id.
    if (readByte() != 1) {
        return ReadElements(count, ReadIdAndFields);
    }
    const int16_t sharedId = readShort();
    return ReadElements(count, [sharedId] { return ReadFields(sharedId); });
}

CSMessage::Messages<CSMessage> CSMessage::ReadRegisteredMessages() {
    Messages<CSMessage> messages;
    // `ReadElements` does not fit here, because an element may be skipped. The result can thus be
    // shorter than the count.
    ForEachElement(readInt(), [&] {
        if (auto message = TryReadIdAndFields()) {
            messages.push_back(std::move(*message));
        }
    });
    return messages;
}

std::optional<std::shared_ptr<CSMessage>> CSMessage::ReadDicMessage(int16_t id, bool skipUnregistered) {
    if (MessageDicContentType::IsNullValue(id)) {
        // This is a null message and not an empty result, so the map still receives the key, with
        // a null value.
        return std::shared_ptr<CSMessage>();
    }
    // The class is looked up before `ReadFields`, which would throw for an unregistered id and end
    // the reading of the whole map.
    if (skipUnregistered && !CSMessagePool::Inst().IsCSMessage(id)) {
        luaBridge::BridgeDebuger::LogError("消息" + std::to_string(id) + "没注册");
        return std::nullopt;
    }
    return ReadFields(id);
}

}  // namespace ZUroz
