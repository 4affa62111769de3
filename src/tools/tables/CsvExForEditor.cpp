/*
 * Adapts the engine's table to authoring, where a table must survive loading and saving with its
 * header intact. The overrides for reading take in the title and all columns, and store the server
 * names and the type names unknown to the engine beside the base's lists. `GetTypeName` and
 * `FifthLine` give them back as text. The numeric getters and the sort check the text cells first
 * and then leave the work to `CsvEx`.
 */
#include "tools/tables/CsvExForEditor.h"

#include <utility>

#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

// The cast turns a negative index into a large one, -1 into 4294967295, so one comparison covers
// both ends.
std::string CsvExForEditor::GetServerNameByIndex(int32_t i) const {
    return static_cast<uint32_t>(i) < m_strArrSName.size() ? m_strArrSName[i] : "";
}

std::string CsvExForEditor::GetTypeName() const {
    Names names;
    for (std::size_t i = 0; i < m_IndexType.size(); ++i) {
        const auto other = m_otherTypes.find(i);
        const bool isOther = m_IndexType[i] == eCsvValueType::eTypeUnknown && other != m_otherTypes.end();
        names.emplace_back(isOther ? other->second : CsvValueType::Type2String(m_IndexType[i]));
    }
    return Join(names);
}

// The stored type names belong to column indexes of the former title, and would otherwise be
// attached to the new columns.
void CsvExForEditor::SetTitle(Names chineseNames, Names englishNames, Types types, Names serverNames) {
    m_otherTypes.clear();
    CsvEx::SetTitle(std::move(chineseNames), std::move(englishNames), std::move(types));
    m_strArrSName = std::move(serverNames);
}

// Checks only a cell that exists as text. Binary tables and positions outside the rows pass, and
// the base method deals with them.
void CsvExForEditor::RequireNumber(int32_t row, int32_t col) const {
    const bool isTextCell = FastRead() == nullptr && static_cast<uint32_t>(row) < m_dt.size() &&
                            static_cast<uint32_t>(col) < m_dt[row].size();
    if (isTextCell && !runtime::ParseDouble(m_dt[row][col])) {
        throw runtime::ParseError(FileName() + ": \"" + m_dt[row][col] + "\" is not a number.");
    }
}

float CsvExForEditor::GetFloatData(int32_t row, int32_t col) {
    RequireNumber(row, col);
    return CsvEx::GetFloatData(row, col);
}

double CsvExForEditor::GetDoubleData(int32_t row, int32_t col) {
    RequireNumber(row, col);
    return CsvEx::GetDoubleData(row, col);
}

// All keys are checked before the base sorts, so a bad key in the last row is found while no row
// has moved yet. A row without cells counts as having an empty key.
void CsvExForEditor::SortByIndex() {
    for (const TextRow& row : m_dt) {
        if (const std::string key = row.empty() ? "" : row.front(); !runtime::ParseInt(key)) {
            throw runtime::ParseError(FileName() + ": the key \"" + key + "\" is not an integer.");
        }
    }
    CsvEx::SortByIndex();
}

bool CsvExForEditor::CheckCSV() const {
    const std::optional<std::string> uneven = FindUnevenRows();
    if (uneven) {
        runtime::Log::Error(*uneven + "换行(\n)</color>");
    }
    return !uneven;
}

void CsvExForEditor::ReadTitle(std::span<const std::string_view> lines) {
    for (std::size_t i = 0; i < lines.size(); ++i) {
        m_strLine1.append(i > 0 ? "\n" : "").append(lines[i]);
    }
}

// The English names decide how many columns there are, and the other header rows are read at the
// same index. No column is ever added to the skipped cells.
bool CsvExForEditor::ReadColumns(const HeaderRows& headers, SkippedCells& /*skipped*/) {
    if (headers.fifth.empty()) {
        return false;
    }
    for (std::size_t i = 0; i < headers.english.size(); ++i) {
        m_strArrEName.emplace_back(headers.english[i]);
        m_strArrCName.emplace_back(CellAt(headers.chinese, i));
        m_strArrSName.emplace_back(CellAt(headers.fifth, i));
        const std::string_view type = CellAt(headers.types, i);
        m_IndexType.push_back(CsvValueType::String2Type(type));
        // The enum value alone would lose the name that the file gave the type, so it is kept for
        // `GetTypeName`.
        if (m_IndexType.back() == eCsvValueType::eTypeUnknown) {
            m_otherTypes[i] = type;
        }
    }
    return true;
}

std::string CsvExForEditor::FifthLine() {
    return m_strArrSName.empty() ? CsvEx::FifthLine() : "SERVER," + Join(m_strArrSName);
}

}  // namespace LightQz
