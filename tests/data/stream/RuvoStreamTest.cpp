/*
 * Tests the binary stream in which numbers, texts, lists and nested streams are stored. Expected
 * bytes are spelled out, so the tests fix the stored format and not merely that reading reverses
 * writing. A stream works in one direction, chosen when it is made, and may lose its buffer when
 * it is closed or its buffer is taken. Much of the rest is about missing data: single numbers past
 * the end are filled up silently, while blocks, texts and skips that don't fit throw. The last
 * tests cover compression, saving and the absence of allocations.
 */
#include "data/stream/RuvoStream.h"

#include <gtest/gtest.h>

#include <functional>

#include "data/stream/ZlibBaseStreamNew.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/data/RuvoLong.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"
#include "tests/support/Allocations.h"

using LightQz::MemoryBuffer;
using LightQz::RuvoStream;
using Bytes = std::vector<uint8_t>;

namespace {

// Runs the callback on an empty stream for writing and takes the buffer out of it, so a test can
// compare the exact bytes.
Bytes Written(const std::function<void(RuvoStream&)>& write, std::string_view order = RuvoStream::s_littleEndian) {
    RuvoStream stream({}, false, order);
    write(stream);
    return stream.PopBuffer().Take();
}

// The second argument makes the stream read-only.
RuvoStream Reader(Bytes bytes, std::string_view order = RuvoStream::s_littleEndian) {
    return {std::move(bytes), true, order};
}

std::string ReadText(Bytes bytes) {
    return Reader(std::move(bytes)).ReadString();
}

/// A closed read-only stream, which has no buffer.
RuvoStream Closed() {
    RuvoStream stream = Reader({1, 2, 3, 4});
    stream.Close();
    return stream;
}

}  // namespace

TEST(RuvoStream, StoresNumbersInEitherOrder) {
    const auto write = [](RuvoStream& stream) {
        stream.WriteInt(1);
        stream.WriteFloat(1.0f);
        stream.WriteDouble(1.0);
        // Values that are too large lose their high bits: 70000 is stored as 70000 - 65536 = 4464,
        // or 0x1170, and 300 in one byte as 300 - 256 = 44, or 0x2C.
        stream.WriteShortByInt(70000);
        stream.WriteOneByteByInt(300);
        stream.WriteBool(true);
        stream.WriteUShort(0xFFFE);
    };
    const Bytes little = {1, 0, 0, 0, 0, 0, 0x80, 0x3F, 0, 0, 0, 0, 0, 0, 0xF0, 0x3F, 0x70, 0x11, 0x2C, 1, 0xFE, 0xFF};
    const Bytes big = {0, 0, 0, 1, 0x3F, 0x80, 0, 0, 0x3F, 0xF0, 0, 0, 0, 0, 0, 0, 0x11, 0x70, 0x2C, 1, 0xFF, 0xFE};
    EXPECT_EQ(Written(write), little);
    EXPECT_EQ(Written(write, "bigEndian"), big);
    // The name of the order is compared exactly. With a capital B it is not recognised and the
    // little-endian order is used.
    EXPECT_EQ(Written(write, "BigEndian"), little);
    for (const auto& [bytes, order] : {std::pair(little, "littleEndian"), std::pair(big, "bigEndian")}) {
        RuvoStream stream = Reader(bytes, order);
        EXPECT_EQ(stream.ReadInt(), 1);
        EXPECT_EQ(stream.ReadFloat(), 1.0f);
        EXPECT_EQ(stream.ReadDouble(), 1.0);
        EXPECT_EQ(stream.ReadShort(), 4464);
        EXPECT_EQ(stream.ReadOneByte(), 0x2C);
        EXPECT_TRUE(stream.ReadBool());
        EXPECT_EQ(stream.ReadUShort(), 0xFFFE);
        EXPECT_EQ(stream.GetRest(), 0u);
    }
    // Not just 1 counts as true.
    EXPECT_TRUE(Reader({2}).ReadBool());

    const Bytes id = {2, 0, 0, 0, 1, 0, 0, 0};  // the high word first
    EXPECT_EQ(Written([](RuvoStream& stream) { stream.WriteRuvoLong({1, 2}); }), id);
    EXPECT_EQ(Reader(id).ReadRuvoLong(), LightQz::RuvoLong(1, 2));
}

