// What the origin sends for a Lua update: the text before the first byte 0xFF is read as both of the lists, and the
// rest is the diff package.

#include <sstream>

#include "app/startup/luapack/LuaPackage.h"
#include "app/startup/luapack/LuaPackagePatch.h"
#include "fuzz/Driver.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"

static const FuzzTarget fuzzLuaDiff("LuaDiff", [](std::span<const uint8_t> bytes) {
    using namespace ZUroz;
    CLog::Dispose();  // Otherwise every malformed line is written to the log file.
    Global::ClientLog.clear();

    const std::string input(bytes.begin(), bytes.end());
    const std::string list = input.substr(0, input.find('\xFF'));
    LuaPackagePatch::ParseVersionList(list);
    const std::vector<std::string> files = LuaPackagePatch::ParseAllLuaFile(list);

    auto installed = std::make_unique<std::stringstream>();
    LuaPackageWriter(*installed, 1).Add("/a", "b", bytes.first(bytes.size() / 8));
    LuaPackageReader base(std::move(installed));
    LuaPackageReader diff(std::make_unique<std::istringstream>(input.substr(std::min(list.size() + 1, input.size()))));
    auto output = std::make_unique<std::stringstream>();
    LuaPackagePatch::Merge(base, diff, files, *output);

    LuaPackageReader merged(std::move(output));
    std::vector<uint8_t> content;
    while (const LuaPackageEntry* entry = merged.Next()) {
        entry->Decompress(content);
    }
});
