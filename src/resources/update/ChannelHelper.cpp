/*
 * Unpacks resource packets into the cache and works out which cache files they make superfluous. A
 * packet from a file goes through a StagedPacket, which copies the entries to a staging folder,
 * checks them there by digest or length and then moves them to their final paths. A packet in
 * memory is written straight to those paths. The resulting entries can then be passed to
 * FindOlderFiles, which attaches lower versions found on the disk, and after that to
 * CollectUnusedRes, which relies on those lists and on the ids read from the packet.
 */
#include "resources/update/ChannelHelper.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <thread>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/download/MD5Checker.h"
#include "resources/update/FileStreamProxy.h"
#include "resources/update/VersionManager.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/RandomAccessFile.h"

namespace LightQz {
namespace {

using runtime::Files;
using runtime::ToText;

/// Held during every unpack, because they share the staging folder and the copy buffer.
std::mutex s_unpackLock;

template <class Stream>
bool ReadPacketTag(Stream& stream) {
    const std::string tag = stream.ReadString();
    if (tag != VersionManager::VERSION_DIFF_TAG) {
        LDebug::Error("UnZipFromStream VERSION_DIFF_TAG = ", tag);
    }
    return tag == VersionManager::VERSION_DIFF_TAG;
}

/// Reads an entry up to its content. Returns nothing if its path leads out of `saveDir`.
template <class Stream>
std::optional<PacketEntry> ReadPacketEntry(Stream& stream, const std::string& saveDir) {
    PacketEntry entry;
    entry.name = stream.ReadString();
    // One check covers the version, type and length, so a header that is cut short throws before
    // any of them is used.
    stream.CheckRest(3 * RuvoStream::s_IntSize);
    entry.version = stream.ReadInt();
    const auto type = static_cast<eResType>(stream.ReadInt());
    entry.length = stream.ReadInt();
    // For a file stream this also throws on a negative length, so Stage can rely on a length from
    // 0 up to what is left.
    stream.CheckRest(entry.length);

    // Name "ui/a" and version 12 give "ui/a_v12" followed by the extension of the type.
    // SplitCachePath takes this form apart again, so the two must change together.
    std::string fileName = (entry.name + "_v" + ToText(entry.version)).append(ResType::Type2ExtString(type, false));
    fileName.erase(0, fileName.find_first_not_of("/\\"));  // A leading separator means the folder itself.
    try {
        entry.path = Files::Inside(saveDir, fileName);
    } catch (const runtime::IoError& failure) {
        LDebug::Error(failure.what());
        return std::nullopt;
    }
    return entry;
}

/// A cache file's path without its version, and that version.
std::optional<std::pair<std::string, int32_t>> SplitCachePath(const std::string& path) {
    // The last "_v" counts, because the name itself may contain one. "a_v12.bin" gives start 3 and
    // end 5, hence version 12 and the key "a_v.bin". The extension stays in the key, so files of
    // another type do not match.
    const std::size_t mark = path.rfind("_v");
    if (mark == std::string::npos) {
        return std::nullopt;
    }
    // If the digits run to the end of the path, the search returns npos, which the minimum turns
    // into the length of the path.
    const std::size_t start = mark + 2, end = std::min(path.find_first_not_of("0123456789", start), path.size());
    const std::optional<int32_t> version = runtime::ParseInt(path.substr(start, end - start));
    return version ? std::optional(std::pair(path.substr(0, start) + path.substr(end), *version)) : std::nullopt;
}

/// One packet on its way into the cache. Whatever has not been installed is deleted with the object.
class StagedPacket {
public:
    // Full never rests. Background sleeps now and then, both while copying entries and while
    // checking digests.
    enum class Pace { Full, Background };

    StagedPacket(runtime::RandomAccessFile& file, const std::string& saveDir, Pace pace)
        : stream(&file, false), m_saveDir(saveDir), m_folder(saveDir + "/unpacking~"), m_pace(pace) {}
    // The members are destroyed after this body, so the lock is still held while the folder is
    // deleted and the next packet cannot lose its staged files. A failure is only logged, because
    // an exception must not leave a destructor.
    ~StagedPacket() {
        try {
            Files::DeleteFolder(m_folder);  // This also removes what a killed process has left.
        } catch (const runtime::IoError& failure) {
            LDebug::Warning(failure.what(), {}, {}, 2);
        }
    }

    bool ReadEntries() {
        if (!ReadPacketTag(stream)) {
            return false;
        }
        Files::MakeFolder(m_folder);
        // A count of zero or below gives a packet without entries, which still counts as read.
        for (int32_t left = stream.ReadInt(); left > 0; --left) {
            std::optional<PacketEntry> entry = ReadPacketEntry(stream, m_saveDir);
            if (!entry) {
                return false;
            }
            // Must run before the entry is added, because Stage names its file after the current
            // number of entries. That number is the index under which StagedPath finds the file
            // later.
            Stage(entry->length);
            entries.push_back(std::move(*entry));
            Rest();
        }
        return true;
    }

