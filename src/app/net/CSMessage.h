#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "app/net/SerializerType.h"
#include "kernel/data/RuvoLong.h"
#include "runtime/core/OrderedMap.h"

namespace ZUroz {

class RuvoStreamQuick;

/// Base class of the few messages that C++ handles itself, instead of passing their values to Lua. A subclass lists its
/// fields in `reading` and `writing` with the operations below, and is registered with `CSMessagePool`. Messages are
/// read on a receive thread and written on the main thread.
class CSMessage {
public:
    using Id = LightQz::RuvoLong;
    template <class Key, class Value>
    using Map = runtime::OrderedMap<Key, Value>;
    /// A list of messages. Any element may be null, and so is one that was received with a class other than T.
    template <class T>
    using Messages = std::vector<std::shared_ptr<T>>;

    virtual ~CSMessage() = default;

    /// The id as a signed 16-bit value.
    virtual int16_t getId() const { return 0; }
    /// Reads the fields from the stream's position. Throws when the data is malformed.
    void read(RuvoStreamQuick& buf);
    /// Appends the fields to the shared outgoing buffer.
    void write() const { writing(); }
    /// Sends the message on the main connection. It replaces the content of the shared outgoing buffer.
    void F_SendMsg() const;

    // Scalars.
    static void writeInt(int32_t value);
    static void writeShort(int32_t value);  // the low 16 bits
    static void writeByte(uint8_t value);
    static void writeBool(bool value);
    static void writeFloat(float value);
    static void writeString(std::string_view value);
    static void writeStringAsc(std::string_view value);
    static void writeLong(Id value);
    static int32_t readInt();
    static int16_t readShort();
    static uint8_t readByte();
    static bool readBool() { return readByte() != 0; }
    static float readFloat();
    static std::string readString();
    static std::string readStringAsc();
    static Id readLong();
    static std::vector<uint8_t> readByteArr();

    // Arrays: the count, then the elements. Every reader of a collection throws ParseError for a count that the
    // remaining bytes cannot hold. A negative count throws too, unless it is said to give an empty result.
    static void writeIntArray(const std::vector<int32_t>& values);
    static void writeIntList2Array(const std::vector<int32_t>& values) { writeIntArray(values); }
    static void writeByteArray(const std::vector<uint8_t>& values);
    static void writeLongArray(const std::vector<Id>& values);
    static std::vector<int32_t> readIntArray();
    static std::vector<int32_t> readIntListFromArray();  // empty for a negative count
    static std::vector<uint8_t> readByteArray();
    static std::vector<int16_t> readShortArray();
    static std::vector<std::string> readStringArray();
    static std::vector<Id> readLongArray();

    // Lists: a marker and the count; unless that is 0, a flag byte, the element type and the elements.
    static void writeLongList(const std::vector<Id>& values);  // an empty list is written as a null one
    static std::optional<std::vector<int32_t>> readIntList();
    static std::vector<int32_t> readIntListFromList();  // empty for a null list and for a negative count
    static std::optional<std::vector<int16_t>> readShortList();
    static std::optional<std::vector<std::string>> readStringList();
    static std::optional<std::vector<uint8_t>> readByteList();
    static std::optional<std::vector<Id>> readLongList();

    // Maps: a marker and the count; unless that is 0, a `MessageDicContentType` and the entries. The readers add to a
    // `Map` of the types that they name. A 64-bit id is stored as its `ToLong`.
    static void writeIntIntDic(const Map<int32_t, int32_t>* map);
    static void writeIntByteDic(const Map<int32_t, uint8_t>* map);
    static void writeStringStringDic(const Map<std::string, std::string>* map);
    /// Logs a warning and reads no entry if there are more than 100000.
    static void readIntToIntDic(Map<int32_t, int32_t>& map);
    static void readIntToShortDic(auto& map) { ReadDic(map, readInt, readShort); }
    static void readIntToBoolDic(auto& map) { ReadDic(map, readInt, readBool); }
    static void readIntToStringDic(auto& map) { ReadDic(map, readInt, readString); }
    static void readIntToLongDic(auto& map) { ReadDic(map, readInt, ReadLongValue); }
    static void readIntToByteDic(auto& map) { ReadDic(map, readInt, readByte); }
    static void readShortToIntDic(auto& map) { ReadDic(map, readShort, readInt); }
    static void readShortToShortDic(auto& map) { ReadDic(map, readShort, readShort); }
    static void readShortToStringDic(auto& map) { ReadDic(map, readShort, readString); }
    static void readShortToLongDic(auto& map) { ReadDic(map, readShort, ReadLongValue); }
    static void readShortToByteDic(auto& map) { ReadDic(map, readShort, readByte); }
    static void readStringToIntDic(auto& map) { ReadDic(map, readString, readInt); }
    static void readStringToShortDic(auto& map) { ReadDic(map, readString, readShort); }
    static void readStringToStringDic(auto& map) { ReadDic(map, readString, readString); }
    static void readStringToLongDic(auto& map) { ReadDic(map, readString, ReadLongValue); }
    static void readStringToByteDic(auto& map) { ReadDic(map, readString, readByte); }
    static void readByteToIntDic(auto& map) { ReadDic(map, readByte, readInt); }
    static void readByteToShortDic(auto& map) { ReadDic(map, readByte, readShort); }
    static void readByteToStringDic(auto& map) { ReadDic(map, readByte, readString); }
    static void readByteToLongDic(auto& map) { ReadDic(map, readByte, ReadLongValue); }
    static void readByteToByteDic(auto& map) { ReadDic(map, readByte, readByte); }
    static void readLongToIntDic(auto& map) { ReadDic(map, ReadLongValue, readInt); }
    static void readLongToShortDic(auto& map) { ReadDic(map, ReadLongValue, readShort); }
    static void readLongToStringDic(auto& map) { ReadDic(map, ReadLongValue, readString); }
    static void readLongToLongDic(auto& map) { ReadDic(map, ReadLongValue, ReadLongValue); }
    static void readLongToByteDic(auto& map) { ReadDic(map, ReadLongValue, readByte); }

