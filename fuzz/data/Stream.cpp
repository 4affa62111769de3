// Calls the read operations of the binary stream in an order that the input selects.

#include <algorithm>

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"

using LightQz::RuvoStream;

// Splits the input into a header byte, up to 15 step bytes and the data, then runs the steps over
// a stream of that data. Each step picks its operation by its remainder modulo 24. The steps share
// the stream's position, so what one reads depends on those before it. Remainders 19 and 20 take
// an inner stream out of the current one and call ReadAll on it, after which the outer loop
// continues.
static void ReadAll(RuvoStream& stream, std::span<const uint8_t> steps, int depth) {
    for (const uint8_t step : steps) {
        switch (step % 24) {
            case 0: stream.ReadOneByte(); break;
            case 1: stream.ReadBool(); break;
            case 2: stream.ReadShort(); break;
            case 3: stream.ReadInt(); break;
            case 4: stream.ReadDouble(); break;
            case 5: stream.ReadString(); break;
            case 6: stream.ReadBigString(); break;
            case 7: stream.ReadASCIIString(); break;
            case 8: stream.ReadLine(); break;
            case 9: stream.ReadVector4(); break;
            case 10: stream.ReadVectorString(); break;
            case 11: stream.ReadVectorfloat(); break;
            case 12: stream.ReadVectorVec3(); break;
            case 13: stream.ReadVectorUint(); break;
            case 14: stream.ReadArrayInt(); break;
            case 15: stream.ReadArrayVec2(); break;
            case 16: stream.Seek(stream.ReadShort()); break;
            case 17: stream.UncompressFromFunctionNameNew("zlib"); break;
            case 18: stream.UncompressFromFunctionNameNew("deflate"); break;
            case 19:
            case 20:
                if (depth < 4) {
                    RuvoStream inner = step % 24 == 19 ? stream.ReadStream() : stream.ReadBytes();
                    // The inner call gets the later half of the steps, so 15 shrink to 7, 3, 1 and
                    // then 0.
                    ReadAll(inner, steps.last(steps.size() / 2), depth + 1);
                }
                break;
            case 21: stream.ReadMultiBytes(step); break;
            case 22: stream.Seek(0); break;
            default: stream.ReadUShort(); break;
        }
    }
}

static const FuzzTarget fuzzStream("Stream", [](std::span<const uint8_t> bytes) {
    // The first byte is the number of operations; one byte for each follows.
    const std::size_t count = bytes.empty() ? 0 : std::min<std::size_t>(bytes[0] % 16, bytes.size() - 1);
    // With 5 bytes and a count of 4 the data is empty; min keeps the offset in range for empty
    // input.
    const auto data = bytes.subspan(std::min(bytes.size(), count + 1));
    RuvoStream stream(std::vector<uint8_t>(data.begin(), data.end()), true,
                      !bytes.empty() && bytes[0] >= 0xF0 ? "bigEndian" : "littleEndian");
    ReadAll(stream, bytes.subspan(std::min<std::size_t>(1, bytes.size()), count), 0);
});
