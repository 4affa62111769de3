#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <memory_resource>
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
/// keeps it through a reload, and a few of its neighbours with it. A later row with the same key takes the place of the
/// earlier one.
template <auto Key>
class CsvTable;

template <class Record, class KeyType, KeyType Record::*Key>
class CsvTable<Key> : public CsvWrapper {
public:
    using Row = std::shared_ptr<Record>;

    CsvTable() : m_index(std::make_unique<Index>()) { m_bOnlyLoadCsv = false; }

    /// Null for an unknown key.
    Row Find(const KeyType& key) const {
        const auto found = m_index->rowByKey.find(key);
        return found != m_index->rowByKey.end() ? m_rows[found->second] : nullptr;
    }
    bool Contains(const KeyType& key) const { return m_index->rowByKey.contains(key); }
    /// In the order in which their keys first came.
    const std::vector<Row>& Rows() const { return m_rows; }

    void Add(Row row) {
        const auto [entry, isNew] = m_index->rowByKey.try_emplace((*row).*Key, static_cast<uint32_t>(m_rows.size()));
        const uint32_t index = entry->second;
        if (isNew) {
            m_rows.push_back(std::move(row));
        } else {
            m_rows[index] = std::move(row);
        }
        OnAdd(m_rows[index]);
    }
    /// For tools and rare changes: walks the whole table.
    void Remove(const KeyType& key) {
        const auto found = m_index->rowByKey.find(key);
        if (found == m_index->rowByKey.end()) {
            return;
        }
        const uint32_t removed = found->second;
        m_index->rowByKey.erase(found);
        m_rows.erase(m_rows.begin() + removed);
        for (auto& [other, index] : m_index->rowByKey) {
            index -= index > removed ? 1 : 0;
        }
    }

    /// Subclasses with indexes of their own empty them, too.
    void ClearCsv() override {
        CsvWrapper::ClearCsv();
        m_rows.clear();
        m_index = std::make_unique<Index>();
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
            if (m_csv->GetEnglishName().empty()) {  // as after a fast read
                ReCreateCSVTitle();
            }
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
        const auto count = static_cast<std::size_t>(cells.RowCount());
        m_rows.reserve(m_rows.size() + count);
        m_index->rowByKey.reserve(m_rows.size() + count);
        std::shared_ptr<Record[]> block;
        for (std::size_t i = 0; cells.NextRow(); ++i) {
            const std::size_t slot = i % kBlock;
            if (slot == 0) {
                block = std::make_shared<Record[]>(std::min(kBlock, count - i));
            }
            Columns(cells, block[slot]);
            Add(Row(block, &block[slot]));
        }
    }

private:
    /// Records are made by the block, which must not outgrow the nearest cache before it is filled.
    static constexpr std::size_t kBlock = 1 + 16384 / sizeof(Record);

    /// Grows and goes as a whole: a large table would spend more time on its memory than on reading.
    struct Index {
        std::pmr::monotonic_buffer_resource memory;
        std::pmr::unordered_map<KeyType, uint32_t> rowByKey{&memory};
    };

    std::vector<Row> m_rows;
    std::unique_ptr<Index> m_index;
};

}  // namespace LightQz
