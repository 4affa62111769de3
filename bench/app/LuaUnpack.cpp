// Unpacking a Lua package of 2,000 files into memory, against decompressing the same blocks with LZ4 alone.

#include <lz4.h>
#include <unistd.h>

#include <filesystem>
#include <random>
#include <sstream>
#include <string>
#include <vector>

#include "app/startup/luapack/LuaLZ4Helper.h"
#include "app/startup/luapack/LuaPackage.h"
#include "app/startup/luapack/QuickStreamHelper.h"
#include "bench/Ratio.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"
#include "script/loader/LuaFileUtils.h"

using namespace ZUroz;

namespace {

constexpr int kFiles = 2000;

/// Between 1 and 20 KB of text that compresses about as well as Lua source.
std::string MakeScript(std::mt19937& random) {
    // Only 300 different names can occur, so they repeat within a text and give LZ4 matches to
    // find.
    const auto name = [&random] { return "field" + std::to_string(random() % 300); };
    const std::size_t size = 1000 + random() % 19000;
    std::string text;
    // Whole functions are appended, so the text ends at or a little above the drawn size of 1,000
    // to 19,999 bytes.
    while (text.size() < size) {
        text += "function View:" + name() + "(" + name() + ")\n    if self." + name() + " > " +
                std::to_string(random() % 1000) + " then\n        return " + name() + "." + name() + "\n    end\nend\n";
    }
    return text;
}

struct Block {
    std::vector<char> data;
    int size = 0;
};

/// Frees the unpacked files when it is dropped, which happens outside the measured time.
struct Unpacked {
    ~Unpacked() { LightQz::LuaFileUtils::ClearCacheData(); }
};

}  // namespace

int main() {
    const std::string folder = std::filesystem::temp_directory_path() / ("bench-lua-" + std::to_string(getpid()));
    const std::string package = folder + "/package.zip";
    runtime::Files::SetFolders(folder, folder);
    runtime::Files::MakeFolder(folder);
    const runtime::Log::Capture quiet;

    // Its default seed is fixed, so each run of the bench packs the same scripts.
    std::mt19937 random;
    const auto file = QuickStreamHelper::CreateFile(package);
    LuaPackageWriter writer(*file, kFiles);
    for (int i = 0; i < kFiles; ++i) {
        const std::string script = MakeScript(random);
        // Twenty files share a folder: files 0 to 19 go to Module0, and 1980 to 1999 to Module99.
        writer.Add("/Scripts/Modules/Module" + std::to_string(i / 20), "View" + std::to_string(i) + ".lua",
                   {reinterpret_cast<const uint8_t*>(script.data()), script.size()}, 9);
    }
    // The package is read back by its path below, so its bytes must be written out first.
    QuickStreamHelper::Flush(*file);

    std::vector<Block> blocks;
    for (LuaPackageReader reader(package); const LuaPackageEntry* entry = reader.Next();) {
        // The first four bytes of an entry's block are not passed to LZ4. The rest is copied, so
        // that it outlives the reader.
        blocks.push_back({{entry->block.begin() + 4, entry->block.end()}, static_cast<int>(entry->sourceSize)});
    }

    bool unpacked = true;
    const auto lz4Alone = [&] {
        std::vector<std::unique_ptr<char[]>> files;
        for (const Block& block : blocks) {
            // Left uninitialised, so that the floor does not pay for zeroing bytes that are
            // overwritten at once.
            files.push_back(std::make_unique_for_overwrite<char[]>(block.size));
            // LZ4 returns the number of bytes written, or a negative number on failure, so one
            // comparison catches short and corrupt blocks.
            unpacked &= LZ4_decompress_safe(block.data.data(), files.back().get(), static_cast<int>(block.data.size()),
                                            block.size) == block.size;
        }
        return files;
    };
    std::stringbuf packageBytes(runtime::Files::ReadText(package));
    const auto fromMemory = [&] {
        // An istream does not own its buffer, so the same bytes serve the next turn.
        LuaPackageReader reader(std::make_unique<std::istream>(&packageBytes));
        LuaLZ4Helper::AddToZipCache(reader);
        return Unpacked();
    };
    const auto fromFile = [&] {
        unpacked &= LuaLZ4Helper::UnpackToZipCache("bench", package);
        return Unpacked();
    };
    bool fast = WithinRatio("unpacking 2,000 Lua files in memory", 1.5, fromMemory, lz4Alone);
    // With &= the second comparison runs and prints even if the first missed its limit.
    fast &= WithinRatio("the same, with reading the package file", 2, fromFile, lz4Alone);
    runtime::Files::DeleteFolder(folder);
    return unpacked && fast ? 0 : 1;
}