TEST(RuvoStream, GroupsKeepTheOrderOfTheirMembers) {
    const Bytes bytes = Written([](RuvoStream& stream) {
        for (const float value : {1.0f, 2.0f, 3.0f, 4.0f}) {
            stream.WriteFloat(value);
        }
    });
    // Each reader gets its own copy of the bytes and starts at the first one, so smaller groups
    // simply take fewer of the four numbers.
    EXPECT_EQ(Reader(bytes).ReadVector2(), (runtime::Vec2{1, 2}));
    EXPECT_EQ(Reader(bytes).ReadVector3(), (runtime::Vec3{1, 2, 3}));
    EXPECT_EQ(Reader(bytes).ReadVector4(), (runtime::Vec4{1, 2, 3, 4}));
    EXPECT_EQ(Reader(bytes).ReadQuaternion(), (runtime::Quat{1, 2, 3, 4}));
    EXPECT_EQ(Reader(bytes).ReadRect(), (runtime::Rect{1, 2, 3, 4}));
    EXPECT_EQ(Reader(bytes).ReadNativeColor(), (runtime::Color{1, 2, 3, 4}));
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteRect({1, 2, 3, 4}); }), bytes);
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteQuaternion({1, 2, 3, 4}); }), bytes);
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteNativeColor({1, 2, 3, 4}); }), bytes);
}

TEST(RuvoStream, RefusesTheWrongDirection) {
    RuvoStream reader = Reader({1, 2, 3, 4}), writer({}, false);
    writer.WriteInt(5);
    // Back at the start there are four bytes ahead, so the refusals below come from the direction
    // and not from a lack of data.
    writer.Seek(0);
    EXPECT_THROW(reader.WriteInt(1), LightQz::IOErrorUnAllowWrite);
    // The text is also too long to be stored. The direction is checked first, otherwise this would
    // be an OutOfRanceError.
    EXPECT_THROW(reader.WriteString(std::string(40000, 'a')), LightQz::IOErrorUnAllowWrite);
    EXPECT_THROW(writer.ReadInt(), LightQz::IOErrorUnAllowRead);
    EXPECT_THROW(writer.ReadString(), LightQz::IOErrorUnAllowRead);
    EXPECT_THROW(writer.ReadStream(), LightQz::IOErrorUnAllowRead);
    // A refused call leaves the position where it was.
    EXPECT_EQ(reader.GetOffset(), 0);
    EXPECT_EQ(writer.GetOffset(), 0);
    // The direction moves along with the stream, and it is still enforced after the stream has
    // been closed.
    RuvoStream moved = std::move(writer);
    EXPECT_THROW(moved.ReadInt(), LightQz::IOErrorUnAllowRead);
    moved.Close();
    EXPECT_THROW(moved.ReadInt(), LightQz::IOErrorUnAllowRead);
}

