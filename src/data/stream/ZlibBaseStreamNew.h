#pragma once

#include <zlib.h>

#include <cstdint>
#include <span>

#include "data/stream/MemoryBuffer.h"
#include "runtime/core/Errors.h"

namespace LightQz {

/// The formats by the numbers of the documents that describe them.
enum class ZlibStreamFlavor { ZLIB = 1950, DEFLATE = 1951, GZIP = 1952 };
enum class CompressionMode { Compress, Decompress };

class ZlibError : public runtime::Error {
public:
    using Error::Error;
};

/// Drives zlib over a memory buffer, piece by piece: reading takes the buffer's bytes through the codec, writing puts
/// what comes out of the codec into the buffer. One object serves one direction and one run of data.
class ZlibBaseStreamNew {
public:
    /// The buffer must outlive this object, which works from its position on. `level` is zlib's, by default its own
    /// choice. Gzip throws ZlibError.
    ZlibBaseStreamNew(MemoryBuffer& stream, CompressionMode compressionMode, ZlibStreamFlavor flavor,
                      int32_t level = Z_DEFAULT_COMPRESSION);
    ~ZlibBaseStreamNew();
    ZlibBaseStreamNew(const ZlibBaseStreamNew&) = delete;
    ZlibBaseStreamNew& operator=(const ZlibBaseStreamNew&) = delete;

    /// Fills `buffer` as far as the data goes; 0 at its end. Data that is cut short just ends.
    uint32_t Read(std::span<uint8_t> buffer);
    void Write(std::span<const uint8_t> buffer);
    /// Writes what the codec still holds; compressed data is complete only then.
    void Finish() { Write({}, Z_FINISH); }

private:
    enum class StreamMode { Writer, Reader, Undefined };

    void Write(std::span<const uint8_t> buffer, int flush);
    bool Step(int flush);

    MemoryBuffer& _stream;
    const bool _wantCompress;
    StreamMode _streamMode = StreamMode::Undefined;
    z_stream _z{};
};

}  // namespace LightQz
