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

/// The column names and types of a table that is built in memory.
struct CsvTitles {
    CsvEx::Names chineseNames, englishNames;
    CsvEx::Types types;
};

/// Cursor over a table's cells, in stored order, that reads each cell into a record's field or writes it from there.
/// The field's type determines the column type: int32_t, uint32_t, bool, float, double, an enumeration, std::string or
/// CsvText. A stored column of another type is converted, a missing column leaves the field unchanged, and surplus
/// columns are skipped.
class CsvCells {
public:
    enum Direction { Read, Write };

    CsvCells(CsvEx& table, Direction direction);
    /// Creates a cursor that only collects the column names and types.
    explicit CsvCells(CsvTitles& titles) : mode_(Mode::Titles), titles_(&titles) {}

    /// Advances to the next row and returns false after the last one. When writing, appends a row.
    bool NextRow();
    int32_t RowCount() const { return rows_; }
    /// Whether the cursor fills fields. Post-process a field's value only if it does.
    bool Reading() const { return mode_ <= Mode::ReadObjects; }

    /// Reads or writes the next cell of the row. The names are used only for tables built in memory.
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
    /// The column types in the stream. Here `eTypeString` means any pooled string, and `eTypeUnknown` one that is
    /// stored in full.
    CsvEx::Types stored_;
    uint32_t column_ = 0;
    int32_t row_ = -1, rows_ = 0;
};

}  // namespace LightQz