TEST(RuvoStream, WithoutABufferReadsNeutralValuesAndIgnoresWrites) {
    RuvoStream stream = Closed();
    // Closing twice is allowed.
    stream.Close();
    EXPECT_TRUE(stream.IsInvalild());
    EXPECT_EQ(stream.GetBuffer(), nullptr);
    EXPECT_EQ(stream.ReadOneByte(), 0);
    EXPECT_FALSE(stream.ReadBool());
    // Without a buffer the signed numbers read as -1 and the unsigned ones as 0. The vector below
    // consists of floats and gives -1 for each member.
    EXPECT_EQ(stream.ReadShort(), -1);
    EXPECT_EQ(stream.ReadUShort(), 0);
    EXPECT_EQ(stream.ReadInt(), -1);
    EXPECT_EQ(stream.ReadUInt(), 0u);
    EXPECT_EQ(stream.ReadVector2(), (runtime::Vec2{-1, -1}));
    EXPECT_EQ(stream.ReadString(), "");
    EXPECT_EQ(stream.ReadLine(), std::nullopt);
    EXPECT_TRUE(stream.ReadVectorInt().empty());
    EXPECT_FALSE(stream.ReadArrayInt());
    // ReadStream still returns a usable stream here, whereas ReadBytes returns one without a
    // buffer.
    EXPECT_FALSE(stream.ReadStream().IsInvalild());
    EXPECT_TRUE(stream.ReadBytes().IsInvalild());
    uint8_t byte = 7;
    // A count of -2 means everything that is left, and without a buffer this gives -1. A definite
    // count can't be met and throws.
    EXPECT_EQ(stream.Read({&byte, 1}, -2), -1);
    EXPECT_THROW(stream.Read({&byte, 1}, 1), LightQz::OutOfRanceError);

    RuvoStream writer({}, false);
    writer.WriteInt(1);
    // Taking the buffer leaves the writer without one. What is written afterwards is dropped, and
    // the length stays 0.
    EXPECT_EQ(writer.PopBuffer().Length(), 4u);
    writer.WriteInt(2);
    writer.WriteVectorInt(std::vector<int32_t>{3});
    EXPECT_EQ(writer.Length(), 0u);
}

TEST(RuvoStream, ReadsBlocksOnlyWhole) {
    RuvoStream stream = Reader({1, 2, 3, 4, 5});
    Bytes ten(10, 9), four(4);
    // Five bytes are there, so asking for ten throws instead of delivering a part.
    EXPECT_THROW(stream.Read(ten, 10), LightQz::OutOfRanceError);
    // An empty target or a count of zero gives -1 here, while ReadWithLen below returns 0 for a
    // count of zero.
    EXPECT_EQ(stream.Read({}, 1), -1);
    EXPECT_EQ(stream.Read(ten, 0), -1);
    EXPECT_EQ(stream.ReadWithLen(four, 8), -1);
    EXPECT_EQ(stream.ReadWithLen(four, 0), 0);
    // The stream has five bytes, but the target has room for four. This is an error of the caller
    // and not of the data, hence the other exception.
    EXPECT_THROW(stream.Read(four, 5), runtime::ArgumentError);
    EXPECT_THROW(stream.Read(four, -1), runtime::ArgumentError);
    EXPECT_EQ(stream.GetOffset(), 0);
    // None of the calls above moved the position, so the special count of -2 still delivers all
    // five bytes. The rest of the target stays untouched.
    EXPECT_EQ(stream.Read(ten, -2), 5);
    EXPECT_EQ(ten, (Bytes{1, 2, 3, 4, 5, 9, 9, 9, 9, 9}));
}

TEST(RuvoStream, NumbersPastTheEndAreNoError) {
    RuvoStream stream = Reader({1, 2, 3});
    // The position stops at the end, at 3 and not at 4, so the remaining size can't become
    // negative.
    stream.ReadInt();
    EXPECT_EQ(stream.GetOffset(), 3);
    EXPECT_NO_THROW(stream.ReadDouble());
    EXPECT_EQ(stream.GetRest(), 0u);
    // The count is 3 but there is data for one number. The other two are read past the end and
    // become 0.
    EXPECT_EQ(Reader({3, 0, 5, 0, 0, 0}).ReadVectorInt(), (std::vector<int32_t>{5, 0, 0}));
}

TEST(RuvoStream, SkipsOnlyWhatIsThere) {
    RuvoStream stream = Reader({1, 2, 3});
    stream.Skip(2);
    // Unlike reading a number, skipping past the end throws. The position is kept, so the third
    // byte can still be read.
    EXPECT_THROW(stream.Skip(2), LightQz::OutOfRanceError);
    EXPECT_THROW(stream.Skip(-1), LightQz::OutOfRanceError);
    EXPECT_EQ(stream.ReadOneByte(), 3);
}