    /// Reads the marker, if there is one.
    bool HasDigests() { return stream.GetRest() > 0 && stream.ReadShort() == 0; }

    // Both return the description of the first mismatch, or "".
    std::string CheckDigests() {
        stream.ReadInt();
        const int32_t count = stream.ReadInt();
        if (count != std::ssize(entries)) {
            return "解压的文件MD5验证数据不完整, nMD5Count=" + ToText(count) + ",nFileCount=" + ToText(entries.size());
        }
        for (std::size_t i = 0; i < entries.size(); ++i) {
            const std::string expected = stream.ReadString();
            // An empty digest stands for an entry without a check. Both strings are then empty and
            // compare equal, and the file is not hashed.
            const std::string actual = expected.empty() ? expected : MD5Checker::CountMD5ByFile(StagedPath(i));
            if (!runtime::text::EqualNoCase(actual, expected)) {
                return "解压后的文件MD5验证不通过," + entries[i].path + ", 文件MD5=" + actual + ",正确MD5=" + expected;
            }
            Rest();
        }
        return {};
    }
    // Compares sizes only, so changed bytes in a file of the right length go unnoticed. It does
    // not touch the stream and needs no digests in the packet.
    std::string CheckLengths() const {
        for (std::size_t i = 0; i < entries.size(); ++i) {
            if (!Files::Exists(StagedPath(i))) {
                return "B包解压后的文件不存在:" + entries[i].path;
            }
            if (const int64_t length = Files::Size(StagedPath(i)); length != entries[i].length) {
                return "B包解压后的文件长度验证失败:" + entries[i].path + ", 文件长度=" + ToText(length) +
                       ",正确长度=" + ToText(entries[i].length);
            }
        }
        return {};
    }

    // Call it only after CheckDigests has succeeded, since the ids follow the last digest. If the
    // count differs from the number of entries, every id stays 0 and CollectUnusedRes skips those
    // entries.
    void ReadIds() {
        const int32_t count = stream.GetRest() > 0 ? stream.ReadInt() : 0;
        // The product is formed in 64 bits, because a damaged count such as 600000000 times four
        // bytes would overflow an int32. The check then throws before any id is read.
        stream.CheckRest(int64_t{count} * RuvoStream::s_IntSize);
        if (count == std::ssize(entries)) {
            for (PacketEntry& entry : entries) {
                entry.resId = stream.ReadInt();
            }
        }
    }

    /// After a failure the new files are deleted again. Files that were replaced stay, since they may be in use.
    /// All files are on the disk afterwards, so a power failure cannot cut a file that the stored version names.
    void Install() const {
        // A move between two syncs would make the file system commit its journal for each file.
        for (std::size_t i = 0; i < entries.size(); ++i) {
            Files::Sync(StagedPath(i));
        }
        std::vector<const std::string*> added;
        std::set<std::string> folders;
        try {
            for (std::size_t i = 0; i < entries.size(); ++i) {
                // Has to be asked before the move, after which the path exists in either case.
                const bool isNew = !Files::Exists(entries[i].path);
                Files::Move(StagedPath(i), entries[i].path);
                if (isNew) {
                    added.push_back(&entries[i].path);
                }
                // The set keeps each folder once, so it is synced a single time after all moves,
                // however many files it received.
                folders.insert(Files::Path(entries[i].path).parent_path().string());
            }
            std::ranges::for_each(folders, Files::Sync);
        } catch (const runtime::IoError&) {
            // Reached when a move or a folder sync fails. Files still in staging are removed by
            // the destructor.
            for (const std::string* path : added) {
                Files::Delete(*path);
            }
            throw;
        }
    }

    FileStreamProxy stream;
    std::vector<PacketEntry> entries;

private:
    static constexpr int32_t BUFFER_SIZE = 256 * 1024;

