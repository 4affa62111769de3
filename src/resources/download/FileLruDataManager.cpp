#include "resources/download/FileLruDataManager.h"

#include <algorithm>
#include <cmath>

#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/parallel/ThreadPoolSingleton.h"
#include "resources/core/ResInfo.h"
#include "resources/download/DiskChecker.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

/// Use stamps that lie this many seconds or more in the future are not trusted.
constexpr uint32_t kLruStampTolerance = 10000;

uint32_t UtcSecondNow() {
    return runtime::ToUInt(std::nearbyint(static_cast<double>(runtime::Time::UtcMilliseconds()) / 1000));
}

uint32_t ClockSecondNow() {
    return runtime::ToUInt(std::nearbyint(GlobalConfig::Time()));
}

FileLruRecord ReadLruEntries(RuvoStream& stream, int32_t count) {
    FileLruRecord record;
    for (; count > 0; --count) {
        stream.CheckRest(6);
        const int32_t resid = stream.ReadInt();
        FileLruData versions;
        for (int32_t left = stream.ReadShort(); left > 0; --left) {
            stream.CheckRest(12);
            const int32_t version = stream.ReadInt();
            const FileLruSubData data{stream.ReadInt(), stream.ReadUInt()};
            record.m_uTotalSize += data.fileSize;
            if (!versions.Contains(version)) {
                versions.Set(version, data);
            }
        }
        if (!record.m_mapUsed.Contains(resid)) {
            record.m_mapUsed.Set(resid, std::move(versions));
        }
    }
    return record;
}

}  // namespace

FileLruRecord FileLruRecord::Read(std::vector<uint8_t> bytes) {
    try {
        RuvoStream stream(std::move(bytes), true);
        if (stream.ReadString() != LRU_HEADER_TAG) {
            LDebug::Error("lru_file illegal not LRU header");
            return {};
        }
        stream.CheckRest(8);
        const int32_t storedTotal = stream.ReadInt();
        const int32_t count = stream.ReadInt();
        if (count > MAX_COUNT) {
            LDebug::Error("lru_file error beyond MAX_COUNT ", runtime::ToText(count));
            return {};
        }
        FileLruRecord record = ReadLruEntries(stream, count);
        if (record.m_uTotalSize != storedTotal) {
            LDebug::Log("totalsize diff ", record.m_uTotalSize - storedTotal);
        }
        return record;
    } catch (const runtime::Error& failure) {
        LDebug::Error("read lru_file error ", failure.what());
        return {};
    }
}

std::vector<uint8_t> FileLruRecord::ToBytes() const {
    RuvoStream stream({}, false);
    stream.WriteString(LRU_HEADER_TAG);
    stream.WriteInt(static_cast<int32_t>(std::clamp<int64_t>(m_uTotalSize, INT32_MIN, INT32_MAX)));
    stream.WriteInt(static_cast<int32_t>(m_mapUsed.Size()));
    for (const auto& [resid, versions] : m_mapUsed) {
        auto left = static_cast<int16_t>(std::min<std::size_t>(versions.Size(), INT16_MAX));
        stream.WriteInt(resid);
        stream.WriteShort(left);
        for (auto entry = versions.begin(); left > 0; ++entry, --left) {
            stream.WriteInt(entry->first);
            stream.WriteInt(entry->second.fileSize);
            stream.WriteUInt(entry->second.utcSecond);
        }
    }
    return stream.PopBuffer().Take();
}

FileLruDataManager::FileLruDataManager()
    : m_strFilePath(runtime::Files::PersistentFolder() + "/download/lru_file.bytes") {
    DiskChecker::CheckCreateDir(m_strFilePath);
}

void FileLruDataManager::Load() {
    if (m_bIsLoadReady) {
        return;
    }
    const auto self = shared_from_this();
    const auto onLoaded = [self](int32_t) {
        self->m_uStartSecond = UtcSecondNow();
        self->m_bIsLoadReady = !self->m_isUnreadable;
    };
    ThreadPoolSingleton::Inst->QueueWorkItem([self](const runtime::Value&) { self->ReadFile(); }, onLoaded,
                                             eWorkerThreadType::eWorkerIO);
}

void FileLruDataManager::ReadFile() {
    try {
        if (runtime::Files::Exists(m_strFilePath)) {
            m_record = FileLruRecord::Read(runtime::Files::Read(m_strFilePath));
        }
    } catch (const runtime::IoError& failure) {
        LDebug::Error("read lru_file error ", failure.what());
        m_isUnreadable = true;
    }
}

bool FileLruDataManager::Save(bool bUseParallel) {
    if (!m_bIsLoadReady || m_bIsSaving) {
        return false;
    }
    if (!bUseParallel) {
        WriteFile();
        return true;
    }
    if (GlobalConfig::Time() - m_fLastSaveTime > MAX_SAVE_INTERVAL_SECOND) {
        return false;
    }
    const auto self = shared_from_this();
    ThreadPoolSingleton::Inst->QueueWorkItem([self](const runtime::Value&) { self->WriteFile(); },
                                             [self](int32_t) { self->OnSaved(); }, eWorkerThreadType::eWorkerIO);
    m_bIsSaving = true;
    return true;
}

void FileLruDataManager::WriteFile() {
    const std::lock_guard fileLock(m_fileMutex);
    std::unique_lock recordLock(m_recordMutex);
    const std::vector<uint8_t> bytes = m_record.ToBytes();
    recordLock.unlock();
    try {
        runtime::Files::Write(m_strFilePath, bytes);
    } catch (const runtime::IoError& failure) {
        LDebug::Error(failure.what());
    }
}