TEST(RuvoStream, SeeksWithinItsLength) {
    RuvoStream stream({}, false);
    stream.WriteInt(-1);
    // Writing at an earlier position replaces bytes and does not insert any. The second of four
    // 0xFF bytes becomes 0, and the position moves on to 2.
    stream.Seek(1);
    stream.WriteOneByte(0);
    EXPECT_EQ(stream.GetOffset(), 2);
    // A position beyond the length is ignored, and a negative one throws. The length itself, here
    // 4, is allowed, and writing there extends the stream.
    stream.Seek(5);
    EXPECT_EQ(stream.GetOffset(), 2);
    EXPECT_THROW(stream.Seek(-1), runtime::ArgumentError);
    stream.Seek(4);
    stream.WriteOneByte(7);
    const std::span<uint8_t> bytes = stream.GetByteBuffer();
    EXPECT_EQ(Bytes(bytes.begin(), bytes.end()), (Bytes{0xFF, 0, 0xFF, 0xFF, 7}));
    stream.Reset();
    EXPECT_EQ(stream.Length(), 0u);
}

TEST(RuvoStream, StoresTexts) {
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteString(""); }), (Bytes{0, 0}));
    // The length counts bytes, not characters: this one character takes three.
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteString("中"); }), (Bytes{3, 0, 0xE4, 0xB8, 0xAD}));
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteBigString("a"); }), (Bytes{1, 0, 0, 0, 'a'}));
    // A character outside ASCII becomes a single question mark, however many bytes it had, and the
    // length is counted after the replacement.
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteASCIIString("a中"); }), (Bytes{2, 0, 'a', '?'}));
    // The line break is stored and counted in the length, and ReadLine removes it again.
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteLine("a"); }), (Bytes{2, 0, 'a', '\n'}));
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteMultiBytes("ab"); }), (Bytes{'a', 'b'}));
    EXPECT_EQ(Reader({1, 0, 0, 0, 'a'}).ReadBigString(), "a");
    EXPECT_EQ(Reader({2, 0, 'a', 0xE9}).ReadASCIIString(), "a?");
    EXPECT_EQ(Reader({2, 0, 'a', '\n'}).ReadLine(), "a");
    // An empty text still takes the two bytes of its length, while a missing text takes no space
    // at all.
    EXPECT_EQ(RuvoStream::StringInFileSize(""), 2u);
    EXPECT_EQ(RuvoStream::StringInFileSize("abc"), 5u);
    EXPECT_EQ(RuvoStream::StringInFileSize(std::nullopt), 0u);
}

TEST(RuvoStream, DecodesAnyBytes) {
    EXPECT_EQ(ReadText({0, 0}), "");
    EXPECT_EQ(ReadText({3, 0, 0xE4, 0xB8, 0xAD}), "中");
    EXPECT_EQ(ReadText({2, 0, 0xC3, 0xA9}), "\u00E9");
    EXPECT_EQ(ReadText({1, 0, 0xA9}), "\u00A9");                    // an unexpected continuation byte
    // Characters are cut to 16 bits: 0x1F600 becomes 0xF600.
    EXPECT_EQ(ReadText({4, 0, 0xF0, 0x9F, 0x98, 0x80}), "\uF600");  // the low 16 bits of U+1F600
    // The two bytes carry the bits 1 and 1, which makes 1 * 64 + 1 = 65, the letter A.
    EXPECT_EQ(ReadText({2, 0, 0xC1, 0x81}), "A");                   // an overlong encoding
    // The lower six bits of the second byte are used whatever the upper two are: 3 * 64 + 0x28 =
    // 0xE8. The letter after it is decoded normally.
    EXPECT_EQ(ReadText({3, 0, 0xC3, 0x28, 'a'}),
              "\u00E8"
              "a");                                                        // the second byte is not checked
    EXPECT_EQ(ReadText({6, 0, 0xFC, 0x80, 0x80, 0x80, 0x81, 0x81}), "A");  // a six-byte sequence
    // The third byte of the sequence is missing. The two bytes that are there become one
    // replacement character.
    EXPECT_EQ(ReadText({3, 0, 'a', 0xE4, 0xB8}), "a\uFFFD");               // truncated
}

