/*
 * Runs bytes through zlib in one direction per object, which the first `Read` or `Write` fixes for
 * good. Reading hands the rest of the memory buffer to the codec once and then draws output on
 * demand. Writing pushes the caller's bytes through a stack chunk into the memory buffer. Both
 * loop over `Step`, which makes one zlib call.
 */
#include "data/stream/ZlibBaseStreamNew.h"

#include <array>
#include <string>

namespace LightQz {

ZlibBaseStreamNew::ZlibBaseStreamNew(MemoryBuffer& stream, CompressionMode compressionMode, ZlibStreamFlavor flavor,
                                     int32_t level)
    : _stream(stream), _wantCompress(compressionMode == CompressionMode::Compress) {
    if (flavor == ZlibStreamFlavor::GZIP) {
        throw ZlibError("The GZIP is not support.");
    }
    const int window = flavor == ZlibStreamFlavor::ZLIB ? MAX_WBITS : -MAX_WBITS;  // negative means without a header
    const int result =
        _wantCompress ? deflateInit2(&_z, level, Z_DEFLATED, window, 8, Z_DEFAULT_STRATEGY) : inflateInit2(&_z, window);
    if (result != Z_OK) {
        throw ZlibError("Cannot initialize zlib:  rc=" + std::to_string(result));
    }
}

ZlibBaseStreamNew::~ZlibBaseStreamNew() {
    if (_wantCompress) {
        deflateEnd(&_z);
    } else {
        inflateEnd(&_z);
    }
}

uint32_t ZlibBaseStreamNew::Read(std::span<uint8_t> buffer) {
    if (_streamMode == StreamMode::Writer) {
        throw ZlibError("Cannot Read after Writing.");
    }
    // The input is set once. Later reads go on from where zlib left `next_in`, so the buffer's
    // memory must stay in place between reads.
    if (_streamMode == StreamMode::Undefined) {
        _streamMode = StreamMode::Reader;
        const std::span<const uint8_t> input = _stream.NextAll();
        _z.next_in = const_cast<Bytef*>(input.data());  // zlib does not modify its input
        _z.avail_in = static_cast<uInt>(input.size());
    }
    _z.next_out = buffer.data();
    _z.avail_out = static_cast<uInt>(buffer.size());
    // All input is present from the start, so compression can ask for `Z_FINISH` at once. A full
    // `buffer` pauses the codec, and the next call resumes it.
    while (_z.avail_out > 0 && Step(_wantCompress ? Z_FINISH : Z_NO_FLUSH)) {
    }
    return static_cast<uint32_t>(buffer.size()) - _z.avail_out;
}

void ZlibBaseStreamNew::Write(std::span<const uint8_t> buffer) {
    Write(buffer, Z_NO_FLUSH);
}

void ZlibBaseStreamNew::Write(std::span<const uint8_t> buffer, int flush) {
    if (_streamMode == StreamMode::Reader) {
        throw ZlibError("Cannot Write after Reading.");
    }
    _streamMode = StreamMode::Writer;
    _z.next_in = const_cast<Bytef*>(buffer.data());
    _z.avail_in = static_cast<uInt>(buffer.size());
    std::array<uint8_t, 16384> output;
    bool more = true;
    // Steps repeat while zlib returns `Z_OK`, so output larger than one 16384-byte chunk is
    // drained too.
    while (more) {
        _z.next_out = output.data();
        _z.avail_out = output.size();
        more = Step(flush);
        _stream.Write(output.data(), output.size() - _z.avail_out);
    }
}

/// Returns false at the end of the data, or if zlib needs more input or output space.
bool ZlibBaseStreamNew::Step(int flush) {
    const int result = _wantCompress ? deflate(&_z, flush) : inflate(&_z, flush);
    // `Z_BUF_ERROR` only means that this call could make no progress, so it ends the callers'
    // loops without an exception.
    if (result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR) {
        throw ZlibError(std::string(_wantCompress ? "de" : "in") + "flating:  rc=" + std::to_string(result) +
                        "  msg=" + (_z.msg != nullptr ? _z.msg : ""));
    }
    _hasReachedEnd = result == Z_STREAM_END;
    return result == Z_OK;
}

}  // namespace LightQz
