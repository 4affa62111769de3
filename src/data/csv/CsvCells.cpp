/*
 * Moves cells between a table and record fields, one column per call. The constructor chooses the
 * mode, NextRow starts each row, and the header's call operator reads a streamed cell directly if
 * its type equals the field's. Everything else goes through Other, which converts, uses the
 * table's cell access or collects titles. The stream has no random access here, so each stored
 * cell must be consumed once and in order.
 */
#include "data/csv/CsvCells.h"

#include "kernel/core/EngineErrors.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

namespace {

// Works in double, which holds every 32-bit integer exactly, so integers are not rounded on the
// way. Text is parsed as a double, with TextToInt as the fallback. The result of the last ToNumber
// call is ignored, so the earlier value stands unless that call replaces it.
double ToNumber(const runtime::Value& value) {
    double number = value.IsTruthy() ? 1 : 0;
    if (const auto* text = value.If<std::string>()) {
        number = runtime::ParseDouble(*text).value_or(CsvEx::TextToInt(*text));
    }
    value.ToNumber(number);
    return number;
}

// Convert a value of a binary row to the field's type.
void Convert(const runtime::Value& value, int32_t& field) {
    field = runtime::ToInt(ToNumber(value));
}
void Convert(const runtime::Value& value, uint32_t& field) {
    field = runtime::ToUInt(ToNumber(value));
}
void Convert(const runtime::Value& value, float& field) {
    field = static_cast<float>(ToNumber(value));
}
void Convert(const runtime::Value& value, double& field) {
    field = ToNumber(value);
}
void Convert(const runtime::Value& value, bool& field) {
    const auto* text = value.If<std::string>();
    field = text != nullptr ? CsvEx::TextToBool(*text) : value.IsTruthy();
}
void Convert(const runtime::Value& value, std::string& field) {
    field = value.ToText();
}
void Convert(const runtime::Value& value, CsvText& field) {
    field = value.ToText();
}

// Parse a cell of a text row.
void Get(CsvEx& table, int32_t row, int32_t col, int32_t& field) {
    field = table.GetIntData(row, col);
}
void Get(CsvEx& table, int32_t row, int32_t col, uint32_t& field) {
    // Text that does not parse as an unsigned number gives 0.
    field = runtime::ParseUInt(table.GetData(row, col)).value_or(0);
}
void Get(CsvEx& table, int32_t row, int32_t col, float& field) {
    field = table.GetFloatData(row, col);
}
void Get(CsvEx& table, int32_t row, int32_t col, double& field) {
    field = table.GetDoubleData(row, col);
}
void Get(CsvEx& table, int32_t row, int32_t col, bool& field) {
    field = table.GetBoolData(row, col);
}
void Get(CsvEx& table, int32_t row, int32_t col, std::string& field) {
    field = table.GetData(row, col);
}
void Get(CsvEx& table, int32_t row, int32_t col, CsvText& field) {
    field = table.GetData(row, col);
}

// Chosen over the template below for CsvText, because a non-template overload wins on an equal
// match.
runtime::Value ToValue(const CsvText& field) {
    return field.View();
}
template <class T>
runtime::Value ToValue(const T& field) {
    return field;
}

}  // namespace

CsvCells::CsvCells(CsvEx& table, Direction direction) : table_(&table) {
    if (direction == Write) {
        mode_ = table.IsBytes() ? Mode::WriteObjects : Mode::WriteTexts;
        return;
    }
    rows_ = table.GetRows();
    stream_ = table.FastRead();
    if (stream_ == nullptr) {
        mode_ = table.IsBytes() ? Mode::ReadObjects : Mode::ReadTexts;
        return;
    }
    mode_ = Mode::ReadStream;
    pool_ = &CsvEx::StringPool();
    const CsvEx::SkipSet* skip = table.FastReadSkips();
    for (const eCsvValueType type : table.ColumnTypes()) {
        // Such a type would later fall into the default case of ReadStoredValue and be read as
        // skipped text, which would misplace the cells after it.
        if (CsvValueType::Type2String(type).empty()) {
            throw OutOfRanceError();
        }
        // One entry is added per column, so the size is the index of the current column.
        const bool skipped = skip != nullptr && skip->contains(static_cast<int32_t>(stored_.size()));
        // Skipped text is marked unknown, a type that no field has, so the direct read never
        // matches it. An int and two text columns with column 1 skipped become int, unknown,
        // string.
        stored_.push_back(!CsvValueType::IsText(type) ? type
                          : skipped                   ? eCsvValueType::eTypeUnknown
                                                      : eCsvValueType::eTypeString);
    }
}