TEST(RuvoStream, TextsAndListsBeyondTheirCountFail) {
    // A text has to be there in full. Ten bytes are announced and four follow, so nothing is
    // filled up as it would be for a number.
    EXPECT_THROW(ReadText({10, 0, 1, 2, 3, 4}), LightQz::OutOfRanceError);
    EXPECT_THROW(ReadText({0xFF, 0xFF, 1}), LightQz::OutOfRanceError);
    EXPECT_THROW(Reader({0xFF, 0xFF, 0xFF, 0xFF, 1}).ReadBigString(), LightQz::OutOfRanceError);
    // 32768 is one more than the largest signed 16-bit number, so the length of a text and the
    // count of a list both fail to fit.
    EXPECT_THROW(Written([](RuvoStream& s) { s.WriteString(std::string(32768, 'a')); }), LightQz::OutOfRanceError);
    EXPECT_THROW(Written([](RuvoStream& s) { s.WriteVectorInt(std::vector<int32_t>(32768)); }),
                 LightQz::OutOfRanceError);
}

TEST(RuvoStream, StoresListsAndArrays) {
    // Lists and arrays share one format: a two-byte count followed by the elements.
    const Bytes ints = {2, 0, 5, 0, 0, 0, 0xFF, 0xFF, 0xFF, 0xFF};
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteVectorInt(std::vector<int32_t>{5, -1}); }), ints);
    EXPECT_EQ(Written([](RuvoStream& s) { s.WriteArrayInt({5, -1}); }), ints);
    EXPECT_EQ(Reader(ints).ReadVectorInt(), (std::vector<int32_t>{5, -1}));
    EXPECT_EQ(Reader(ints).ReadArrayInt()[1], -1);
    EXPECT_EQ(Written([](RuvoStream& s) {
                  s.WriteVectorString(std::vector<std::string>{"a", "bc"});
              }),
              (Bytes{2, 0, 1, 0, 'a', 2, 0, 'b', 'c'}));
    EXPECT_EQ(Reader({2, 0, 1, 0, 'a', 2, 0, 'b', 'c'}).ReadVectorString(), (std::vector<std::string>{"a", "bc"}));

    // The same two bytes stand for a count of -1. A list is then empty, but an array can't be made
    // with that length and throws.
    EXPECT_TRUE(Reader({0xFF, 0xFF}).ReadVectorInt().empty());
    EXPECT_THROW(Reader({0xFF, 0xFF}).ReadArrayInt(), runtime::ArgumentError);
    // A count of zero gives an array that exists and is empty, which differs from a null array.
    // Writing a null array throws.
    const LightQz::Array<int32_t> empty = Reader({0, 0}).ReadArrayInt();
    EXPECT_TRUE(empty);
    EXPECT_EQ(empty.Length(), 0);
    EXPECT_THROW(Written([](RuvoStream& s) { s.WriteArrayInt(nullptr); }), runtime::NullReferenceError);
}

