/*
 * Serves the columns and cells of a table from three sources: string rows in `m_dt`, typed rows in
 * `m_dtObject`, or the stream that `FastRead` returns. `m_bBytes` selects between the two row
 * stores, and a fast-read stream takes precedence in the getters that read text rows. Those
 * getters consume the stream, so in that mode the caller must ask for the row count first and then
 * for the cells in stored order, with the getter that fits the column's type. Setters work on
 * stored rows only, which `AddRow` has to create beforehand.
 */
#include "data/csv/CsvEx.h"

#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

// The columns and cells of CsvEx. The text form is in CsvExText.cpp, the binary form in CsvExBinary.cpp.

namespace LightQz {

namespace {

/// Returns null if the index is out of range.
template <class T>
const T* At(const std::vector<T>& list, int32_t index) {
    // The cast turns a negative index into a huge one, so a single comparison covers both ends of
    // the range: -1 becomes 4294967295 and fails the test.
    return static_cast<uint32_t>(index) < list.size() ? &list[index] : nullptr;
}

template <class T>
const T* At(const std::vector<std::vector<T>>& rows, int32_t row, int32_t col) {
    const std::vector<T>* cells = At(rows, row);
    return cells != nullptr ? At(*cells, col) : nullptr;
}

// The literal types matter, because `SaveCell` later asks the value for exactly the column's type:
// 0.0f is stored as float, 0.0 as double. String, array and object columns take the default case.
runtime::Value ZeroOf(eCsvValueType type) {
    switch (type) {
        case eCsvValueType::eTypeNumber: return 0.0f;
        case eCsvValueType::eTypeInt: return int32_t{0};
        case eCsvValueType::eTypeUint: return uint32_t{0};
        case eCsvValueType::eTypeBool: return false;
        case eCsvValueType::eTypeDouble: return 0.0;
        default: return "";
    }
}

}  // namespace

std::string CsvEx::Join(const Names& names) {
    std::string all;
    for (const std::string& name : names) {
        // The first element is recognised by its address, not its text, so empty or repeated names
        // still get their commas: "a", "", "a" becomes "a,,a".
        all.append(&name == names.data() ? "" : ",").append(name);
    }
    return all;
}

int32_t CsvEx::GetCols() const {
    // The fast-read layout stores types but no names, so there the types are the only source of
    // the column count.
    return static_cast<int32_t>(FastRead() != nullptr ? m_IndexType.size() : m_strArrCName.size());
}

eCsvValueType CsvEx::GetCsvType(int32_t col) const {
    const eCsvValueType* type = At(m_IndexType, col);
    return type != nullptr ? *type : eCsvValueType::eTypeUnknown;
}

std::string CsvEx::GetChineseNameByIndex(int32_t i) const {
    const std::string* name = At(m_strArrCName, i);
    return name != nullptr ? *name : "";
}

std::string CsvEx::GetEnglishNameByIndex(int32_t i) const {
    const std::string* name = At(m_strArrEName, i);
    return name != nullptr ? *name : "";
}

std::string CsvEx::GetChineseName() const {
    return Join(m_strArrCName);
}

std::string CsvEx::GetEnglishName() const {
    return Join(m_strArrEName);
}

std::string CsvEx::GetTypeName() const {
    Names names;
    for (const eCsvValueType type : m_IndexType) {
        names.emplace_back(CsvValueType::Type2String(type));
    }
    return Join(names);
}

// Index i must mean the same column in all three lists. Nothing here compares their lengths.
void CsvEx::SetTitle(Names chineseNames, Names englishNames, Types types) {
    m_strArrCName = std::move(chineseNames);
    m_strArrEName = std::move(englishNames);
    m_IndexType = std::move(types);
}

void CsvEx::ClearTitle() {
    SetTitle({}, {}, {});
}

int32_t CsvEx::GetRows() {
    if (RuvoStream* stream = FastRead()) {
        // The count precedes the cells in the stream, so the first call must come before any cell
        // is read. Later calls return the cached number and leave the stream where it is.
        if (m_nRows == -1) {
            const std::optional<int32_t> rows = ReadRowCount(*stream, m_mapSkipStrPool, true);
            m_bCorruptRowCount = !rows;
            m_nRows = rows.value_or(0);
        }
        return m_nRows;
    }
    return static_cast<int32_t>(m_bBytes ? m_dtObject.size() : m_dt.size());
}

std::string CsvEx::GetData(int32_t row, int32_t col) {
    if (RuvoStream* stream = FastRead()) {
        // Here `col` does matter: it decides whether the cell is read as inline text or as a pool
        // index. A wrong column would consume the wrong number of bytes and shift all later reads.
        return _LoadStringByPool(*stream, col, m_mapSkipStrPool);
    }
    const std::string* cell = At(m_dt, row, col);
    return cell != nullptr ? *cell : "";
}

int32_t CsvEx::GetIntData(int32_t row, int32_t col) {
    if (RuvoStream* stream = FastRead()) {
        return stream->ReadInt();
    }
    const std::string* cell = At(m_dt, row, col);
    return cell != nullptr ? TextToInt(*cell) : 0;
}

int32_t CsvEx::GetUIntData(int32_t row, int32_t col) {
    return GetIntData(row, col);
}

float CsvEx::GetFloatData(int32_t row, int32_t col) {
    if (RuvoStream* stream = FastRead()) {
        return stream->ReadFloat();
    }
    const std::string* cell = At(m_dt, row, col);
    // Text that does not parse reads as 0, just like a cell outside the table.
    return cell != nullptr ? runtime::ParseFloat(*cell).value_or(0) : 0;
}

double CsvEx::GetDoubleData(int32_t row, int32_t col) {
    if (RuvoStream* stream = FastRead()) {
        return stream->ReadDouble();
    }
    const std::string* cell = At(m_dt, row, col);
    return cell != nullptr ? runtime::ParseDouble(*cell).value_or(0) : 0;
}

bool CsvEx::GetBoolData(int32_t row, int32_t col) {
    if (RuvoStream* stream = FastRead()) {
        return stream->ReadBool();
    }
    const std::string* cell = At(m_dt, row, col);
    return cell != nullptr && TextToBool(*cell);
}

runtime::Value CsvEx::GetObjectData(int32_t row, int32_t col) const {
    // The call is only reported. The lookup below still runs and yields a none value if there is
    // no such typed cell.
    if (!m_bBytes) {
        runtime::Log::Error("不是字节流读取的不能调用");
    }
    const runtime::Value* cell = At(m_dtObject, row, col);
    return cell != nullptr ? *cell : runtime::Value();
}

std::string CsvEx::CellText(int32_t row, int32_t col) const {
    if (m_bBytes) {
        const runtime::Value* cell = At(m_dtObject, row, col);
        return cell != nullptr ? cell->ToText() : "";
    }
    const std::string* cell = At(m_dt, row, col);
    return cell != nullptr ? *cell : "";
}

int32_t CsvEx::AddRow() {
    // The new row is as wide as the list of program names, so the columns must be set first.
    // Without them the row has no cells, and writes to it are ignored.
    if (m_bBytes) {
        m_dtObject.emplace_back(m_strArrEName.size());
        return static_cast<int32_t>(m_dtObject.size()) - 1;
    }
    m_dt.emplace_back(m_strArrEName.size());
    return static_cast<int32_t>(m_dt.size()) - 1;
}

void CsvEx::SetData(int32_t row, int32_t col, std::optional<std::string> value) {
    if (At(m_dt, row, col) == nullptr) {
        return;
    }
    // Only these spellings are converted, whatever the column's type. "true" in lower case is
    // stored unchanged, and `TextToBool` still accepts it.
    if (!value || *value == "False" || *value == "FALSE") {
        value = "0";
    } else if (*value == "True" || *value == "TRUE") {
        value = "1";
    }
    m_dt[row][col] = std::move(*value);
}

void CsvEx::SetObjectData(int32_t row, int32_t col, runtime::Value value) {
    if (At(m_dtObject, row, col) == nullptr) {
        return;
    }
    const eCsvValueType type = GetCsvType(col);
    // A type without a name cannot be saved, so the write is refused before the cell changes.
    if (CsvValueType::Type2String(type).empty()) {
        throw OutOfRanceError();
    }
    m_dtObject[row][col] = value.IsNone() ? ZeroOf(type) : std::move(value);
}

void CsvEx::Clear(bool bDeep) {
    m_dt = {};
    m_dtObject = {};
    // -1 makes the next `GetRows` in fast-read mode take a new count from the stream instead of
    // returning the old one.
    m_nRows = -1;
    if (bDeep) {
        ClearTitle();
    }
}

std::string CsvEx::GetAllKeyString() const {
    std::string keys;
    const std::size_t rows = m_bBytes ? m_dtObject.size() : m_dt.size();
    for (std::size_t row = 0; row < rows; ++row) {
        // Keys 7 and 9 give "7;9;".
        keys += CellText(static_cast<int32_t>(row), 0) + ";";
    }
    return keys;
}

std::string CsvEx::GetOneKeyString(int32_t row) const {
    // The cell count comes from the row itself, not from the columns, and is 0 for a row outside
    // the table, which gives "".
    const std::size_t cells = m_bBytes ? (At(m_dtObject, row) != nullptr ? m_dtObject[row].size() : 0)
                                       : (At(m_dt, row) != nullptr ? m_dt[row].size() : 0);
    std::string text;
    for (std::size_t col = 0; col < cells; ++col) {
        // A row with the cells 7 and "a" gives "0_7;1_a;".
        text += std::to_string(col) + "_" + CellText(row, static_cast<int32_t>(col)) + ";";
    }
    return text;
}

int32_t CsvEx::TextToInt(std::string_view cell) {
    // "FALSE" needs no case of its own, because text that is not a number already gives 0.
    return cell == "TRUE" ? 1 : runtime::ParseInt(cell).value_or(0);
}

bool CsvEx::TextToBool(std::string_view cell) {
    return cell == "1" || runtime::text::EqualNoCase(cell, "true");
}

}  // namespace LightQz