void FileLruDataManager::OnSaved() {
    m_bIsSaving = false;
    m_fLastSaveTime = GlobalConfig::Time();
    if (std::exchange(m_bSwitchUsedMapWhenSaved, false)) {
        LDebug::Log("Switch UsedMap To Unused When Saved");
        SwitchUsedMapToUnunsed();
    }
}

void FileLruDataManager::Dispose() {
    // Also during a background save, which may lack the latest uses or be dropped by the shutdown.
    if (std::exchange(m_bIsLoadReady, false)) {
        WriteFile();
    }
    m_mapClearCache.Clear();
}

uint32_t FileLruDataManager::UseStamp() const {
    return m_uStartSecond + ClockSecondNow();
}

uint32_t FileLruDataManager::RunStartSecond() {
    return UtcSecondNow() - ClockSecondNow();
}

void FileLruDataManager::AddOrUpdate(const ResInfo& resInfo) {
    if (!m_bIsLoadReady) {
        return;
    }
    {
        const std::lock_guard lock(m_recordMutex);
        FileLruData& versions = m_record.m_mapUsed[resInfo.m_ResID];
        if (!versions.Contains(resInfo.m_Version)) {
            versions[resInfo.m_Version].fileSize = resInfo.m_Size;
            m_record.m_uTotalSize += resInfo.m_Size;
        }
        versions[resInfo.m_Version].utcSecond = UseStamp();
    }
    Save(true);
}

int64_t FileLruDataManager::GetTotalSize() const {
    return m_bIsLoadReady ? m_record.m_uTotalSize : 0;
}

std::vector<FileVersionData> FileLruDataManager::GetOldVersionFile(const ResInfo& resInfo) {
    FileLruData* versions = m_bIsLoadReady ? m_record.m_mapUsed.Find(resInfo.m_ResID) : nullptr;
    if (versions == nullptr || static_cast<int64_t>(versions->Size()) <= GlobalConfig::s_MiniCoexistVersionNum) {
        return {};
    }
    FileVersionData oldest{resInfo.m_ResID};
    uint32_t oldestStamp = UseStamp() + kLruStampTolerance;
    for (const auto& [version, data] : *versions) {
        if (version != resInfo.m_Version && data.utcSecond < oldestStamp) {
            oldestStamp = data.utcSecond;
            oldest = {resInfo.m_ResID, version, data.fileSize};
        }
    }
    if (oldest.version == 0) {
        return {};
    }
    const std::lock_guard lock(m_recordMutex);
    versions->Remove(oldest.version);
    m_record.m_uTotalSize -= oldest.fileSize;
    return {oldest};
}

std::vector<FileVersionData> FileLruDataManager::GetUnusedFilesByUsedTime(int64_t needSpaceSize, uint32_t utcSecond,
                                                                          int32_t execlued_resid) {
    std::vector<FileVersionData> files;
    if (!m_bIsLoadReady) {
        return files;
    }
    int64_t freed = 0;
    const auto enough = [&] { return !files.empty() && freed >= needSpaceSize; };
    for (auto entry = m_record.m_mapUsed.begin(); entry != m_record.m_mapUsed.end() && !enough(); ++entry) {
        for (const auto& [version, data] : entry->second) {
            if (entry->first != execlued_resid && data.utcSecond < utcSecond && !enough()) {
                files.push_back({entry->first, version, data.fileSize});
                freed += data.fileSize;
            }
        }
    }
    const std::lock_guard lock(m_recordMutex);
    for (const FileVersionData& file : files) {
        FileLruData& versions = m_record.m_mapUsed.At(file.resid);
        versions.Remove(file.version);
        if (versions.Empty()) {
            m_record.m_mapUsed.Remove(file.resid);
        }
    }
    m_record.m_uTotalSize -= freed;
    return files;
}

bool FileLruDataManager::AskForClearCache() {
    if (!m_bIsLoadReady || m_bIsClearCache) {
        return false;
    }
    m_bIsClearCache = true;
    m_bSwitchUsedMapWhenSaved = m_bIsSaving;
    if (!m_bIsSaving) {
        SwitchUsedMapToUnunsed();
    }
    return true;
}

void FileLruDataManager::SwitchUsedMapToUnunsed() {
    const std::lock_guard lock(m_recordMutex);
    m_mapClearCache = std::exchange(m_record, {}).m_mapUsed;
}

std::vector<FileVersionData> FileLruDataManager::GetClearCacheList(int32_t limit) {
    std::vector<FileVersionData> files;
    if (!m_bIsClearCache || m_bSwitchUsedMapWhenSaved) {
        return files;
    }
    m_bIsClearCache = !m_mapClearCache.Empty();
    for (; limit > 0 && !m_mapClearCache.Empty(); --limit) {
        const int32_t resid = m_mapClearCache.begin()->first;
        for (const auto& [version, data] : m_mapClearCache.begin()->second) {
            files.push_back({resid, version, data.fileSize});
        }
        m_mapClearCache.Remove(resid);
    }
    return files;
}

bool FileLruDataManager::DeleteUnlessRecorded(const FileVersionData& file, std::string_view path) {
    const std::lock_guard lock(m_recordMutex);
    const FileLruData* versions = m_record.m_mapUsed.Find(file.resid);
    return (versions == nullptr || !versions->Contains(file.version)) && runtime::Files::Delete(path);
}

}  // namespace LightQz
