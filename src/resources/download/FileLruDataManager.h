#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/OrderedMap.h"

namespace LightQz {

class ResInfo;

/// One cached version of a resource.
struct FileLruSubData {
    int32_t fileSize = 0;
    uint32_t utcSecond = 0;  // of the last use
};
/// The cached versions of one resource, by version.
using FileLruData = runtime::OrderedMap<int32_t, FileLruSubData>;

/// A cached file that is planned for deletion.
struct FileVersionData {
    int32_t resid = 0;
    int32_t version = 0;
    int32_t fileSize = 0;

    friend bool operator==(const FileVersionData&, const FileVersionData&) = default;
};

/// The content of "lru_file.bytes". The layout, in the engine's binary encoding:
///
///     string "LRU", int32 total size, int32 resource count
///     for each resource: int32 id, int16 version count
///         for each version: int32 version, int32 file size, uint32 time of the last use
struct FileLruRecord {
    static constexpr std::string_view LRU_HEADER_TAG = "LRU";
    static constexpr int32_t MAX_COUNT = 8000000;

    /// A foreign or damaged file is logged and gives an empty record.
    static FileLruRecord Read(std::vector<uint8_t> bytes);
    std::vector<uint8_t> ToBytes() const;

    runtime::OrderedMap<int32_t, FileLruData> m_mapUsed;  // by resource id
    int64_t m_uTotalSize = 0;
};

/// Records which resource versions the disk cache holds and when each was last used, keeps that record in a file, and
/// chooses the files that `DiskChecker` deletes. Choosing a file removes it from the record. Until the file has been
/// loaded nothing is recorded or chosen. If it cannot be read, that lasts for the whole run, because a new record would
/// replace the one on the disk, and the files in it would never be deleted. Main thread only, except for
/// `DeleteUnlessRecorded`.
class FileLruDataManager : public std::enable_shared_from_this<FileLruDataManager> {
public:
    static constexpr float MAX_SAVE_INTERVAL_SECOND = 120;

    /// Must be owned by a `std::shared_ptr`, which its work items share.
    FileLruDataManager();

    /// Reads the file on an IO worker.
    void Load();
    bool IsLoadReady() const { return m_bIsLoadReady; }
    /// False while a background save runs. A background save is also refused once more than
    /// `MAX_SAVE_INTERVAL_SECOND` have passed since the last one.
    bool Save(bool bUseParallel);
    bool IsSaving() const { return m_bIsSaving; }
    /// Saves the record on the calling thread and stops recording.
    void Dispose();

    /// Records a use of the row's version and asks for a background save.
    void AddOrUpdate(const ResInfo& resInfo);
    int64_t GetTotalSize() const;

    /// The least recently used other version of the resource, when it has more versions than may coexist.
    std::vector<FileVersionData> GetOldVersionFile(const ResInfo& resInfo);
    /// Files last used before `utcSecond`, in the order of the record, until their sizes add up to `needSpaceSize`.
    std::vector<FileVersionData> GetUnusedFilesByUsedTime(int64_t needSpaceSize, uint32_t utcSecond,
                                                          int32_t execlued_resid);
    /// The time in UTC seconds at which the frame clock started.
    static uint32_t RunStartSecond();

    /// Starts to clear the cache. False when a clear is in progress.
    bool AskForClearCache();
    /// The files of the next `limit` resources of the clear. The call that finds none ends the clear.
    std::vector<FileVersionData> GetClearCacheList(int32_t limit);

    /// Deletes the file unless its version has been recorded again since it was chosen. False when nothing was deleted.
    /// Any thread.
    bool DeleteUnlessRecorded(const FileVersionData& file, std::string_view path);

private:
    void ReadFile();
    void WriteFile();
    void OnSaved();
    void SwitchUsedMapToUnunsed();
    uint32_t UseStamp() const;

    std::string m_strFilePath;
    // After loading, only the main thread changes the record. It locks to change it, and workers lock to read it.
    std::mutex m_recordMutex;
    FileLruRecord m_record;
    std::mutex m_fileMutex;  // keeps an older state of the record from overwriting a newer one
    runtime::OrderedMap<int32_t, FileLruData> m_mapClearCache;
    bool m_isUnreadable = false;
    bool m_bIsLoadReady = false;
    uint32_t m_uStartSecond = 0;
    bool m_bIsSaving = false;
    double m_fLastSaveTime = 0;
    bool m_bIsClearCache = false;
    bool m_bSwitchUsedMapWhenSaved = false;
};

}  // namespace LightQz
