#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "resources/core/Resource.h"

namespace LightQz {

class AllResinfo_Csv;
class CsvWrapper;

/// The catalogue, resource id 1. Its file is a pack of tables: the catalogue table itself and the other tables that
/// the engine needs from the start. `LoadProcess` loads it first; the version service reloads it after an update.
///
/// The pack is a string pool, a count, and for each table a name, a length and the body. A worker reads the catalogue
/// table, which can have hundreds of thousands of rows. The main thread then takes it and reads the other tables.
class ResinfoResource : public Resource {
public:
    explicit ResinfoResource(std::shared_ptr<ResInfo> row);
    ~ResinfoResource() override;

    bool IsLoadBytes() const override { return true; }
    std::size_t MaxInflatedSize() const override { return std::size_t{256} << 20; }
    bool IsLoaded() const override { return m_csv != nullptr && m_bLoadOk; }
    std::vector<int32_t> GetNeedResources() override { return {}; }
    bool IsSupportParallel() const override { return true; }
    void LoadCustomByParallel(const runtime::Value& state) override;
    void OnLoaded(int32_t nUseData) override;
    /// Returns false if the pack has no readable catalogue table; after a failed reload, the old rows stay in use.
    /// Other tables that are unknown or damaged are logged and skipped.
    bool LoadCustom() override;

    const std::shared_ptr<AllResinfo_Csv>& GetCsv() const { return m_csv; }
    /// Warns and returns null for a table that nobody has registered.
    std::shared_ptr<CsvWrapper> GetCsvByName(const std::string& name) const;
    void SetNewData(std::shared_ptr<AllResinfo_Csv> csv) { m_csv = std::move(csv); }

    // These three use only the table's map by id.
    std::shared_ptr<ResInfo> GetResInfoByID(int32_t id) const;
    /// Returns the row that was replaced, or null.
    std::shared_ptr<ResInfo> AddOrUpdateResInfo(std::shared_ptr<ResInfo> row);
    bool RemoveOldResInfo(int32_t id);

protected:
    void _DestoryRes() override;

private:
    struct ReadAhead;

    AllResinfo_Csv& Table() const;
    bool LoadTables(RuvoStream& stream);
    bool LoadStreamByName(const std::string& name, RuvoStream& stream);
    bool LoadTable(const std::string& name, CsvWrapper& table, RuvoStream& stream) const;

    std::shared_ptr<AllResinfo_Csv> m_csv;
    /// What the worker has read from the stream, until the main thread takes it.
    std::unique_ptr<ReadAhead> m_readAhead;
    bool m_bLoadOk = false;
};

}  // namespace LightQz
