// Decoding typical server messages by the schema, against a decoder that is written by hand for the same messages. Both
// check their bounds and fill the same pools.

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "app/net/PoolFirstTypeCC.h"
#include "app/net/PoolMessageManage.h"
#include "app/net/SocketUtils.h"
#include "bench/Ratio.h"
#include "script/calls/CsCallLuaMgr.h"

using namespace ZUroz;

namespace {

constexpr int16_t kMove = 1, kChat = 2, kBag = 3, kItem = 4, kStats = 5;
// The order of each attr list must match the writes in WriteMessage and the reads in HandDecoder.
// A move, for example, is -7 for the long, three times -8 for the floats, -5 for the short and -3
// for the byte. The bag's list names message 4 as its element type.
constexpr const char* kSchema = R"([
    {"mid":1,"attr":[{"type":-7},{"type":-8},{"type":-8},{"type":-8},{"type":-5},{"type":-3}]},
    {"mid":2,"attr":[{"type":-6},{"type":-7},{"type":-18},{"type":-18}]},
    {"mid":3,"attr":[{"type":-6},{"type":-11,"vt":4}]},
    {"mid":4,"attr":[{"type":-7},{"type":-6},{"type":-5},{"type":-2}]},
    {"mid":5,"attr":[{"type":-7},{"type":-12,"kt":-6,"vt":-6}]}])";

/// Writes the id and the body of a message with varied values.
void WriteMessage(RuvoStreamQuick& out, int16_t id, uint32_t seed) {
    const LightQz::RuvoLong role(seed, 7);
    out.WriteShort(id);
    if (id == kMove) {
        out.WriteRuvoLong(role);
        for (const float value : {1.5f, 20.f, 300.25f}) {
            out.WriteFloat(value);
        }
        out.WriteShort(180);
        out.WriteByte(2);
    } else if (id == kChat) {
        out.WriteInt(3);
        out.WriteRuvoLong(role);
        out.WriteBigString("Traveller");
        out.WriteBigString(std::string(10 + seed % 50, 'x'));
    } else if (id == kBag) {
        out.WriteInt(1);
        out.WriteShort(-24);
        out.WriteInt(12);
        out.WriteByte(1);
        out.WriteShort(kItem);
        for (int i = 0; i < 12; ++i) {
            out.WriteRuvoLong(role);
            out.WriteInt(static_cast<int32_t>(seed % 100000) + i);
            out.WriteShort(99);
            out.WriteBool(true);
        }
    } else {
        out.WriteRuvoLong(role);
        out.WriteShort(-33);
        out.WriteInt(8);
        out.WriteByte(3);
        out.WriteShort(-6);
        out.WriteShort(-6);
        for (int i = 0; i < 8; ++i) {
            out.WriteInt(i);
            // The shift grows from 8 to 29, so the values shrink from up to 24 bits to 3 and their
            // encoded lengths vary.
            out.WriteInt(static_cast<int32_t>(seed >> (8 + 3 * i)));
        }
    }
}

// Walks once through the bytes and appends each field to the pool of its kind. It keeps only
// pointers into the bytes and a reference to the pools, so both must outlive it.
class HandDecoder {
public:
    HandDecoder(std::span<const uint8_t> bytes, ValuePools& pools)
        : next(bytes.data()), end(next + bytes.size()), pools(pools) {}

