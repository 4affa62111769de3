#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "data/csv/AllCSV.h"
#include "data/csv/CsvWrapper.h"
#include "data/stream/RuvoStream.h"
#include "kernel/core/Singleton.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// Factory of a typed table.
using OnCreateCSV = std::shared_ptr<CsvWrapper> (*)();
/// Maps the name of a non-engine table to its id, or to `eAllCSV::eCoreEnd` if it is unknown.
using CsvOutString2Type = runtime::Delegate<int32_t(const std::string&)>;

/// The table service. It keeps the typed tables by id, creates each on first request, and loads the csv pack, the file
/// that contains all tables. At start-up the pack is only indexed, usually on a worker thread; `LoadCsvByNames` later
/// loads the tables on the main thread. A reload registers new table objects, and users keep the old ones until they
/// request them again.
class CsvWrapperManager : public Singleton {
public:
    CsvWrapperManager();

    void InitSingleton() override {}
    /// Forgets the tables.
    void UnInitSingleton() override;

    // The service that owns a table registers its factory at start-up and then requests the table by id.
    /// For the engine's tables: `AddCSVCreate<MapCsv>(eAllCSV::eMap)`.
    template <class Table>
    void AddCSVCreate(int32_t id) {
        AddCSVCreate(id, AllCSV::Type2String(id),
                     [] { return std::shared_ptr<CsvWrapper>(std::make_shared<Table>()); });
    }
    /// A second registration for the same id is ignored with a warning.
    virtual void AddCSVCreate(int32_t id, std::string_view name, OnCreateCSV create);
    /// Returns the table cast to its class, or null if no factory is registered.
    template <class Table>
    std::shared_ptr<Table> GetCsv(int32_t id) {
        return std::dynamic_pointer_cast<Table>(GetOrCreateCsv(id));
    }
    virtual std::shared_ptr<CsvWrapper> GetOrCreateCsv(int32_t id);
    /// Creates a new table that the service does not keep.
    virtual std::shared_ptr<CsvWrapper> CreateCSV(int32_t id);
    virtual void RemoveCSV(int32_t id);
    /// Returns `eAllCSV::eCoreEnd` for an unregistered name.
    virtual int32_t GetorCsvTypeByString(const std::string& name);
    virtual std::shared_ptr<CsvWrapper> GetorCreateCsvByString(const std::string& name);

    /// Reads a csv pack. With `bForceReload`, replaces every table with a newly loaded one and returns true; a damaged
    /// table is logged, its previous version is kept, and the result is false. The stream stays with the caller.
    /// Without `bForceReload`, only records where the tables are, takes ownership of the stream and returns false.
    /// If a table's length exceeds the pack, throws OutOfRanceError before anything has changed.
    virtual bool LoadStream(RuvoStream& stream, bool bForceReload);
    /// Loads the named tables from the indexed pack, or all remaining ones. Returns false if there is no pack.
    bool LoadCsvByNames(const std::optional<std::vector<std::string>>& names = {});
    /// Frees the raw rows of the engine's tables, up to the first table of the application.
    void ClearUnUsedData(int32_t limit);

    static constexpr int32_t eCoreEnd = 150;  // the last id of the engine's tables
    static inline CsvWrapperManager* Inst = nullptr;
    static inline CsvOutString2Type f_OutCsvString2Type;
    /// Whether to log an error for each unknown table in a pack.
    static inline bool s_CheckCsvData = false;

private:
    struct PackedTable {
        int32_t id = 0;
        int32_t start = 0;
        int32_t end = 0;
    };
    static std::vector<PackedTable> ReadTables(RuvoStream& stream);
    static bool LoadTable(CsvWrapper& table, RuvoStream& pack, const PackedTable& packed);
    bool ReloadTable(RuvoStream& pack, const PackedTable& packed);
    void ReleasePack();

    std::mutex m_lock;  // guards the three maps, because packs are indexed on a worker
    runtime::OrderedMap<int32_t, std::shared_ptr<CsvWrapper>> m_MapCsv;
    std::unordered_map<int32_t, OnCreateCSV> m_MapCsvCreate;
    std::unordered_map<std::string, int32_t> m_mapString2ID;

    // The pack that is being loaded table by table.
    std::optional<RuvoStream> m_cacheStream;
    std::shared_ptr<const CsvStringPool> m_cachePool;
    std::unordered_map<int32_t, PackedTable> m_mapCsvOffset;
    std::vector<int32_t> m_vTypeIdList;  // not loaded yet
};

}  // namespace LightQz
