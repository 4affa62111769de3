#include "data/stream/UtilCompress.h"

#include <gtest/gtest.h>

using LightQz::CompressionMode;
using LightQz::MemoryBuffer;
using LightQz::UtilCompress;
using LightQz::ZlibBaseStreamNew;
using LightQz::ZlibError;
using LightQz::ZlibStreamFlavor;
using Bytes = std::vector<uint8_t>;

namespace {

Bytes Sample() {
    Bytes bytes;
    for (uint32_t i = 0, state = 1; i < 100000; ++i) {
        state = state * 1664525 + 1013904223;
        bytes.push_back(static_cast<uint8_t>(state >> 28));
    }
    return bytes;
}

}  // namespace

TEST(UtilCompress, InflatesWhatOthersDeflated) {
    // "hello hello" in the zlib format, stored and packed with fixed codes.
    EXPECT_EQ(
        UtilCompress::DecompressFromZlib({0x78, 0x01, 0x01, 0x02, 0x00, 0xFD, 0xFF, 'h', 'i', 0x01, 0x3B, 0x00, 0xD2}),
        (Bytes{'h', 'i'}));
    EXPECT_EQ(UtilCompress::DecompressFromZlib(UtilCompress::CompressInZlib({})), Bytes());
}

TEST(UtilCompress, TakesTheDataAloneFromItsStart) {
    const Bytes plain = Sample();
    Bytes packed = UtilCompress::CompressInZlib(plain);
    EXPECT_EQ(packed[0], 0x78);
    packed.insert(packed.end(), 50, 0xAA);
    MemoryBuffer buffer(packed);
    buffer.SetPosition(buffer.Length());
    bool isTruncated = true;
    EXPECT_EQ(
        UtilCompress::GetUncomprocessStreamFromZlib(buffer, ZlibStreamFlavor::ZLIB, plain.size(), &isTruncated).Take(),
        plain);
    EXPECT_FALSE(isTruncated);
    EXPECT_EQ(buffer.Take(), packed);
}

TEST(UtilCompress, GivesWhatThereIsOfCutData) {
    const Bytes plain = Sample();
    Bytes packed = UtilCompress::CompressInZlib(plain);
    packed.resize(packed.size() / 2);
    MemoryBuffer buffer(std::move(packed));
    bool isTruncated = false;
    const Bytes part =
        UtilCompress::GetUncomprocessStreamFromZlib(buffer, ZlibStreamFlavor::ZLIB, plain.size(), &isTruncated).Take();
    EXPECT_TRUE(isTruncated);
    EXPECT_GT(part.size(), plain.size() / 3);
    EXPECT_LT(part.size(), plain.size());
    EXPECT_TRUE(std::equal(part.begin(), part.end(), plain.begin()));
}

TEST(UtilCompress, TellsWhyItFails) {
    Bytes packed = UtilCompress::CompressInZlib(Sample());
    packed.back() ^= 1;
    try {
        UtilCompress::DecompressFromZlib(packed);
        FAIL() << "The checksum went unchecked";
    } catch (const ZlibError& error) {
        EXPECT_STREQ(error.what(), "inflating:  rc=-3  msg=incorrect data check");
    }
}

TEST(ZlibBaseStreamNew, WorksByteByByte) {
    const Bytes plain = Sample();
    MemoryBuffer packed;
    ZlibBaseStreamNew writer(packed, CompressionMode::Compress, ZlibStreamFlavor::DEFLATE);
    for (std::size_t at = 0; at < plain.size(); at += 1000) {
        writer.Write(std::span(plain).subspan(at, 1000));
    }
    writer.Finish();
    EXPECT_THROW(writer.Read(packed.Bytes()), ZlibError);

    packed.SetPosition(0);
    ZlibBaseStreamNew reader(packed, CompressionMode::Decompress, ZlibStreamFlavor::DEFLATE);
    Bytes back;
    uint8_t byte = 0;
    while (reader.Read({&byte, 1}) > 0) {
        back.push_back(byte);
    }
    EXPECT_EQ(back, plain);
    EXPECT_THROW(reader.Write(plain), ZlibError);
    EXPECT_THROW(ZlibBaseStreamNew(packed, CompressionMode::Decompress, ZlibStreamFlavor::GZIP), ZlibError);
}