bool CsvCells::NextRow() {
    if (row_ >= 0) {
        // Consumes the cells that the record did not ask for, so the stream stands at the next
        // row. With 5 stored columns and 3 fields, two cells are read here. Before the first row
        // there is nothing to finish, and in the other modes the type list is empty.
        while (column_ < stored_.size()) {
            ReadStoredValue();
        }
    }
    column_ = 0;
    if (Reading()) {
        // With 2 rows this gives true, true, false. Do not call again after false, since the loop
        // above would read a row beyond the last one.
        return ++row_ < rows_;
    }
    // A titles cursor has no table and stays at row 0.
    row_ = table_ != nullptr ? table_->AddRow() : 0;
    return true;
}

runtime::Value CsvCells::ReadStoredValue() {
    switch (stored_[column_++]) {
        case eCsvValueType::eTypeNumber: return stream_->ReadFloat();
        case eCsvValueType::eTypeInt: return stream_->ReadInt();
        case eCsvValueType::eTypeUint: return stream_->ReadUInt();
        case eCsvValueType::eTypeBool: return stream_->ReadBool();
        case eCsvValueType::eTypeDouble: return stream_->ReadDouble();
        // The stream holds an index into the string pool, not the characters.
        case eCsvValueType::eTypeString: return (*pool_)[stream_->ReadInt()];
        default: return table_->ReadSkippedText(*stream_);
    }
}

// Handles what the direct read does not: a differing type, a missing column, and the modes without
// a stream. In titles mode the field supplies only its type, and its value is not touched.
template <class T>
void CsvCells::Other(T& field, std::string_view englishName, std::string_view chineseName) {
    if (mode_ == Mode::Titles) {
        titles_->englishNames.emplace_back(englishName);
        titles_->chineseNames.emplace_back(chineseName);
        titles_->types.push_back(TypeOf<T>());
        return;
    }
    if (mode_ == Mode::ReadStream) {
        if (column_ < stored_.size()) {
            Convert(ReadStoredValue(), field);
        }
        return;
    }
    // Outside stream mode this is a plain column index. It advances even when the column is
    // missing, in which case nothing is read or written.
    const auto column = static_cast<int32_t>(column_++);
    if (column >= static_cast<int32_t>(table_->ColumnTypes().size())) {
        return;
    }
    switch (mode_) {
        case Mode::ReadTexts: Get(*table_, row_, column, field); break;
        case Mode::ReadObjects: Convert(table_->GetObjectData(row_, column), field); break;
        case Mode::WriteTexts: table_->SetData(row_, column, ToValue(field).ToText()); break;
        default: table_->SetObjectData(row_, column, ToValue(field));
    }
}

// The header calls Other but its body is here, so each supported type is instantiated explicitly.
// A new field type needs a line here and its own Convert and Get. Enumerations arrive as int32_t
// and need neither.
template void CsvCells::Other(int32_t&, std::string_view, std::string_view);
template void CsvCells::Other(uint32_t&, std::string_view, std::string_view);
template void CsvCells::Other(float&, std::string_view, std::string_view);
template void CsvCells::Other(double&, std::string_view, std::string_view);
template void CsvCells::Other(bool&, std::string_view, std::string_view);
template void CsvCells::Other(std::string&, std::string_view, std::string_view);
template void CsvCells::Other(CsvText&, std::string_view, std::string_view);

}  // namespace LightQz
