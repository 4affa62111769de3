#pragma once

#include <zlib.h>

#include <cstdint>
#include <span>

#include "data/stream/MemoryBuffer.h"
#include "runtime/core/Errors.h"

namespace LightQz {

/// The compression formats, numbered by their RFCs.
enum class ZlibStreamFlavor { ZLIB = 1950, DEFLATE = 1951, GZIP = 1952 };
enum class CompressionMode { Compress, Decompress };

class ZlibError : public runtime::Error {
public:
    using Error::Error;
};

/// Streaming zlib codec over a memory buffer. `Read` passes the buffer's bytes through the codec, and `Write` stores
/// the codec's output in the buffer. An object handles one direction and one data stream.
class ZlibBaseStreamNew {
public:
    /// Works from the buffer's current position; the buffer must outlive this object. `level` is a zlib compression
    /// level. The gzip format throws ZlibError.
    ZlibBaseStreamNew(MemoryBuffer& stream, CompressionMode compressionMode, ZlibStreamFlavor flavor,
                      int32_t level = Z_DEFAULT_COMPRESSION);
    ~ZlibBaseStreamNew();
    ZlibBaseStreamNew(const ZlibBaseStreamNew&) = delete;
    ZlibBaseStreamNew& operator=(const ZlibBaseStreamNew&) = delete;

    /// Fills `buffer` as far as possible and returns the byte count, 0 at the end. Truncated data ends without an
    /// error.
    uint32_t Read(std::span<uint8_t> buffer);
    void Write(std::span<const uint8_t> buffer);
    /// Whether `Read` has reached the end that the compressor has marked. False at the end of truncated data.
    bool HasReachedEnd() const { return _hasReachedEnd; }
    /// Flushes the codec. Compressed data is complete only after this call.
    void Finish() { Write({}, Z_FINISH); }

private:
    enum class StreamMode { Writer, Reader, Undefined };

    void Write(std::span<const uint8_t> buffer, int flush);
    bool Step(int flush);

    MemoryBuffer& _stream;
    const bool _wantCompress;
    StreamMode _streamMode = StreamMode::Undefined;
    bool _hasReachedEnd = false;
    z_stream _z{};
};

}  // namespace LightQz
