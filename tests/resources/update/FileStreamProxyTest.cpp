#include "resources/update/FileStreamProxy.h"

#include <gmock/gmock.h>

#include "kernel/core/EngineErrors.h"
#include "runtime/platform/RandomAccessFile.h"
#include "tests/support/HostFixture.h"

namespace LightQz {
namespace {

class FileStreamProxyTest : public HostFixture {
protected:
    const std::string path = writable + "/stream";
    runtime::RandomAccessFile file{path, runtime::RandomAccessFile::Access::ReadWrite};
};

TEST_F(FileStreamProxyTest, ReadsBackWhatItWritesInBothByteOrders) {
    for (const bool bigEndian : {false, true}) {
        FileStreamProxy stream(&file, bigEndian);
        stream.Reset();
        stream.WriteInt(258);
        stream.WriteDouble(0.1);
        stream.WriteString("中" + std::string(3000, 'x'));
        stream.WriteBigString("big");
        stream.WriteASCIIString("ascii");
        stream.WriteRect({1, 2, 3, 4});
        stream.WriteVectorString(std::vector<std::string>{"a", ""});
        stream.WriteShort(2);
        stream.WriteFloat(0.5f);
        stream.WriteFloat(1.5f);
        EXPECT_EQ(runtime::Files::Read(path)[bigEndian ? 2 : 1], 1);

        stream.Seek(0);
        EXPECT_EQ(stream.ReadInt(), 258);
        EXPECT_EQ(stream.ReadDouble(), 0.1);
        EXPECT_EQ(stream.ReadString(), "中" + std::string(3000, 'x'));
        EXPECT_EQ(stream.ReadBigString(), "big");
        EXPECT_EQ(stream.ReadASCIIString(), "ascii");
        EXPECT_EQ(stream.ReadRect().width, 3);
        EXPECT_THAT(stream.ReadVectorString(), testing::ElementsAre("a", ""));
        EXPECT_EQ(stream.ReadArrayFloat()[1], 1.5f);
        EXPECT_EQ(stream.GetRest(), 0);
    }
}

TEST_F(FileStreamProxyTest, RefusesLengthsThatTheFileCannotHold) {
    FileStreamProxy stream(&file, false);
    EXPECT_THROW(stream.WriteString(std::string(32768, 'x')), OutOfRanceError);
    EXPECT_EQ(stream.Length(), 0);
    stream.WriteShort(-2);
    const auto fromStart = [&]() -> FileStreamProxy& {
        stream.Seek(0);
        return stream;
    };
    EXPECT_THROW(fromStart().ReadString(), OutOfRanceError);
    EXPECT_THROW(fromStart().ReadArrayInt(), OutOfRanceError);
    EXPECT_THROW(fromStart().ReadInt(), OutOfRanceError);
    EXPECT_TRUE(fromStart().ReadVectorInt().empty());

    uint8_t two[2];
    EXPECT_EQ(fromStart().ReadWithLen(two, 3), -1);
    EXPECT_EQ(fromStart().Read(two, -2), 2);
    stream.Seek(3);
    EXPECT_EQ(stream.GetOffset(), 2);

    stream.Close();
    stream.WriteInt(1);
    EXPECT_EQ(stream.ReadInt(), -1);
    EXPECT_EQ(stream.ReadString(), "");
}

}  // namespace
}  // namespace LightQz