TEST(RuvoStream, StreamsWithinAStream) {
    RuvoStream inner = Reader({1, 2, 3});
    // The position is moved on purpose: the whole inner stream is written, including the byte
    // already read.
    inner.ReadOneByte();
    const Bytes stored = {3, 0, 0, 0, 1, 2, 3};
    // WriteBytes leaves the position of the inner stream alone, while WriteStream moves it to the
    // end. The contents stored are the same.
    EXPECT_EQ(Written([&](RuvoStream& s) { s.WriteBytes(inner); }), stored);
    EXPECT_EQ(inner.GetOffset(), 1);
    EXPECT_EQ(Written([&](RuvoStream& s) { s.WriteStream(inner); }), stored);
    EXPECT_EQ(inner.GetOffset(), 3);
    // The copy runs from the argument into the stream the method is called on.
    EXPECT_EQ(Written([&](RuvoStream& s) { s.CopyTo(inner); }), (Bytes{1, 2, 3}));
    EXPECT_EQ(Written([&](RuvoStream& s) {
                  s.WriteInt(7);
                  // A stream can be copied into itself. The contents it had before the call are
                  // appended once.
                  s.CopyTo(s);
              }),
              (Bytes{7, 0, 0, 0, 7, 0, 0, 0}));

    // The length is read in the order of the outer stream, here big-endian: four bytes for the
    // length and three of contents leave one. The inner stream does not take over that order. Its
    // bytes 1, 0 give 1, where big-endian would give 256.
    RuvoStream outer = Reader({0, 0, 0, 3, 1, 0, 0, 9}, "bigEndian");
    RuvoStream read = outer.ReadStream();
    EXPECT_EQ(outer.GetRest(), 1u);
    EXPECT_EQ(read.Length(), 3u);
    EXPECT_EQ(read.ReadShort(), 1);
    // ReadStream insists on the full contents, but ReadBytes pads what is missing, as the next
    // test shows. A negative length is an error for both.
    EXPECT_THROW(Reader({4, 0, 0, 0, 1, 2, 3}).ReadStream(), LightQz::OutOfRanceError);
    EXPECT_THROW(Reader({0, 0, 0, 0x80}).ReadStream(), runtime::ArgumentError);
    EXPECT_THROW(Reader({0, 0, 0, 0x80}).ReadBytes(), runtime::ArgumentError);
}

TEST(RuvoStream, PadsWhatIsMissingOfAnInnerStream) {
    RuvoStream inner = Reader({8, 0, 0, 0, 1, 2, 3}).ReadBytes();
    EXPECT_EQ(inner.Length(), 8u);
    // The first number takes the three bytes that exist and one zero of the padding.
    EXPECT_EQ(inner.ReadInt(), 0x030201);
    EXPECT_EQ(inner.ReadInt(), 0);
    EXPECT_EQ(inner.GetRest(), 0u);
    const std::span<uint8_t> all = inner.GetByteBuffer();
    EXPECT_EQ(Bytes(all.begin(), all.end()), (Bytes{1, 2, 3, 0, 0, 0, 0, 0}));

    // A huge length does not allocate memory: single reads return zeros, and reading a large block throws.
    RuvoStream huge = Reader({0xFF, 0xFF, 0xFF, 0x7F, 9}).ReadBytes();
    EXPECT_EQ(huge.Length(), 0x7FFFFFFFu);
    EXPECT_EQ(huge.ReadInt(), 9);
    // The position may lie far behind the real data, as long as it is within the announced length.
    huge.Seek(0x7FFFFFFE);
    EXPECT_EQ(huge.ReadOneByte(), 0);
    EXPECT_EQ(huge.GetRest(), 0u);
    EXPECT_THROW(huge.GetByteBuffer(), LightQz::OutOfRanceError);
    huge.Seek(1);
    // From position 1 this block would end before the announced length, so it is refused because
    // the data is not there and not because it crosses the end.
    EXPECT_THROW(huge.ReadNumString(0x7FFFFFF0), LightQz::OutOfRanceError);
}

TEST(RuvoStream, CompressesItsContentsInPlace) {
    std::string text;
    for (int i = 0; i < 20000; ++i) {
        // Numbers from 0 to 999 written as digits repeat enough to shrink to less than half, and
        // the largest product, about 158 million, still fits into an int.
        text += std::to_string(i * 7919 % 1000);
    }
    const Bytes plain(text.begin(), text.end());
    for (const char* name : {"", "zlib", "deflate", "Zlib"}) {
        SCOPED_TRACE(name);
        // An empty name means zlib. Names are compared exactly, so Zlib with a capital letter is
        // not recognised and is handled like deflate.
        const bool zlib = name == std::string_view() || name == std::string_view("zlib");
        RuvoStream stream(plain, false);
        // The position must not matter: the whole contents are compressed, not just what follows
        // byte 5.
        stream.Seek(5);
        stream.CompressFromFunctionNameNew(name);
        EXPECT_LT(stream.Length(), plain.size() / 2);
        // The zlib format starts with a header whose first byte is usually 0x78, while plain
        // deflate data has no such header.
        EXPECT_EQ(stream.GetByteBuffer()[0] == 0x78, zlib);
        // The two methods leave the position at different places: at the start after zlib, at the
        // end after deflate.
        EXPECT_EQ(stream.GetOffset(), zlib ? 0 : static_cast<int32_t>(stream.Length()));

        RuvoStream reader(stream.PopBuffer(), true);
        // The second argument limits the size of the result. One byte too few throws and leaves
        // the compressed contents as they were, so the next call on the same reader succeeds.
        EXPECT_THROW(reader.UncompressFromFunctionNameNew(name, plain.size() - 1), LightQz::ZlibError);
        reader.UncompressFromFunctionNameNew(name, plain.size());
        EXPECT_EQ(reader.GetOffset(), 0);
        EXPECT_EQ(reader.PopBuffer().Take(), plain);
    }
}

