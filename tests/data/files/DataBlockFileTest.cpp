/*
 * Checks how a DataBlockFile writes its blocks into numbered slots and reads them back, against
 * byte sequences spelled out by hand. A block type with a single number uses a different width for
 * each version, so that a wrong choice of reader shows in the value. The fixture registers three
 * types and passes new blocks through the factory, which puts them into the file bound to it. The
 * reading tests then feed a header and slots to the file and look at the result, the numbers and
 * the captured log. The last test covers the manager that finds block makers by name and by id.
 */
#include "data/files/DataBlockFile.h"

#include <gtest/gtest.h>

#include "data/files/DataBlockFactory.h"
#include "data/files/DataBlockFactoryManager.h"
#include "data/stream/RuvoStream.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"

using namespace LightQz;
using runtime::Log;

namespace {

/// Stores one number: version 2 as an int, version 1 as a short, and any other version as a byte.
class NumberBlock : public DataBlock {
public:
    // With newestRefused 1 a stored version 1 makes the read fail; the default of -1 lets the
    // versions 1, 2 and 5 of the tests through.
    explicit NumberBlock(const DBType& type, int32_t newestRefused = -1) : DataBlock(2, type) {
        m_abandantLowerVersion = newestRefused;
    }

    bool WriteBlockData(RuvoStream& stream) override {
        // The number is written even if the block is broken, so the file has to deal with bytes
        // that came before the failure.
        stream.WriteInt(number);
        return !broken;
    }
    void CloneTo(LeakTracker* other, bool shallow) const override {
        DataBlock::CloneTo(other, shallow);
        // A target of another type fails the cast and gets the base part alone.
        if (auto* block = dynamic_cast<NumberBlock*>(other)) {
            block->number = number;
        }
    }

    int32_t number = 0;
    bool broken = false;

protected:
    void _VersionInitialization() override {
        // Versions 1 and 2 get a reader of their own; a stored version 5, for example, ends in
        // _ReadBlockOldVersion.
        _AssginReader(1, runtime::Bind<&NumberBlock::ReadVersion1>(this));
        _AssginReader(2, runtime::Bind<&NumberBlock::ReadVersion2>(this));
    }
    // Differs from the member's initial 0, so a 7 shows that the initialization ran.
    void _DataInitialization() override { number = 7; }
    bool _ReadBlockOldVersion(RuvoStream& stream) override {
        number = stream.ReadOneByte();
        return true;
    }

private:
    bool ReadVersion1(RuvoStream& stream) {
        number = stream.ReadShort();
        return true;
    }
    bool ReadVersion2(RuvoStream& stream) {
        number = stream.ReadInt();
        return true;
    }
};

class TestFile : public DataBlockFile {
public:
    TestFile(DataBlockFactory& types, const std::string& name = "T") : DataBlockFile(name, 9, types) {
        // Blocks added to the factory from now on go to this file, until another file is bound.
        // The tests with a second TestFile rely on this.
        types.Binding(this);
    }
    // The type is the first int of a stored file, 9 in the headers below.
    bool CheckType(int32_t fileType) const override { return fileType == 9; }
};

class DataBlockFileTest : public testing::Test {
protected:
    // Has to stay the first member: the types and the file are made from it, and it must outlive
    // them.
    DataBlockFactory types;
    // The ids are 1, 2 and 3 in this order. Id 0 is the error type, which makes four slots.
    const DBType a = types.AddType("A"), b = types.AddType("B"), c = types.AddType("C");
    TestFile file{types};
    Log::Capture log;

