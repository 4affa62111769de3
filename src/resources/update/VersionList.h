#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

/// One diff on the resource origin. Sizes are in kilobytes.
struct VersionItem {
    struct Part {
        std::string md5;
        int32_t size_kb = 0;
    };

    /// Whether the digest is that of the part, in either letter case. A mismatch is logged.
    bool CheckMD5(int32_t packet_i, std::string_view newMD5) const;

    int32_t src_v = 0;
    int32_t dest_v = 0;
    int32_t size_kb = 0;
    std::vector<Part> parts;
};

/// The text file in which the origin lists the diffs of one `UpdateChannel`. Each line is a diff, with sizes in bytes:
///
///     SOURCE DESTINATION SIZE PARTS MD5_0 SIZE_0 MD5_1 SIZE_1 ...
class VersionList {
public:
    /// The diff from `curResVersion` with the highest destination, or else the first one with the lowest source.
    /// Malformed lines are logged and skipped.
    static std::optional<VersionItem> ChooseDiff(std::string_view text, int32_t curResVersion);
};

}  // namespace LightQz