TEST(RuvoStream, KeepsItsContentsWhenCompressionFails) {
    for (const char* name : {"zlib", "deflate"}) {
        RuvoStream stream = Reader({0xFF, 0xFF, 0xFF, 0xFF});
        EXPECT_THROW(stream.UncompressFromFunctionNameNew(name), LightQz::ZlibError);
        EXPECT_EQ(stream.Length(), 4u);
    }
    RuvoStream stream = Reader({1, 2, 3, 4});
    // Compressing counts as writing and is refused for a reader. Both the contents and the
    // position survive, as the number read next shows.
    EXPECT_THROW(stream.CompressFromFunctionNameNew("deflate"), LightQz::IOErrorUnAllowWrite);
    EXPECT_EQ(stream.ReadInt(), 0x04030201);
}

TEST(RuvoStream, SavesTheWholeBuffer) {
    const std::string folder = runtime::Files::PersistentFolder() + "/streams";
    RuvoStream stream({}, false);
    stream.WriteInt(1);
    // SaveToCompressed throws while nothing has been saved to this folder yet, and works further
    // down, after SaveTo has written a file there. The failure must not leave compressed contents
    // in the stream.
    EXPECT_THROW(stream.SaveToCompressed(folder + "/a"), runtime::IoError);
    EXPECT_EQ(stream.Length(), 4u);
    // With true as the second argument the call reports success without writing a file.
    EXPECT_TRUE(stream.SaveTo(folder + "/a", true));
    EXPECT_FALSE(runtime::Files::Exists(folder + "/a"));
    EXPECT_TRUE(stream.SaveTo(folder + "/a"));
    EXPECT_EQ(runtime::Files::Read(folder + "/a"), (Bytes{1, 0, 0, 0}));

    stream.SaveToCompressed(folder + "/b");
    RuvoStream back(runtime::Files::Read(folder + "/b"), true);
    back.UncompressFromZip();
    EXPECT_EQ(back.ReadInt(), 1);

    const runtime::Log::Capture log;
    stream.Close();
    // Saving a closed stream returns false and logs two lines. The file saved earlier is not
    // touched.
    EXPECT_FALSE(stream.SaveTo(folder + "/a"));
    EXPECT_TRUE(log.Contains("RuvoStream write file error @ SaveTo()"));
    EXPECT_EQ(log.Lines().size(), 2u);
    EXPECT_EQ(runtime::Files::Read(folder + "/a"), (Bytes{1, 0, 0, 0}));
}

TEST(RuvoStream, ReadsWithoutAllocating) {
    RuvoStream stream = Reader(Bytes(100, 1)), big = Reader(Bytes(100, 1), "bigEndian");
    // The counter starts after both streams have been made, because their buffers do allocate. The
    // four reads take 4 + 8 + 1 + 16 = 29 of the 100 bytes, so no read runs past the end, and both
    // byte orders are covered.
    const Allocations allocations;
    for (RuvoStream* each : {&stream, &big}) {
        each->ReadInt();
        each->ReadDouble();
        each->ReadBool();
        each->ReadVector4();
    }
    EXPECT_EQ(allocations.Count(), 0);
}
