#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace runtime {
class RandomAccessFile;
}

namespace LightQz {

class AllResinfo_Csv;
class RuvoStream;

/// One resource file of a packet.
struct PacketEntry {
    std::string name;  // Relative to the cache folder, without version and extension.
    int32_t version = 0;
    int32_t length = 0;
    std::string path;   // Of the cache file.
    int32_t resId = 0;  // 0 unless the packet lists an id for every entry.
    std::vector<std::string> olderFiles{};  // Set by `FindOlderFiles`.
};

/// Unpacks diff packets and the parts of the extra pack into the resource cache. The update channels call it on IO
/// workers; packets are unpacked one at a time. Despite their ".zip" names, both have this uncompressed layout:
///
///     string "lqz", int32 entry count
///     for each entry: string name, int32 version, int32 resource type, int32 length, the bytes
///     optional: int16 marker; only when it is 0: int32 unused, int32 count, an MD5 string or "" for each entry
///     optional, in diff packets, after the digests: int32 count, the int32 resource id of each entry
///
/// The entries go to a staging folder and are moved into the cache only when the whole packet is sound, so neither a
/// failure nor a kill damages a cache file. A wrong tag, a failed check and a name that leads out of `saveDir` are
/// logged and give false. A packet that ends early throws OutOfRanceError, and a disk error IoError.
class ChannelHelper {
public:
    /// Unpacks a diff packet and appends its entries to `installed`.
    static bool UnZipFromFile(runtime::RandomAccessFile& stream, const std::string& saveDir,
                              std::vector<PacketEntry>& installed);
    /// Unpacks a part of the extra pack. This happens while the game is played, so it pauses between files.
    static bool UnZipFromFileParallel(runtime::RandomAccessFile& stream, const std::string& saveDir);
    /// Writes the entries of a packet in memory without any check. Returns whether the tag was right.
    static bool UnZipFromStream(RuvoStream& binStream, const std::string& saveDir);

    /// Finds the cache files of the same resources with lower versions. The catalogue names only one of them. The
    /// others are of the extra pack, which has just been installed below its diff, of releases that the player has
    /// skipped, and of updates that were cut off. Called once for all parts of a diff, because it lists whole folders.
    static void FindOlderFiles(std::vector<PacketEntry>& entries);
    /// Appends the paths of the cache files that the entries replace. Main thread only, like the catalogue.
    static void CollectUnusedRes(std::span<const PacketEntry> installed, const AllResinfo_Csv& resCsv,
                                 std::vector<std::string>& vUnusedResPath);
};

}  // namespace LightQz
