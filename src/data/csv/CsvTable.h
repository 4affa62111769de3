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
#include "runtime/core/Errors.h"

namespace LightQz {

/// A typed table whose records are looked up by one of their fields, the key. A subclass lists its columns in stored
/// order, and that list drives loading, saving and the titles of a new table:
///
///     class MapCsv : public CsvTable<&MAPCSV_STRUCT::nMapID> {
///         void Columns(CsvCells& cell, MAPCSV_STRUCT& map) override {
///             cell(map.nMapID, "id", "编号");
///             cell(map.strName, "name", "名字");
///         }
///     };
///
/// `Inst->AddCSVCreate<MapCsv>(eAllCSV::eMap)` registers it with the table service. Records are shared pointers and
/// survive a reload; holding one keeps its whole allocation block alive. A later row replaces an earlier row with the
/// same key.
template <auto Key>
class CsvTable;

template <class Record, class KeyType, KeyType Record::*Key>
class CsvTable<Key> : public CsvWrapper {
public:
    using Row = std::shared_ptr<Record>;

    CsvTable() : m_index(std::make_unique<Index>()) { m_bOnlyLoadCsv = false; }

    /// Returns null for an unknown key.
    Row Find(const KeyType& key) const {
        const auto found = m_index->rowByKey.find(key);
        return found != m_index->rowByKey.end() ? m_rows[found->second] : nullptr;
    }
    bool Contains(const KeyType& key) const { return m_index->rowByKey.contains(key); }
    /// Returns the rows in the order in which their keys first appeared.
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
    /// Takes linear time; meant for tools and rare changes.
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

    /// Subclasses that keep their own indexes must clear them too.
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
    /// Passes each column of the record to `cell`. It may throw ParseError after the last one; the record is then used
    /// as far as it has been filled.
    virtual void Columns(CsvCells& cell, Record& row) = 0;
    /// Called after a record was loaded or added, so that subclasses can maintain further indexes.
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
            try {
                Columns(cells, block[slot]);
            } catch (const runtime::ParseError&) {
                LogDamagedRow(i);  // It must not keep the other rows out of the game.
            }
            Add(Row(block, &block[slot]));
        }
    }

private:
    /// Records are allocated in blocks that fit the L1 cache, so a block is still cached when it is filled.
    static constexpr std::size_t kBlock = 1 + 16384 / sizeof(Record);

    /// The key index uses an arena, because per-node allocation would cost a large table more time than reading it.
    struct Index {
        std::pmr::monotonic_buffer_resource memory;
        std::pmr::unordered_map<KeyType, uint32_t> rowByKey{&memory};
    };

    std::vector<Row> m_rows;
    std::unique_ptr<Index> m_index;
};

}  // namespace LightQz
