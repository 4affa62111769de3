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

/// Base of the typed tables: owns a raw table, loads it once and lets the subclass turn its rows into records, which
/// stay when the raw table goes (`Destroy`). Nearly every typed table derives from CsvTable, which does the rest.
class CsvWrapper : public LeakTracker {
public:
    CsvWrapper() : m_csv(std::make_unique<CsvEx>()) {}

    /// Null after `Destroy`.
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
    virtual void ForceReload();
    /// Subclasses drop their records, too.
    virtual void ClearCsv();
    /// Drops the raw table; the records stay.
    void Destroy() override;

    // The raw table. Empty answers after `Destroy`.
    virtual int32_t GetFileNums() const { return m_csv != nullptr ? m_csv->GetRows() : 0; }
    virtual std::string GetTitle() const;
    virtual std::string GetTypeName() const { return Table().GetTypeName(); }
    virtual std::string GetEnglishName() const { return Table().GetEnglishName(); }
    virtual std::string GetChineseName() const { return Table().GetChineseName(); }
    virtual void SetTitle(CsvEx::Names chineseNames, CsvEx::Names englishNames, CsvEx::Types types);
    virtual std::string GetAllKeyString() const { return Table().GetAllKeyString(); }
    virtual std::string GetOneKeyString(int32_t row) const { return Table().GetOneKeyString(row); }
    /// The neighbours of a key, in a ring: a uint32, or the int32 0 for a key that the table does not have.
    virtual runtime::Value GetNextKey(const runtime::Value& key) const { return Neighbour(key, 1); }
    virtual runtime::Value GetPreKey(const runtime::Value& key) const { return Neighbour(key, -1); }

    /// Adds the texts of this table to the pool of a pack that is to be written, the first new one at index `next`, and
    /// answers the next free index. The tables of a pack go through it in their order there.
    int32_t CollectStrPool(std::unordered_map<std::string, int32_t>& indexes, std::vector<std::string>& list,
                           int32_t next) const;

    /// Gives a table that is made in memory its columns.
    virtual void ReCreateCSVTitle() {}
    /// Writes the records to the raw table, after what it holds or in place of it.
    virtual void _Save(bool bClearOldData);

protected:
    /// Turns the rows of the raw table, which has just been read, into records. In fast-read mode the cells come from
    /// the stream: each must be read once, in the order of rows and columns, by the getter of its column's type.
    virtual void _Load() {}

    std::unique_ptr<CsvEx> m_csv;
    std::string m_strOpenPath;
    bool m_bLoaded = false;
    /// Loading from text makes no records unless GlobalConfig::s_CsvDataLoadAndInit says so.
    bool m_bOnlyLoadCsv = true;
    /// Text columns that nothing needs at run time. They stand outside the pool and are not read.
    std::optional<CsvEx::SkipSet> m_mapSkipStrPool;

private:
    const CsvEx& Table() const;
    runtime::Value Neighbour(const runtime::Value& key, int step) const;
};

}  // namespace LightQz
