// Reads data-block files. The file has blocks for two of three types, and their readers can fail.

#include "data/files/DataBlockFactory.h"
#include "data/files/DataBlockFile.h"
#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"

using namespace LightQz;

namespace {

// Registers three types, binds the factory to one file, adds the blocks, and only then lets
// Initialize read the input. A block offers one reader under number 1 and another under 2; either
// reports failure by returning false, after it has already consumed its value from the stream.
class TextBlock : public DataBlock {
public:
    using DataBlock::DataBlock;

private:
    void _VersionInitialization() override {
        _AssginReader(1, [](RuvoStream& stream) { return stream.ReadString() != "fail"; });
        // A list of two integers is accepted and one of three is rejected.
        _AssginReader(2, [](RuvoStream& stream) { return stream.ReadVectorInt().size() < 3; });
    }
    void _DataInitialization() override {}
};

class AnyFile : public DataBlockFile {
public:
    using DataBlockFile::DataBlockFile;
    // No type number is turned away here.
    bool CheckType(int32_t) const override { return true; }
};

}  // namespace

static const FuzzTarget fuzzBlockFile("BlockFile", [](std::span<const uint8_t> bytes) {
    DataBlockFactory types;
    const DBType first = types.AddType("first"), second = types.AddType("second");
    types.AddType("third");
    AnyFile file("", 1, types);
    types.Binding(&file);
    types.AddBlock(std::make_unique<TextBlock>(1, first));
    types.AddBlock(std::make_unique<TextBlock>(1, second));
    RuvoStream stream(std::vector<uint8_t>(bytes.begin(), bytes.end()), true);
    file.Initialize(stream);
    file.Lenght();
});