    std::string StagedPath(std::size_t index) const { return m_folder + "/" + ToText(index); }
    /// Copies the content of the next entry.
    void Stage(int32_t length) {
        runtime::RandomAccessFile file(StagedPath(entries.size()), runtime::RandomAccessFile::Access::ReadWrite);
        if (file.Length() > 0) {
            file.Truncate();  // A killed process has left it.
        }
        while (length > 0) {
            // A length of 614400 is copied as 262144, 262144 and 90112 bytes. The call returns the
            // full size asked for or throws, so the loop always gets nearer to its end.
            const int32_t size = stream.ReadWithLen(m_buffer, std::min(length, BUFFER_SIZE));
            file.Write(std::span(m_buffer).first(static_cast<std::size_t>(size)));
            length -= size;
        }
        file.BeginSync();
    }
    void Rest() {
        // With a setting of 3, the counter reaches 4 on the fourth file, which sleeps and starts
        // the count again.
        if (m_pace == Pace::Background && ++m_filesSinceRest > GlobalConfig::s_nSleepVerifyB) {
            m_filesSinceRest = 0;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    // A member rather than a local, so that it covers the whole life of the packet, from staging
    // to the clean-up.
    const std::scoped_lock<std::mutex> m_lock{s_unpackLock};
    const std::string m_saveDir, m_folder;
    const Pace m_pace;
    int32_t m_filesSinceRest = 0;
    static inline std::array<uint8_t, BUFFER_SIZE> m_buffer;  // Guarded by the lock.
};

}  // namespace

bool ChannelHelper::UnZipFromFile(runtime::RandomAccessFile& stream, const std::string& saveDir,
                                  std::vector<PacketEntry>& installed) {
    StagedPacket packet(stream, saveDir, StagedPacket::Pace::Full);
    if (!packet.ReadEntries()) {
        return false;
    }
    if (packet.HasDigests()) {
        if (const std::string mismatch = packet.CheckDigests(); !mismatch.empty()) {
            LDebug::Warning(mismatch, {}, {}, 2);
            return false;
        }
        packet.ReadIds();
    }
    packet.Install();
    // Runs only once Install has returned, so a packet that fails adds nothing to the caller's
    // list.
    installed.insert(installed.end(), packet.entries.begin(), packet.entries.end());
    return true;
}

bool ChannelHelper::UnZipFromFileParallel(runtime::RandomAccessFile& stream, const std::string& saveDir) {
    StagedPacket packet(stream, saveDir, StagedPacket::Pace::Background);
    if (!packet.ReadEntries()) {
        return false;
    }
    // Without digests, or with the setting switched off, the lengths are compared instead.
    const bool byDigest = packet.HasDigests() && GlobalConfig::s_bOpenMD5VerifyB;
    if (const std::string mismatch = byDigest ? packet.CheckDigests() : packet.CheckLengths(); !mismatch.empty()) {
        LDebug::Error(mismatch);
        return false;
    }
    packet.Install();
    return true;
}

bool ChannelHelper::UnZipFromStream(RuvoStream& binStream, const std::string& saveDir) {
    const std::scoped_lock lock(s_unpackLock);
    const bool tagged = ReadPacketTag(binStream);
    binStream.CheckRest(RuvoStream::s_IntSize);
    // A wrong tag does not stop the loop, it only makes the result false. Entries written before a
    // bad path stay on the disk.
    for (int32_t left = binStream.ReadInt(); left > 0; --left) {
        const std::optional<PacketEntry> entry = ReadPacketEntry(binStream, saveDir);
        if (!entry) {
            return false;
        }
        Files::WriteWithoutSync(entry->path, binStream.GetBuffer()->Next(static_cast<uint32_t>(entry->length)));
    }
    return tagged;
}

void ChannelHelper::FindOlderFiles(std::vector<PacketEntry>& entries) {
    std::map<std::string, PacketEntry*> newest;
    std::set<std::string> folders;
    for (PacketEntry& entry : entries) {
        if (const auto parts = SplitCachePath(entry.path)) {
            // The pointers lead into the caller's vector, which must not grow before the lists are
            // filled. If two entries share a key, the later one receives the older files.
            newest[parts->first] = &entry;
            folders.insert(Files::Path(entry.path).parent_path().string());
        }
    }
    for (const std::string& folder : folders) {
        for (std::string& file : Files::List(folder)) {
            const auto parts = SplitCachePath(file);
            const auto found = parts ? newest.find(parts->first) : newest.end();
            // For an entry of version 5, a file of version 3 is listed, but not the entry's own
            // file or one of version 7. The keys match only if List spells paths as the entries
            // do.
            if (found != newest.end() && parts->second < found->second->version) {
                found->second->olderFiles.push_back(std::move(file));
            }
        }
    }
}

void ChannelHelper::CollectUnusedRes(std::span<const PacketEntry> installed, const AllResinfo_Csv& resCsv,
                                     std::vector<std::string>& vUnusedResPath) {
    constexpr int32_t kLastBuiltInId = 360;
    const auto& hotfixes = GlobalConfig::s_mapResID2Version;
    for (const PacketEntry& entry : installed) {
        // Ids up to 360, and the 0 of an entry without an id, get no row and are skipped.
        const AllResinfo_Csv::Row row = entry.resId > kLastBuiltInId ? resCsv.GetResInfo(entry.resId) : nullptr;
        // The row's path must contain the entry's name, so an id that belongs to another resource
        // cannot mark that resource's file as unused.
        if (row == nullptr || row->GetShortPath().empty() ||
            row->GetShortPath().find(entry.name) == std::string::npos) {
            continue;
        }
        // The file in use is that of a hotfix if its version is higher than the row's, before and after the update.
        const int32_t* stored = hotfixes ? hotfixes->Find(entry.resId) : nullptr;
        const int32_t hotfix = stored != nullptr ? *stored : 0;
        // Row version 3 and entry version 5 differ without a hotfix, so the row's file is listed.
        // With hotfix 7 both sides are 7 and it is kept out. The rows must still be those from
        // before the update.
        if (std::max(row->m_Version, hotfix) != std::max(entry.version, hotfix)) {
            vUnusedResPath.push_back(row->GetWritablePath());
        }
        vUnusedResPath.insert(vUnusedResPath.end(), entry.olderFiles.begin(), entry.olderFiles.end());
    }
}

}  // namespace LightQz
