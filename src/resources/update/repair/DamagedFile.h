#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace LightQz {

class ResInfo;

/// A cache file that is not the one that the catalogue describes. Every repair that starts with a load asks here
/// whether there is one, and whether an update has the right one. Main thread only.
struct DamagedFile {
    /// None if the row's file is sound, or if it cannot be read now, because it may be read the next time. If the
    /// catalogue has no digest, only `isTruncated` proves damage: the compressed content has lost its end.
    static std::optional<DamagedFile> Find(const ResInfo& row, bool isTruncated);
    /// Whether the right file has come with an update, with the first download of the base resources or with the extra
    /// pack. Any other is in the package, or is downloaded when it is needed.
    bool CameWithUpdate(ResInfo& row) const;

    bool IsMissing() const { return digest.empty(); }
    bool IsInExtraPack() const;
    /// False once the right file is there.
    bool IsStillDamaged() const;

    // The settings keep the files whose update or extra pack was installed again. If one comes back as it was, it is so
    // in the release, and another download would not help, also with a later package. The first two throw IoError.
    bool CameBackAsItWas() const;
    void NoteReinstall() const;
    /// Forgets those that came back as the catalogue describes them, because they may be damaged again.
    static void ForgetRestored();

    bool operator==(const DamagedFile&) const = default;

    int32_t id = 0, version = 0;
    std::string digest;   // Of the wrong content. Empty if the file is missing.
    int32_t package = 0;  // The version of the installed package, which decides what the next start downloads.
};

}  // namespace LightQz
