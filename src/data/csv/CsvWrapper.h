#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "data/csv/CsvEx.h"
#include "kernel/core/LeakTracker.h"

namespace LightQz {

/// Base class of the typed tables. It owns a raw table, loads it once and lets the subclass convert the rows to
/// records, which remain after `Destroy` has freed the raw table. Most typed tables derive from `CsvTable`.
class CsvWrapper : public LeakTracker {
public:
    CsvWrapper() : m_csv(std::make_unique<CsvEx>()) {}

    /// Returns null after `Destroy`.
    CsvEx* Csv() const { return m_csv.get(); }
    virtual void SetCsv(std::unique_ptr<CsvEx> csv) { m_csv = std::move(csv); }
    const std::string& OpenPath() const { return m_strOpenPath; }
    void SetOpenPath(std::string value) { m_strOpenPath = std::move(value); }
    bool IsOnlyLoadCsv() const { return m_bOnlyLoadCsv; }
    void SetIsOnlyLoadCsv(bool value) { m_bOnlyLoadCsv = value; }
    bool IsCombinStr() const { return m_csv != nullptr && m_csv->m_bCombineStr; }
    void SetIsCombinStr(bool value);
    const CsvEx::SkipSet* mapSkipStrPool() const { return m_mapSkipStrPool ? &*m_mapSkipStrPool : nullptr; }
    bool IsSkipStrPool(int32_t column) const { return m_mapSkipStrPool && m_mapSkipStrPool->contains(column); }

    // Loading. A loaded table is not read again until `ForceReload`.
    virtual eCsvErrorInfo LoadStream(RuvoStream* stream);
    virtual eCsvErrorInfo LoadByByteData(RuvoStream& stream);
    virtual eCsvErrorInfo LoadByString(std::string_view text);
    /// Creates the records from the raw table that `SetCsv` has installed.
    void Load();
    virtual void ForceReload();
    /// Subclasses drop their records, too.
    virtual void ClearCsv();
    /// Drops the raw table; the records stay.
    void Destroy() override;

    /// The number of rows that the last load has read. It outlasts the raw table.
    int32_t LoadedRows() const { return m_loadedRows; }

    // Accessors of the raw table. They return empty results after `Destroy`.
    virtual int32_t GetFileNums() const { return m_csv != nullptr ? m_csv->GetRows() : 0; }
    virtual std::string GetTitle() const;
    virtual std::string GetTypeName() const { return Table().GetTypeName(); }
    virtual std::string GetEnglishName() const { return Table().GetEnglishName(); }
    virtual std::string GetChineseName() const { return Table().GetChineseName(); }
    virtual void SetTitle(CsvEx::Names chineseNames, CsvEx::Names englishNames, CsvEx::Types types);
    virtual std::string GetAllKeyString() const { return Table().GetAllKeyString(); }
    virtual std::string GetOneKeyString(int32_t row) const { return Table().GetOneKeyString(row); }
    /// Return the next or previous key as a uint32, wrapping around at the ends. An unknown key gives the int32 0.
    virtual runtime::Value GetNextKey(const runtime::Value& key) const { return Neighbour(key, 1); }
    virtual runtime::Value GetPreKey(const runtime::Value& key) const { return Neighbour(key, -1); }

    /// Adds this table's strings to the pool of a pack being written, starting at index `next`, and returns the next
    /// free index. Call it for the tables in pack order.
    int32_t CollectStrPool(std::unordered_map<std::string, int32_t>& indexes, std::vector<std::string>& list,
                           int32_t next) const;

    /// Sets the column titles of a table that is built in memory.
    virtual void ReCreateCSVTitle() {}
    /// Writes the records to the raw table, either appending to its rows or replacing them.
    virtual void _Save(bool bClearOldData);

protected:
    /// Converts the rows of the freshly loaded raw table to records. In fast-read mode the cells come from the stream,
    /// so each must be read exactly once, in order, with the getter for its column type.
    virtual void _Load() {}
    /// Logs the current exception with the row that caused it; call it from a catch block.
    void LogDamagedRow(std::size_t index) const;

    std::unique_ptr<CsvEx> m_csv;
    std::string m_strOpenPath;
    bool m_bLoaded = false;
    int32_t m_loadedRows = 0;
    /// If set, loading from text creates records only when GlobalConfig::s_CsvDataLoadAndInit is on.
    bool m_bOnlyLoadCsv = true;
    /// String columns that are not needed at run time. They are stored outside the pool and skipped when reading.
    std::optional<CsvEx::SkipSet> m_mapSkipStrPool;

private:
    const CsvEx& Table() const;
    runtime::Value Neighbour(const runtime::Value& key, int step) const;
};

}  // namespace LightQz