    // Nested messages: the id, or -1 for null, then the fields. An id without a registered class throws, unless it is
    // said to be logged.
    static void writeBean(const CSMessage* value);
    static void writeBeanWithoutId(const CSMessage* value);
    /// An unregistered id is logged and gives null.
    static std::shared_ptr<CSMessage> readBean();
    static Messages<CSMessage> readMessageArray();  // empty for a negative count
    static std::optional<Messages<CSMessage>> readMessageList();

    template <class T>
    static void writeArray(const Messages<T>& list) {
        writeInt(static_cast<int32_t>(list.size()));
        for (const std::shared_ptr<T>& element : list) {
            writeBean(element.get());
        }
    }
    /// All elements must be of one class.
    template <class T>
    static void writeList(const Messages<T>& list) {
        WriteMessageList({list.begin(), list.end()});
    }
    /// Appends the elements of a message list.
    template <class T>
    static void readMessageList2List(Messages<T>& list) {
        Append(list, ReadMessageListElements(ReadMarkerAndCount()));
    }
    /// Appends the elements of a message array. An unregistered id is logged and skipped.
    template <class T>
    static void readMsgTemplateList(Messages<T>& list) {
        Append(list, ReadRegisteredMessages());
    }
    /// An unregistered id is logged and skipped.
    template <class T>
    static void readIntToMessageDic(Map<int32_t, std::shared_ptr<T>>& map) {
        ReadMessageDic(map, readInt, true);
    }
    template <class T>
    static void readShortToMessageDic(Map<int16_t, std::shared_ptr<T>>& map) {
        ReadMessageDic(map, readShort, false);
    }
    template <class T>
    static void readByteToMessageDic(Map<uint8_t, std::shared_ptr<T>>& map) {
        ReadMessageDic(map, readByte, false);
    }
    template <class T>
    static void readStringToMessageDic(Map<std::string, std::shared_ptr<T>>& map) {
        ReadMessageDic(map, readString, false);
    }
    template <class T>
    static void readLongToMessageDic(Map<int64_t, std::shared_ptr<T>>& map) {
        ReadMessageDic(map, ReadLongValue, false);
    }

protected:
    virtual void writing() const {}
    virtual void reading() {}

private:
    /// The count and the header of a map.
    struct DicHead : MessageDicContentType {
        int32_t count = 0;
    };

    static int64_t ReadLongValue() { return readLong().ToLong(); }
    static int32_t ReadMarkerAndCount();
    static DicHead ReadDicHead();
    /// `readValue` receives the type code of the value.
    static void ReadEntries(const DicHead& head, const std::function<void()>& readKey,
                            const std::function<void(int16_t)>& readValue);
    template <class Key, class Value>
    static void ReadDic(Map<Key, Value>& map, Key (*readKey)(), Value (*readValue)(),
                        const DicHead& head = ReadDicHead()) {
        Key key{};
        ReadEntries(
            head, [&] { key = readKey(); }, [&](int16_t) { map.Set(key, readValue()); });
    }

    static void WriteMessageList(const Messages<CSMessage>& list);
    static Messages<CSMessage> ReadMessageListElements(int32_t count);
    static Messages<CSMessage> ReadRegisteredMessages();
    /// Returns nothing for a value that is skipped.
    static std::optional<std::shared_ptr<CSMessage>> ReadDicMessage(int16_t id, bool skipUnregistered);

    template <class T>
    static void Append(Messages<T>& list, const Messages<CSMessage>& elements) {
        for (const std::shared_ptr<CSMessage>& element : elements) {
            list.push_back(std::dynamic_pointer_cast<T>(element));
        }
    }
    template <class Key, class T>
    static void ReadMessageDic(Map<Key, std::shared_ptr<T>>& map, Key (*readKey)(), bool skipUnregistered) {
        Key key{};
        ReadEntries(
            ReadDicHead(), [&] { key = readKey(); },
            [&](int16_t id) {
                if (const auto value = ReadDicMessage(id, skipUnregistered)) {
                    map.Set(key, std::dynamic_pointer_cast<T>(*value));
                }
            });
    }
};

}  // namespace ZUroz