    // Works while `file` is the one bound last; after another TestFile is made, the block would go
    // there. The returned pointer is borrowed and ends with the slot.
    NumberBlock* Add(const DBType& type, int32_t newestRefused = -1) {
        types.AddBlock(std::make_unique<NumberBlock>(type, newestRefused));
        return static_cast<NumberBlock*>(file.GetDataBlock(type));
    }
    /// Reads a file with a header of this version, an empty slot 0 and the given slots.
    bool Read(int8_t version, std::vector<uint8_t> slots, uint8_t count = 4) {
        // Type, name, version, slot count and one more int make 19 bytes; the last 0 is the empty
        // slot 0. The int after the count is 5 here and 0 in the written layout, and files with
        // either value are read.
        std::vector<uint8_t> bytes{9, 0, 0, 0, 1, 0, 'T', static_cast<uint8_t>(version), 0, 0, 0, count, 0,
                                   0, 0, 5, 0, 0, 0, 0};
        bytes.insert(bytes.end(), slots.begin(), slots.end());
        RuvoStream stream(std::move(bytes), true);
        return file.Initialize(stream);
    }
};

// The left side is taken by value, so chains such as header + Block(...) + kAbsent leave the
// constants unchanged.
std::vector<uint8_t> operator+(std::vector<uint8_t> a, const std::vector<uint8_t>& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

/// The stored form of a slot with a block.
std::vector<uint8_t> Block(uint8_t id, char name, uint8_t version, uint8_t length, const std::vector<uint8_t>& body) {
    // These are 16 bytes before the body: a 1 for a filled slot, the id, the name with its 16-bit
    // length, the version and the body's length. The length is passed apart from the body so that
    // tests can make the two disagree.
    return std::vector<uint8_t>{1, id, 0, 0, 0, 1, 0, static_cast<uint8_t>(name), version, 0, 0, 0, length, 0, 0, 0} +
           body;
}

// An empty slot is a single zero byte, without id, name or length.
const std::vector<uint8_t> kAbsent{0};

}  // namespace

TEST_F(DataBlockFileTest, WritesTheStoredLayoutAndReadsItBack) {
    // The values show byte order and sign: 0x01020304 is stored as 4, 3, 2, 1 and -2 as FE FF FF
    // FF. Type B gets no block, so that an empty slot lies between two filled ones.
    Add(a)->number = 0x01020304;
    Add(c)->number = -2;
    RuvoStream out({}, false);
    ASSERT_TRUE(file.WriteFileForRuvoStream(out));
    const std::vector<uint8_t> header{9, 0, 0, 0, 1, 0, 'T', 2, 0, 0, 0, 4, 0, 0, 0, 0, 0, 0, 0, 0};
    const std::vector<uint8_t> expected =
        header + Block(1, 'A', 2, 4, {4, 3, 2, 1}) + kAbsent + Block(3, 'C', 2, 4, {0xFE, 0xFF, 0xFF, 0xFF});
    const auto bytes = out.GetByteBuffer();
    EXPECT_EQ(std::vector<uint8_t>(bytes.begin(), bytes.end()), expected);

    // Binds itself to the factory, so the next two blocks go here and not into `file`. Reading
    // fills existing blocks, so they must be added first.
    TestFile other(types);
    types.AddBlock(std::make_unique<NumberBlock>(a));
    types.AddBlock(std::make_unique<NumberBlock>(c));
    RuvoStream in(expected, true);
    ASSERT_TRUE(other.Initialize(in));
    EXPECT_TRUE(other.IsGood());
    EXPECT_EQ(static_cast<NumberBlock*>(other.GetDataBlock(a))->number, 0x01020304);
    EXPECT_EQ(static_cast<NumberBlock*>(other.GetDataBlock(c))->number, -2);
    // 16 + 3 bytes for the header, and 8 + 3 + 4 for each block.
    EXPECT_EQ(other.Lenght(), 19 + 2 * 15);
}

TEST_F(DataBlockFileTest, ABlockThatFailsToWriteEndsTheUsableOutput) {
    Add(a);
    Add(b)->broken = true;
    Add(c);
    RuvoStream out({}, false);
    EXPECT_FALSE(file.WriteFileForRuvoStream(out));
    const auto bytes = out.GetByteBuffer();
    // If B's number had stayed in the output, or C had been written after it, the end would be 7,
    // 0, 0, 0 instead.
    const std::vector<uint8_t> last(bytes.end() - 5, bytes.end());
    EXPECT_EQ(last, (std::vector<uint8_t>{1, 0, 0, 0, 0}));  // a block without a body
}

TEST_F(DataBlockFileTest, HeadersAreChecked) {
    const auto read = [](TestFile& into, uint8_t type, char name) {
        RuvoStream stream(
            std::vector<uint8_t>{type, 0, 0, 0, 1, 0, static_cast<uint8_t>(name), 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
            true);
        const bool good = into.Initialize(stream);
        // The offset tells how far the read got: 4 is just behind the type, 19 behind the whole
        // header. The slot count is 0, so nothing follows.
        return std::pair(good, stream.GetOffset());
    };
    EXPECT_EQ(read(file, 9, 'T'), std::pair(true, 19));
    EXPECT_EQ(read(file, 8, 'T'), std::pair(false, 4));
    EXPECT_EQ(read(file, 9, 'X'), std::pair(false, 19));
    EXPECT_TRUE(file.IsGood()) << "of the last read that got past its header";
    // A file without a name of its own accepts the 'X' that the file named T has just refused.
    TestFile anyName(types, "");
    EXPECT_EQ(read(anyName, 9, 'X'), std::pair(true, 19));

    // These lie just outside the readable versions 1 and 2. Unlike the wrong type and the wrong
    // name above, a wrong version does make IsGood false.
    for (const int8_t version : {0, 3}) {
        EXPECT_FALSE(Read(version, {}));
        EXPECT_FALSE(file.IsGood());
        EXPECT_TRUE(log.Contains("datablockfile版本号错误: 版本号 - " + std::to_string(version)));
    }
}

TEST_F(DataBlockFileTest, BodiesEndWhereTheirLengthSays) {
    NumberBlock* first = Add(a);
    NumberBlock* last = Add(c);
    // Block A reads two of its five bytes, and the file has no object for block B.
    EXPECT_TRUE(Read(
        2, Block(1, 'A', 1, 5, {3, 0, 9, 9, 9}) + Block(2, 'B', 1, 2, {8, 8}) + Block(3, 'C', 1, 1, {4}) + kAbsent));
    // The version 1 reader takes two bytes, 3 and 0, and the three nines are skipped by the
    // length.
    EXPECT_EQ(first->number, 3);
    // C's body has one byte but its reader takes a short; the zero byte that follows the slot
    // completes it to 4.
    EXPECT_EQ(last->number, 4);
    EXPECT_TRUE(log.Contains("但当前工厂没有对应的Block 请检查是否出现问题 id:2"));

    // Version 1 of the file ignores the blocks' versions and lengths: the next slot starts where the reader stopped.
    EXPECT_TRUE(Read(1, Block(1, 'A', 1, 5, {30}) + kAbsent + Block(3, 'C', 1, 9, {40})));
    // The body is one byte, so the one-byte reader was used although the block says version 1.
    // Skipping by the lengths 5 and 9 would have missed the next slots.
    EXPECT_EQ(first->number, 30);
    EXPECT_EQ(last->number, 40);
}

TEST_F(DataBlockFileTest, BlocksThatCannotBeReadFailTheFile) {
    struct Case {
        const char* what;
        std::vector<uint8_t> slots;
        const char* message;
    };
    // Refuses version 1, which the first case needs. The case that is longer than the file uses
    // version 2 to get past this check.
    Add(a, 1);
    const Case cases[] = {
        {"too old", Block(1, 'A', 1, 2, {3, 0}), "读取Block出现数据异常 Block名:A"},
        {"the error type", Block(0, 'E', 2, 4, {3, 0, 0, 0}), "读取Block Header出现数据异常 Block名:E"},
        {"cut off after the name", {1, 1, 0, 0, 0, 1, 0, 'N', 2, 0, 0, 0}, "读取Block Header出现数据异常 Block名:N"},
        {"longer than the file", Block(1, 'L', 2, 200, {3, 0, 0, 0}), "读取Block出现数据异常 Block名:L"},
        {"a skipped one longer than the file", kAbsent + Block(2, 'S', 2, 200, {3}), "读取Block出现数据异常 Block名:S"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        EXPECT_FALSE(Read(2, test.slots));
        EXPECT_FALSE(file.IsGood());
        EXPECT_TRUE(log.Contains(test.message));
        // Keeps the messages of one case from answering for the next.
        log.Clear();
    }
    // The header's empty slot and these five zeros are six empty slots, so the read passes the
    // last type, 3, before the data ends. This throws instead of returning false.
    EXPECT_THROW(Read(2, {0, 0, 0, 0, 0}, 200), runtime::IndexError) << "more slots than types";
}

TEST_F(DataBlockFileTest, VersionsWithoutReaderGoToTheOldOne) {
    NumberBlock* block = Add(a);
    EXPECT_EQ(block->number, 7) << "its default";
    EXPECT_TRUE(Read(2, Block(1, 'A', 5, 1, {42}) + kAbsent + kAbsent));
    EXPECT_EQ(block->number, 42);
    EXPECT_TRUE(log.Contains("没有找到 类型为:A 版本号为:5的读取方法 使用默认方法读取"));

    DataBlockVersionReader readers;
    // 1 and 3 have the same lowest bit, so for type 15 the second reader replaces the first. 2 has
    // that bit clear and finds none.
    readers.Assign(1, 15, [](RuvoStream&) { return true; });
    readers.Assign(3, 15, [](RuvoStream&) { return false; });
    RuvoStream none({}, true);
    ASSERT_NE(readers.GetReadFunction(1, 15), nullptr);
    EXPECT_FALSE((*readers.GetReadFunction(1, 15))(none)) << "the key of type 15 keeps one bit of the version";
    EXPECT_EQ(readers.GetReadFunction(2, 15), nullptr);
}

TEST_F(DataBlockFileTest, SlotsAreFilledClonedAndEmptied) {
    Add(a)->number = 11;
    Add(b)->number = 12;
    file.Setname("original");
    TestFile copy(types, "");
    // Goes to `copy`, which was bound last. CloneTo fills the blocks that the target has and makes
    // no new ones, so A stays empty there.
    types.AddBlock(std::make_unique<NumberBlock>(b));
    file.CloneTo(&copy, true);
    // name() gives what Setname stored, GetName() the name a file was made with. The clone takes
    // over both, since `copy` started with an empty one.
    EXPECT_EQ(copy.name(), "original");
    EXPECT_EQ(copy.GetName(), "T");
    EXPECT_EQ(copy.GetDataBlock(a), nullptr);
    EXPECT_EQ(static_cast<NumberBlock*>(copy.GetDataBlock(b))->number, 12);

    file.DeleteDataBlock(a.Identity());
    // Emptying a slot that is empty already does nothing.
    file.DeleteDataBlock(a.Identity());
    EXPECT_EQ(file.GetDataBlock(a), nullptr);
    file.CreateDataBlockByDataBlock(nullptr);
    // The ids end at 3, so 4 and the -1 below lie just outside the table on either side.
    EXPECT_THROW(file.DeleteDataBlock(4), runtime::IndexError);
    EXPECT_THROW(file.GetDataBlock(DBType(-1, "")), runtime::IndexError);
    file.Destroy();
    file.Destroy();
    // B was a good index before; after Destroy the table itself is gone, and a second Destroy is
    // harmless.
    EXPECT_THROW(file.GetDataBlock(b), runtime::IndexError);
}

TEST_F(DataBlockFileTest, TablesForgetFilesThatAreGone) {
    { TestFile shortLived(types); }
    // The file bound last has ended, and the fixture's `file`, bound before it, does not take its
    // place.
    EXPECT_THROW(types.AddBlock(std::make_unique<NumberBlock>(a)), runtime::NullReferenceError);
}

TEST(DataBlockFactoryManager, KeepsTheFirstMakerOfANameAndOfAnId) {
    DataBlockFactoryManager manager;
    const CreateBlock first = [](int32_t, int32_t) -> std::unique_ptr<DataBlock> { return nullptr; };
    const CreateBlock second = [](int32_t, int32_t) { return std::make_unique<DataBlock>(1, DBType()); };
    const DBType one(1, "one"), alsoOne(1, "also one");
    manager.RegDataBlockFactory(one, first);
    // The name is new but the id is not: the name gets the second maker, while the id keeps the
    // first.
    manager.RegDataBlockFactory(alsoOne, second);
    EXPECT_EQ(manager.GetFactory("one"), first);
    EXPECT_EQ(manager.GetFactory("also one"), second);
    EXPECT_EQ(manager.GetFactoryByType(alsoOne), first);
    manager.UnRegDataBlockFactory(one);
    // Unregistering drops the maker but not the name, which still leads to id 1 until
    // UnInitSingleton.
    EXPECT_THROW(manager.GetFactory("one"), runtime::KeyError);
    EXPECT_EQ(manager.GetTrueEnum("one").Identity(), 1);
    EXPECT_FALSE(manager.GetTrueEnum("two").Legit());
    manager.UnInitSingleton();
    EXPECT_FALSE(manager.GetTrueEnum("one").Legit());
}
