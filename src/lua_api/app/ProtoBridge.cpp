// The Lua module that appends the fields of an outgoing message to the shared buffer, and reads fields from the message
// that is being decoded.

#include <algorithm>

#include "app/net/CSRuvoStreamWarp.h"
#include "runtime/core/Errors.h"
#include "runtime/lua/Module.h"

namespace luaBridge {
namespace {

using ProtoStreams = ZUroz::CSRuvoStreamWarp;
using OptionalText = std::optional<std::string_view>;

/// The bytes are given as a Lua string, so that a script cannot name memory that it does not own.
void WriteBigStringIntPtr(OptionalText addr, int32_t byteLen) {
    const std::string_view bytes = addr.value_or("");
    const auto count = static_cast<std::size_t>(std::max(byteLen, 0));
    if (count > bytes.size()) {
        throw runtime::ArgumentError("The string has fewer than " + std::to_string(count) + " bytes!");
    }
    ProtoStreams::Out().WriteBigString(bytes.substr(0, count));
}

const runtime::lua::Module kProtoBridgeModule =
    runtime::lua::Module("luaBridge.utils.ProtoBridge")
        .Function("WriteOneByte", [](uint8_t value) { ProtoStreams::Out().WriteByte(value); })
        .Function("WriteOneByteByUInt", [](uint8_t value) { ProtoStreams::Out().WriteByte(value); })
        .Function("WriteBool", [](bool value) { ProtoStreams::Out().WriteBool(value); })
        .Function("WriteShort", [](int16_t value) { ProtoStreams::Out().WriteShort(value); })
        .Function("WriteInt", [](int32_t value) { ProtoStreams::Out().WriteInt(value); })
        .Function("WriteFloat", [](float value) { ProtoStreams::Out().WriteFloat(value); })
        .Function("WriteBigString", [](OptionalText text) { ProtoStreams::Out().WriteBigString(text.value_or("")); })
        .Function("WriteBigStringAsc",
                  [](OptionalText text) { ProtoStreams::Out().WriteBigStringAsc(text.value_or("")); })
        // (text, byteCount)
        .Function("WriteBigStringIntPtr", &WriteBigStringIntPtr)
        // A 64-bit number, as its low and its high half.
        .Function("WriteRuvoLong",
                  [](uint32_t low, uint32_t high) { ProtoStreams::Out().WriteRuvoLong(LightQz::RuvoLong(low, high)); })
        .Function("ReadOneByte", [] { return ProtoStreams::In().ReadByte(); })
        .Function("ReadShort", [] { return ProtoStreams::In().ReadShort(); })
        .Function("ReadInt", [] { return ProtoStreams::In().ReadInt(); })
        .Function("ReadFloat", [] { return ProtoStreams::In().ReadFloat(); })
        .Function("ReadBigString", [] { return ProtoStreams::In().ReadBigString(); })
        .Function("ReadBigStringAsc", [] { return ProtoStreams::In().ReadBigStringAsc(); })
        .Function("ReadByteArr", [] { return ProtoStreams::In().ReadByteArr(); })
        .Function("ReadRuvoLong", [] { return ProtoStreams::In().ReadRuvoLong().ToLong(); });

}  // namespace
}  // namespace luaBridge
