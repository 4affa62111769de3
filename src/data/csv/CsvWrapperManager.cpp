/*
 * Keeps one shared table per id, made on demand by registered factories, and fills the tables from
 * a pack. `LoadStream` first indexes where each table lies in the pack. It then either reloads
 * them all at once or caches the stream, the string pool and the index, so that `LoadCsvByNames`
 * can load tables later. Both ways end in `LoadTable`, which needs the pack's string pool to be
 * installed in `CsvEx` beforehand. `m_lock` guards the maps of factories, names and tables.
 */
#include "data/csv/CsvWrapperManager.h"

#include <exception>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "runtime/core/Log.h"

namespace LightQz {

CsvWrapperManager::CsvWrapperManager()
    : Singleton(false, eSingletonInitDeclare::eCsvSingleton, eSingletonDeclare::eCsvSingleton) {}

void CsvWrapperManager::UnInitSingleton() {
    const std::lock_guard lock(m_lock);
    m_MapCsv.Clear();
}

// The first factory for an id wins; a repeated id is reported and its name is not recorded.
void CsvWrapperManager::AddCSVCreate(int32_t id, std::string_view name, OnCreateCSV create) {
    {
        const std::lock_guard lock(m_lock);
        if (m_MapCsvCreate.try_emplace(id, create).second) {
            m_mapString2ID[std::string(name)] = id;
            return;
        }
    }
    LDebug::Warning("重复的csv标志ID--", id, {}, 2);
}

std::shared_ptr<CsvWrapper> CsvWrapperManager::CreateCSV(int32_t id) {
    OnCreateCSV create = nullptr;
    {
        const std::lock_guard lock(m_lock);
        const auto found = m_MapCsvCreate.find(id);
        create = found != m_MapCsvCreate.end() ? found->second : nullptr;
    }
    // The factory runs after the lock is released, so it does not hold up other threads and may
    // itself use the manager.
    return create != nullptr ? create() : nullptr;
}

// Looks up, creates without the lock, then looks again under it. If two threads create the same
// table, the first one stored is returned to both and the other is discarded.
std::shared_ptr<CsvWrapper> CsvWrapperManager::GetOrCreateCsv(int32_t id) {
    {
        const std::lock_guard lock(m_lock);
        if (const auto* known = m_MapCsv.Find(id)) {
            return *known;
        }
    }
    std::shared_ptr<CsvWrapper> created = CreateCSV(id);
    if (created == nullptr) {
        return nullptr;
    }
    const std::lock_guard lock(m_lock);
    std::shared_ptr<CsvWrapper>& kept = m_MapCsv[id];
    if (kept == nullptr) {  // otherwise another thread has registered the table in the meantime
        kept = std::move(created);
    }
    return kept;
}

void CsvWrapperManager::RemoveCSV(int32_t id) {
    const std::lock_guard lock(m_lock);
    m_MapCsv.Remove(id);
}

int32_t CsvWrapperManager::GetorCsvTypeByString(const std::string& name) {
    const std::lock_guard lock(m_lock);
    const auto found = m_mapString2ID.find(name);
    // eCoreEnd doubles as the "unknown" id.
    return found != m_mapString2ID.end() ? found->second : eAllCSV::eCoreEnd;
}

std::shared_ptr<CsvWrapper> CsvWrapperManager::GetorCreateCsvByString(const std::string& name) {
    return GetOrCreateCsv(GetorCsvTypeByString(name));
}

/// Indexes every table of the pack. The stream must be positioned at the table count.
std::vector<CsvWrapperManager::PackedTable> CsvWrapperManager::ReadTables(RuvoStream& stream) {
    std::vector<PackedTable> tables;
    const int32_t count = stream.ReadInt();
    for (int32_t i = 0; i < count; ++i) {
        const std::string name = stream.ReadString();
        stream.CheckRest(RuvoStream::s_IntSize);
        const int32_t length = stream.ReadInt();
        const int32_t start = stream.GetOffset();
        // Only the range is recorded; the content is read later by seeking to it. A table of
        // length 100 that starts at 40 gets the range 40 to 140.
        stream.Skip(length);
        int32_t id = AllCSV::String2Type(name);
        if (id == eAllCSV::eCoreEnd) {
            // Names outside the core list are left to the installed callback. An entry that stays
            // unknown is still returned, and the callers pass over ids they cannot use.
            id = f_OutCsvString2Type ? f_OutCsvString2Type(name) : id;
            if (id == eAllCSV::eCoreEnd && s_CheckCsvData) {
                LDebug::Error(name, "未知的csv类型");
            }
        }
        if (GlobalConfig::UseDevelop()) {
            LDebug::Warning(name, " being parse csv!", {}, 2);
        }
        tables.push_back({id, start, stream.GetOffset()});
    }
    return tables;
}

// With `bForceReload` the tables are replaced now, and the result tells whether all of them
// loaded. Otherwise the pack is only cached and the result is false, as nothing has been loaded
// yet.
bool CsvWrapperManager::LoadStream(RuvoStream& stream, bool bForceReload) {
    std::shared_ptr<const CsvStringPool> pool;
    // The pool precedes the table count, so it has to be read before `ReadTables`.
    if (GlobalConfig::s_nEngineVersion > 1) {
        pool = std::make_shared<const CsvStringPool>(CsvStringPool::Read(stream));
    }
    const std::vector<PackedTable> tables = ReadTables(stream);

    if (!bForceReload) {
        // Drops the previous pack first, since `try_emplace` below would otherwise keep its
        // offsets for ids in both packs.
        ReleasePack();
        for (const PackedTable& table : tables) {
            GetOrCreateCsv(table.id);
            // If an id occurs twice in the pack, the first range is kept.
            if (table.id != 0 && table.id != eAllCSV::eCoreEnd && m_mapCsvOffset.try_emplace(table.id, table).second) {
                m_vTypeIdList.push_back(table.id);
            }
        }
        m_cacheStream = std::move(stream);
        m_cachePool = std::move(pool);
        return false;
    }

    CsvEx::SetStringPool(std::move(pool));
    bool allLoaded = true;
    for (const PackedTable& table : tables) {
        // `&=` does not short-circuit, so the remaining tables are still reloaded after one has
        // failed.
        allLoaded &= ReloadTable(stream, table);
    }
    CsvEx::ClearStringPool();
    return allLoaded;
}

/// Replaces the registered table only if the new one loads. Returns true for tables without a factory, which are
/// skipped.
bool CsvWrapperManager::ReloadTable(RuvoStream& pack, const PackedTable& packed) {
    // Loading into a new object leaves the registered one untouched on failure, and those who hold
    // the old table keep its records.
    std::shared_ptr<CsvWrapper> table = CreateCSV(packed.id);
    if (table == nullptr) {
        return true;
    }
    if (!LoadTable(*table, pack, packed)) {
        return false;
    }
    // `RemoveCSV` takes `m_lock` itself, so the lock below must come after it.
    RemoveCSV(packed.id);
    const std::lock_guard lock(m_lock);
    m_MapCsv.Set(packed.id, std::move(table));
    return true;
}

/// A damaged table is logged and left empty; the other tables of the pack are not affected.
bool CsvWrapperManager::LoadTable(CsvWrapper& table, RuvoStream& pack, const PackedTable& packed) {
    const std::string name = "Csv table " + std::to_string(packed.id);
    pack.Seek(packed.start);
    table.SetIsCombinStr(true);
    bool loaded = false;
    try {
        // Reading past the table's own range also counts as damage: with an end of 140, an offset
        // of 144 fails, while 136 passes.
        loaded = table.LoadStream(&pack) == eCsvErrorInfo::eNone && pack.GetOffset() <= packed.end;
        if (!loaded) {
            runtime::Log::Error(name + " is damaged");
        }
    } catch (const std::exception&) {
        runtime::Log::Caught(name);
    }
    if (!loaded) {
        // Removes records converted before the failure. `Destroy` below frees only the raw table,
        // so they would otherwise remain.
        table.ClearCsv();
    }
    table.Destroy();
    return loaded;
}

// Without `names` it loads everything still pending. The result only tells whether a pack was
// cached; unknown names and damaged tables are logged and do not change it.
bool CsvWrapperManager::LoadCsvByNames(const std::optional<std::vector<std::string>>& names) {
    if (!m_cacheStream) {
        LDebug::Warning("LoadCsvByNames stream is null", {}, {}, 2);
        return false;
    }
    std::vector<int32_t> ids;
    if (names) {
        for (const std::string& name : *names) {
            // Names are resolved by the callback alone. Without one the id is 0, which is rejected
            // below.
            const int32_t id = f_OutCsvString2Type ? f_OutCsvString2Type(name) : 0;
            LDebug::Log("load csvName ", name, {}, 2);
            if (id < 1 || id == eAllCSV::eCoreEnd) {
                LDebug::Warning("csvName " + name, " not find type", {}, 2);
            } else {
                ids.push_back(id);
            }
        }
    } else {
        // A copy is needed, because the loop below erases from `m_vTypeIdList`.
        ids = m_vTypeIdList;
    }

    CsvEx::SetStringPool(m_cachePool);
    for (const int32_t id : ids) {
        if (!names) {
            LDebug::Log("load iType ", id);
        }
        // The id stops being pending whether or not its table loads. A table named explicitly can
        // still be found through `m_mapCsvOffset` while the pack is cached.
        std::erase(m_vTypeIdList, id);
        const auto packed = m_mapCsvOffset.find(id);
        if (const auto table = packed != m_mapCsvOffset.end() ? GetOrCreateCsv(id) : nullptr) {
            LoadTable(*table, *m_cacheStream, packed->second);
        }
    }
    CsvEx::ClearStringPool();
    // Once nothing is pending, the stream and the pool are no longer kept in memory.
    if (m_vTypeIdList.empty()) {
        ReleasePack();
    }
    return true;
}

// Can be called with no pack cached. Registered tables stay, and texts shared from the pool keep
// its storage alive.
void CsvWrapperManager::ReleasePack() {
    if (m_cacheStream) {
        m_cacheStream->Close();
    }
    m_cacheStream.reset();
    m_cachePool.reset();
    m_vTypeIdList = {};
    m_mapCsvOffset = {};
}

void CsvWrapperManager::ClearUnUsedData(int32_t /*limit*/) {
    const std::lock_guard lock(m_lock);
    for (const auto& [id, table] : m_MapCsv) {
        if (id > eCoreEnd) {
            break;
        }
        // Tables filled by `LoadTable` have already dropped their raw table, so they have nothing
        // to unload.
        if (table->Csv() != nullptr) {
            table->Csv()->UnLoadUnuse();
        }
    }
}

}  // namespace LightQz
