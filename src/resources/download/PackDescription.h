#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

class RuvoStream;

/// The content of a "pack_desc" file, which `PackageManager` reads: which resources are in which pack of the installed
/// package, and what the optional extra pack consists of. The members are in the order of a version 3 file. Version 2
/// has only the list of packs.
struct PackDescription {
    static constexpr std::string_view PACK_DESC_HEADER = "lqz_pack_desc";
    static constexpr int32_t PACK_VERSION_2 = 2, PACK_VERSION_3 = 3;

    struct Zip {
        std::string path;  // in the read-only folder, without ".zip"
        std::vector<int32_t> resIds;
    };

    /// None for a wrong header. Of an unknown version only the number is read. Throws OutOfRanceError when the file is
    /// truncated.
    static std::optional<PackDescription> Read(RuvoStream& stream);

    int32_t version = 0;
    bool bzip = false;    // `zips` is present
    bool bex = false;     // `extraResIds` is present
    bool bexpak = false;  // the game has an extra pack
    int32_t exsize = 0;   // its size in kilobytes
    int32_t nzip = 0;     // the number of its parts
    std::vector<std::string> partDigests;
    std::vector<int32_t> partSizes;
    std::vector<Zip> zips;
    std::vector<int32_t> extraResIds;
};

}  // namespace LightQz