    // The attribute inlines the readers into this loop, so that the floor has no call overhead of
    // its own.
    [[gnu::flatten]] void DecodeAll() {
        while (next != end) {
            switch (Short()) {
                // The comma operator evaluates from left to right, which keeps the reads in stream
                // order.
                case kMove: Long(), Float(), Float(), Float(), Short(), Byte(); break;
                case kChat: Int(), Long(), String(), String(); break;
                case kBag: {
                    Int(), Short();
                    int32_t count = Int();
                    // The loop's first clause reads the two fields between the count and the
                    // items. A count of zero or less reads no items.
                    for (Byte(), Short(); count > 0; --count) {
                        Long(), Int(), Short(), Byte();
                    }
                    break;
                }
                // Whatever is not a move, a chat or a bag is read as kStats, just as WriteMessage
                // writes it.
                default: {
                    Long(), Short();
                    int32_t count = Int();
                    for (Byte(), Short(), Short(); count > 0; --count) {
                        Int(), Int();
                    }
                }
            }
            pools.UpdatePoolDataLengthList();
        }
    }

private:
    const uint8_t* Take(std::size_t count) {
        // Compares with what is left before moving, so next cannot pass the end: with 3 bytes
        // left, Take(4) throws and next stays where it was.
        if (static_cast<std::size_t>(end - next) < count) {
            throw std::out_of_range("message");
        }
        return (next += count) - count;
    }
    // Each byte gives seven bits, the lowest first, and a set top bit means that another follows.
    // The bytes 0x96 0x01 give 22 + (1 << 7) = 150, which revertSign64 then turns into the signed
    // value. The shift ends the loop after ten bytes at the latest.
    int64_t Varint() {
        uint64_t value = 0;
        for (int shift = 0; shift < 64; shift += 7) {
            const uint8_t byte = *Take(1);
            value |= uint64_t{byte & 0x7Fu} << shift;
            if (byte < 0x80) {
                break;
            }
        }
        return ByteUtil::revertSign64(value);
    }
    int32_t Pool(int32_t value) {
        pools.IntListAdd(value);
        return value;
    }
    int32_t Byte() { return Pool(*Take(1)); }
    int32_t Short() {
        const uint8_t* bytes = Take(2);
        // The high byte comes first, and the cast restores the sign: 0xFF 0xE8 is 65512, which
        // becomes -24.
        return Pool(static_cast<int16_t>(bytes[0] << 8 | bytes[1]));
    }
    int32_t Int() { return Pool(static_cast<int32_t>(Varint())); }
    void Long() {
        const int64_t value = Varint();
        // A long takes two entries of the unsigned pool, the high half before the low one.
        pools.UIntListAdd(static_cast<uint32_t>(value >> 32));
        pools.UIntListAdd(static_cast<uint32_t>(value));
    }
    void Float() {
        uint32_t bits;
        // Copied, because the position in the stream need not be aligned for a 32-bit read. The
        // swap below then turns the stream's big-endian order into that of a little-endian
        // machine.
        std::memcpy(&bits, Take(4), 4);
        pools.FloatListAdd(std::bit_cast<float>(__builtin_bswap32(bits)));
    }
    void String() {
        // A negative length becomes a huge unsigned one, which Take refuses.
        const auto length = static_cast<std::size_t>(Varint());
        pools.StringListAdd({reinterpret_cast<const char*>(Take(length)), length});
    }

    // The order matters: the constructor computes end from next, and members are initialised as
    // they are declared.
    const uint8_t *next, *const end;
    ValuePools& pools;
};

}  // namespace

int main() {
    RuvoStreamQuick stream(false, true);
    constexpr int16_t kMix[] = {kMove, kMove, kMove, kMove, kChat, kStats, kStats, kBag};
    for (uint32_t i = 0, seed = 1; i < 1000; ++i) {
        // Wraps at 32 bits. The top three bits then pick one of the eight entries of kMix, because
        // the low bits of such a generator repeat after a few steps. About half of the messages
        // are moves.
        seed = seed * 1664525 + 1013904223;
        WriteMessage(stream, kMix[seed >> 29], seed);
    }
    PoolMessageManage::SetjsonData(PoolFirstTypeCC::Parse(kSchema));

    CCSocketPoolData byHand;
    const bool met = WithinRatio(
        "Decoding 1000 messages by schema", 2,
        [&] {
            // Emptied at the start of a turn and not at its end, so that the last turn's values
            // remain for the comparison below.
            SocketUtils::poolData.Reset();
            for (stream.SetPosition(0); stream.Remaining() > 0;) {
                PoolMessageManage::read(stream, stream.ReadShort());
            }
        },
        [&] {
            byHand.Reset();
            HandDecoder(stream.GetBuffer(), byHand).DecodeAll();
        });
    const MessageColumns a = SocketUtils::poolData.Columns(), b = byHand.Columns();
    const bool same = std::ranges::equal(a.ints, b.ints) && std::ranges::equal(a.uints, b.uints) &&
                      std::ranges::equal(a.floats, b.floats) && std::ranges::equal(a.strings, b.strings);
    if (!same) {
        std::puts("The two decoders disagree.");
    }
    return met && same ? 0 : 1;
}
