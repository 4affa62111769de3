#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "data/csv/CsvEx.h"
#include "data/stream/RuvoStream.h"
#include "runtime/core/Value.h"

namespace LightQz {

/// The columns of a table that is made in memory.
struct CsvTitles {
    CsvEx::Names chineseNames, englishNames;
    CsvEx::Types types;
};

/// Goes through the cells of a table, row by row in stored order, and exchanges each with a field of a record. The type
/// of the field is the type of the column: int32_t, uint32_t, bool, float, double, an enumeration, std::string or
/// CsvText. A stored column of another type is converted; one that the table lacks leaves the field as it is, and one
/// too many is passed over.
class CsvCells {
public:
    enum Direction { Read, Write };

    CsvCells(CsvEx& table, Direction direction);
    /// Collects the columns.
    explicit CsvCells(CsvTitles& titles) : mode_(Mode::Titles), titles_(&titles) {}

    /// Goes to the first or next row; false at the end of the rows. When writing, adds a row.
    bool NextRow();
    int32_t RowCount() const { return rows_; }
    /// Whether fields are being filled: only then is there any use in working on what came out of a cell.
    bool Reading() const { return mode_ <= Mode::ReadObjects; }

    /// The next cell of the row. The names are those of the column in a table that is made in memory.
    template <class T>
    void operator()(T& field, std::string_view englishName = {}, std::string_view chineseName = {}) {
        if constexpr (std::is_enum_v<T>) {
            auto value = static_cast<int32_t>(field);
            (*this)(value, englishName, chineseName);
            field = static_cast<T>(value);
        } else {
            if (column_ < stored_.size() && stored_[column_] == TypeOf<T>()) [[likely]] {
                ++column_;
                ReadStored(field);
            } else {
                Other(field, englishName, chineseName);
            }
        }
    }

private:
    enum class Mode { ReadStream, ReadTexts, ReadObjects, WriteTexts, WriteObjects, Titles };

    template <class T>
    static constexpr eCsvValueType TypeOf() {
        return std::is_same_v<T, int32_t>    ? eCsvValueType::eTypeInt
               : std::is_same_v<T, uint32_t> ? eCsvValueType::eTypeUint
               : std::is_same_v<T, float>    ? eCsvValueType::eTypeNumber
               : std::is_same_v<T, double>   ? eCsvValueType::eTypeDouble
               : std::is_same_v<T, bool>     ? eCsvValueType::eTypeBool
                                             : eCsvValueType::eTypeString;
    }

    void ReadStored(int32_t& field) { field = stream_->ReadInt(); }
    void ReadStored(uint32_t& field) { field = stream_->ReadUInt(); }
    void ReadStored(float& field) { field = stream_->ReadFloat(); }
    void ReadStored(double& field) { field = stream_->ReadDouble(); }
    void ReadStored(bool& field) { field = stream_->ReadBool(); }
    void ReadStored(std::string& field) { field = (*pool_)[stream_->ReadInt()]; }
    void ReadStored(CsvText& field) { field = pool_->Share(stream_->ReadInt()); }

    template <class T>
    void Other(T& field, std::string_view englishName, std::string_view chineseName);
    runtime::Value ReadStoredValue();

    Mode mode_;
    CsvEx* table_ = nullptr;
    CsvTitles* titles_ = nullptr;
    RuvoStream* stream_ = nullptr;
    const CsvStringPool* pool_ = nullptr;
    /// The types of the columns in the stream. Here `eTypeString` stands for every text in the pool, and `eTypeUnknown`
    /// for one that is stepped over.
    CsvEx::Types stored_;
    uint32_t column_ = 0;
    int32_t row_ = -1, rows_ = 0;
};

}  // namespace LightQz
