#pragma once

#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

#include "data/csv/CsvCells.h"
#include "data/csv/CsvWrapper.h"

namespace LightQz {

/// A typed table whose records are found by a key, one of their fields. A subclass says what the columns are, one line
/// each, in their stored order; loading, saving and the titles of a new table all follow from that:
///
///     class MapCsv : public CsvTable<&MAPCSV_STRUCT::nMapID> {
///         void Columns(CsvCells& cell, MAPCSV_STRUCT& map) override {
///             cell(map.nMapID, "id", "编号");
///             cell(map.strName, "name", "名字");
///         }
///     };
///
/// `Inst->AddCSVCreate<MapCsv>(eAllCSV::eMap)` makes it known to the table service. Records are shared: who holds one
/// keeps it through a reload. A later row with the same key takes the place of the earlier one.
template <auto Key>
class CsvTable;

template <class Record, class KeyType, KeyType Record::*Key>
class CsvTable<Key> : public CsvWrapper {
public:
    using Row = std::shared_ptr<Record>;

    CsvTable() { m_bOnlyLoadCsv = false; }

    /// Null for an unknown key.
    Row Find(const KeyType& key) const {
        const auto found = m_index.find(key);
        return found != m_index.end() ? m_rows[found->second] : nullptr;
    }
    bool Contains(const KeyType& key) const { return m_index.contains(key); }
    /// In the order in which their keys first came.
    const std::vector<Row>& Rows() const { return m_rows; }

    void Add(Row row) {
        const auto [place, isNew] = m_index.try_emplace((*row).*Key, m_rows.size());
        if (isNew) {
            m_rows.push_back(row);
        } else {
            m_rows[place->second] = row;
        }
        OnAdd(row);
    }
    /// Walks the rows behind it.
    void Remove(const KeyType& key) {
        const auto found = m_index.find(key);
        if (found == m_index.end()) {
            return;
        }
        const std::size_t removed = found->second;
        m_index.erase(found);
        m_rows.erase(m_rows.begin() + static_cast<std::ptrdiff_t>(removed));
        for (auto& [other, place] : m_index) {
            place -= place > removed ? 1 : 0;
        }
    }

    /// Subclasses with indexes of their own empty them, too.
    void ClearCsv() override {
        CsvWrapper::ClearCsv();
        m_rows.clear();
        m_index.clear();
    }
    void ReCreateCSVTitle() override {
        CsvTitles titles;
        CsvCells cells(titles);
        Record row;
        Columns(cells, row);
        SetTitle(std::move(titles.chineseNames), std::move(titles.englishNames), std::move(titles.types));
    }
    void _Save(bool bClearOldData) override {
        CsvWrapper::_Save(bClearOldData);
        if (m_csv != nullptr) {
            CsvCells cells(*m_csv, CsvCells::Write);
            for (const Row& row : m_rows) {
                cells.NextRow();
                Columns(cells, *row);
            }
        }
    }

protected:
    /// Passes each column of the record to `cell`.
    virtual void Columns(CsvCells& cell, Record& row) = 0;
    /// For further indexes: a record was loaded or added.
    virtual void OnAdd(const Row& /*row*/) {}

    void _Load() override {
        CsvCells cells(*m_csv, CsvCells::Read);
        m_rows.reserve(m_rows.size() + cells.RowCount());
        m_index.reserve(m_rows.size() + cells.RowCount());
        while (cells.NextRow()) {
            Row row = std::make_shared<Record>();
            Columns(cells, *row);
            Add(std::move(row));
        }
    }

private:
    std::vector<Row> m_rows;
    std::unordered_map<KeyType, std::size_t> m_index;
};

}  // namespace LightQz
