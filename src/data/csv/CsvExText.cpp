/*
 * Converts a table between its text form and string rows in `m_dt`. `LoadStreamByString` cuts the
 * text into lines, finds the control row, lets `ReadColumns` build the columns and the map of
 * skipped positions, and passes each data line with that map to `ParseLine2`. `SaveStreamToString`
 * writes the lines in the order the loader expects. Most parsing works on views into the text or
 * into small buffers, so these must stay alive and unchanged while the views are in use.
 */
#include <algorithm>
#include <utility>

#include "data/csv/CsvEx.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"

// The text form of CsvEx: title lines, the control row with the display names, the program's names, the types, a fifth
// row, then the data. The first cell of every row is a label.

namespace LightQz {

namespace {

// Loading and saving share this label. Everything before the row that starts with it is title
// text.
constexpr std::string_view kControl = "控制列";

/// Splits at the first comma. A string without a comma goes entirely into the second part.
std::pair<std::string_view, std::string_view> SplitLabel(std::string_view line) {
    const std::size_t comma = line.find(',');
    // "a,5,6" gives "a" and "5,6", while "a" gives "" and "a". A line that consists of the control
    // label alone is therefore not recognised as the control row.
    return comma == std::string_view::npos ? std::pair(std::string_view(), line)
                                           : std::pair(line.substr(0, comma), line.substr(comma + 1));
}

std::vector<std::string_view> Cut(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    // Empty parts are kept, and the result has at least one part: "a,,b" gives three, and a text
    // that ends with the separator gives an empty last one.
    for (std::size_t end; (end = text.find(separator)) != std::string_view::npos; text.remove_prefix(end + 1)) {
        parts.push_back(text.substr(0, end));
    }
    parts.push_back(text);
    return parts;
}

/// Returns the line without its first carriage return. The result refers to `buffer` if the carriage return is not the
/// last character.
std::string_view WithoutReturn(std::string_view line, std::string& buffer) {
    const std::size_t position = line.find('\r');
    if (position == std::string_view::npos || position + 1 == line.size()) {
        // The usual case, a carriage return at the end or none at all, needs no copy: npos as the
        // length keeps the whole line.
        return line.substr(0, position);
    }
    buffer = line;
    buffer.erase(position, 1);
    return buffer;
}

/// The string starts with an opening bracket. Returns the length up to and including the matching closing bracket, or
/// npos if there is none.
std::size_t BracketLength(std::string_view text, char open, char close) {
    int64_t depth = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // The depth returns to 0 at the matching bracket: "[1,[2,3]],4" gives 9. Brackets inside
        // quoted text count as well.
        depth += text[i] == open ? 1 : text[i] == close ? -1 : 0;
        if (depth == 0) {
            return i + 1;
        }
    }
    return std::string_view::npos;
}

std::string QuotedIfNeeded(const std::string& cell) {
    // A quote further inside needs no quoting, because `ParseLine2` opens quotes only at the start
    // of a cell. The cell a,"b" is written as "a,""b""" with its inner quotes doubled.
    const bool needed = cell.starts_with('"') || cell.find(',') != std::string::npos;
    return needed ? '"' + runtime::text::Replace(cell, "\"", "\"\"") + '"' : cell;
}

}  // namespace

eCsvErrorInfo CsvEx::LoadStreamByString(std::string_view text) {
    if (text.empty()) {
        return eCsvErrorInfo::eNullStream;
    }
    // `ParseLine2` only ever sets the broken-row flag, so it has to be reset once before all rows.
    m_bBytes = m_bBrokenRows = false;
    const std::vector<std::string_view> lines = Cut(text, '\n');
    std::size_t control = 0;
    // If the control row has index 2, the program's names are at 3, the types at 4, the fifth row
    // at 5, and the data starts at 6.
    while (control < lines.size() && SplitLabel(lines[control]).first != kControl) {
        ++control;
    }
    ReadTitle(std::span(lines).first(control));
    if (control == lines.size()) {
        return eCsvErrorInfo::eCSVRuleError;
    }
    std::string buffer;
    if (control + 3 < lines.size()) {
        m_strLine5 = WithoutReturn(lines[control + 3], buffer);
    }
    // A line break at the end of the text leaves one empty last line, which is not a data row.
    // Only one such line is dropped.
    const std::size_t count = lines.size() - (WithoutReturn(lines.back(), buffer).empty() ? 1 : 0);
    if (count < 3) {
        runtime::Log::Error("无法打开表格请检查");
        return eCsvErrorInfo::eNullStream;
    }

    // The display names, the program's names and the types. All three rows must have cells after their labels.
    std::string buffers[3];
    // The views of all three headers are used together in `ReadColumns`, so each row has its own
    // buffer. A shared one would be overwritten by the next row.
    std::vector<std::string_view> headers[3];
    for (std::size_t i = 0; i < 3; ++i) {
        const std::size_t line = control + i;
        const std::string_view header =
            line < lines.size() ? SplitLabel(WithoutReturn(lines[line], buffers[i])).second : std::string_view();
        if (header.empty()) {
            return eCsvErrorInfo::eCSVRuleError;
        }
        headers[i] = Cut(header, ',');
    }
    const std::string_view fifth = control + 3 < lines.size() ? SplitLabel(m_strLine5).second : std::string_view();
    SkippedCells skipped;
    m_IndexType.clear();
    // Types were cleared above, but the names are appended, so the name lists must be empty for
    // the three to stay aligned.
    if (!ReadColumns(
            {headers[0], headers[1], headers[2], fifth.empty() ? std::vector<std::string_view>() : Cut(fifth, ',')},
            skipped)) {
        return eCsvErrorInfo::eCSVRuleError;
    }
    m_bSkippedColumns = !skipped.empty();
    if (!NoSame(m_strArrEName)) {
        return eCsvErrorInfo::eEnglishNameRepeat;
    }
    if (!NoSame(m_strArrCName)) {
        return eCsvErrorInfo::eChineseNameRepeat;
    }

    for (std::size_t i = control + 4; i < count; ++i) {
        std::optional<TextRow> row = ParseLine2(WithoutReturn(lines[i], buffer), skipped, m_bBrokenRows);
        // A row without any content ends the load with an error. The rows before it remain in the
        // table.
        if (!row) {
            return eCsvErrorInfo::eValueTypeError;
        }
        m_dt.push_back(std::move(*row));
    }
    return eCsvErrorInfo::eNone;
}

void CsvEx::ReadTitle(std::span<const std::string_view> lines) {
    for (const std::string_view line : lines) {
        // Lines are joined without a break, so several title lines are saved as one.
        m_strLine1 += line;
    }
}

bool CsvEx::ReadColumns(const HeaderRows& headers, SkippedCells& skipped) {
    for (std::size_t i = 0; i < headers.english.size(); ++i) {
        const eCsvValueType type = CsvValueType::String2Type(CellAt(headers.types, i));
        // A column needs both names and a known type. Positions count from the first cell after
        // the label, as in the row parsers: with the names "id", "" and "name", position 1 is
        // skipped and "name" becomes column 1.
        if (headers.english[i].empty() || CellAt(headers.chinese, i).empty() || type == eCsvValueType::eTypeUnknown) {
            // The type is kept for `ParseLine`, which needs it to find where a skipped array or
            // object cell ends.
            skipped.emplace(static_cast<int32_t>(i), type);
        } else {
            m_strArrEName.emplace_back(headers.english[i]);
            m_strArrCName.emplace_back(headers.chinese[i]);
            m_IndexType.push_back(type);
        }
    }
    return true;
}

std::optional<CsvEx::TextRow> CsvEx::ParseLine2(std::string_view line, const SkippedCells& skipped,
                                                bool& endsInQuotes) {
    const std::string_view cells = SplitLabel(line).second;
    TextRow row;
    std::string cell;
    // `quoted` means inside quotes. `pendingQuote` means that a quote was just seen there, which
    // either closes the cell or begins a doubled quote. `onlyQuotes` holds until the cell gets
    // another character, and only then may a quote open it. After the label, "a,""b""",5 gives the
    // cells a,"b" and 5.
    bool quoted = false, pendingQuote = false, onlyQuotes = true, allEmpty = true;
    int32_t position = 0;
    const auto endCell = [&] {
        // Skipped cells do not count for `allEmpty`, so a row with text only in skipped columns is
        // treated as empty.
        if (!skipped.contains(position)) {
            allEmpty = allEmpty && cell.empty();
            row.push_back(std::move(cell));
        }
        ++position;
        // The string may have been moved into the row, so it is reset before the next cell uses
        // it.
        cell.clear();
        quoted = pendingQuote = false;
        onlyQuotes = true;
    };
    for (const char c : cells) {
        if (c == '\r') {
            continue;
        }
        if (quoted) {
            if (pendingQuote) {
                pendingQuote = false;
                if (c == '"') {
                    cell += c;
                    continue;
                }
                quoted = false;  // this character is already outside the quotes
            } else if (c == '"') {
                pendingQuote = true;
                continue;
            } else {
                cell += c;
                onlyQuotes = false;
                continue;
            }
        }
        if (c == ',' || c == '\n') {
            endCell();
        } else if (c == '"' && onlyQuotes) {
            quoted = true;
        } else {
            cell += c;
            onlyQuotes = onlyQuotes && c == '"';
        }
    }
    // A quote as the last character leaves `pendingQuote` set and counts as the closing one.
    // Combining with the old value keeps the result of earlier rows.
    endsInQuotes |= quoted && !pendingQuote;
    // A comma at the end starts one more, empty cell: "5," gives "5" and "".
    if (cells.ends_with(',') || !cell.empty()) {
        endCell();
    }
    return allEmpty ? std::nullopt : std::optional(std::move(row));
}

std::optional<CsvEx::TextRow> CsvEx::ParseLine(int32_t nRow, const SkippedCells& skipped, std::string_view line) const {
    std::string_view rest = SplitLabel(line).second;
    TextRow row;
    // `position` counts all cells of the line, `row.size()` only the kept ones, which makes it the
    // index of the next column. The loop ends once each column has a cell. Quotes have no special
    // meaning here.
    for (int32_t position = 0; row.size() < m_IndexType.size(); ++position) {
        const auto skip = skipped.find(position);
        const eCsvValueType type = skip != skipped.end() ? skip->second : m_IndexType[row.size()];
        std::string_view cell;
        std::size_t comma = 0;
        if (type == eCsvValueType::eTypeArray || type == eCsvValueType::eTypeObject) {
            const bool array = type == eCsvValueType::eTypeArray;
            const char open = array ? '[' : '{', close = array ? ']' : '}';
            const std::size_t begin = rest.find(open);
            if (begin == std::string_view::npos) {
                // A comma at this point means an empty cell, which fails without a message.
                // Anything else is logged with its position counted from 1.
                if (!rest.starts_with(',')) {
                    runtime::Log::Error("配置表" + m_strFileName + "有错误" + std::to_string(nRow) + "行" +
                                        std::to_string(position + 1) + "列配置错误");
                }
                return std::nullopt;
            }
            const std::size_t length = BracketLength(rest.substr(begin), open, close);
            if (length == std::string_view::npos) {
                return std::nullopt;
            }
            cell = rest.substr(begin, length);
            // The search starts at the closing bracket, so commas inside the brackets are passed
            // over: for "[1,2],5" it starts at 4, finds the comma at 5 and leaves "5".
            comma = rest.find(',', begin + length - 1);
        } else {
            comma = rest.find(',');
            cell = rest.substr(0, comma);
        }
        if (skip == skipped.end()) {
            row.emplace_back(cell);
        }
        if (comma != std::string_view::npos) {
            rest.remove_prefix(comma + 1);
        }
    }
    return row;
}

bool CsvEx::NoSame(const Names& names) const {
    // With four names, 0 is compared with 2 and 1 with 3, so equal neighbours are not noticed.
    // This catches a table loaded twice without clearing its names: id, name, id, name.
    const std::size_t half = names.size() / 2;
    for (std::size_t i = 0; i < half; ++i) {
        if (!names[i].empty() && names[i] == names[i + half]) {
            runtime::Log::Error(m_strFileName + "--第" + std::to_string(i) + "列和第" + std::to_string(i + half) +
                                "列重复，重复的内容为：" + names[i]);
            return false;
        }
    }
    return true;
}

std::optional<std::string> CsvEx::FindUnevenRows() const {
    if (m_dt.empty()) {
        return std::nullopt;
    }
    const auto rows = static_cast<int64_t>(m_bBytes ? m_dtObject.size() : m_dt.size());
    const auto width = [this](int64_t row) { return m_bBytes ? m_dtObject[row].size() : m_dt[row].size(); };
    // The last row is left out. With 6 rows, 0 is compared with 4 and 1 with 3. The signed type
    // matters for a single row, where `rows - 2` is -1 and the loop does not run.
    for (int64_t i = 0, j = rows - 2; i < j; ++i, --j) {
        if (width(i) != width(j)) {
            return m_strFileName + "Csv文件有问题" + std::to_string(i + 1) + "与" + std::to_string(rows - 1 - i) +
                   "行的列数不相等 这两行里某行可能使用了";
        }
    }
    return std::nullopt;
}

bool CsvEx::CheckCSV() const {
    // Loading does not call this check, and a failure is only logged and returned, so the caller
    // decides what follows.
    const std::optional<std::string> uneven = FindUnevenRows();
    if (uneven) {
        runtime::Log::Warning(*uneven + "英文逗号(,)</color>");
    }
    return !uneven;
}

std::string CsvEx::FifthLine() {
    if (m_strLine5.empty()) {
        // The title is also stored as the fifth row, so `SaveStreamToString` has to fill and trim
        // `m_strLine1` before it calls this.
        m_strLine5 = m_strLine1;
    }
    return m_strLine5;
}

void CsvEx::SaveStreamToString(const RuvoStream* stream, std::vector<std::string>& lines) {
    // The stream is only tested for null. The output goes to `lines`, without line breaks.
    if (stream == nullptr) {
        return;
    }
    if (m_strLine1.empty()) {
        // A missing title gets one comma per column: three columns give "c,,,".
        m_strLine1 = "c" + std::string(m_strArrCName.size(), ',');
    } else if (m_strLine1.ends_with('\r')) {
        m_strLine1.pop_back();
    }
    lines.push_back(m_strLine1);
    lines.push_back(std::string(kControl) + "," + GetChineseName());
    const RowLabels labels = Labels();
    lines.push_back(std::string(labels.english) + "," + GetEnglishName());
    lines.push_back("," + GetTypeName());
    lines.push_back(FifthLine());
    for (const TextRow& row : m_dt) {
        // The last row is recognised by its address, so an equal row earlier in the table does not
        // get its label.
        std::string& line = lines.emplace_back(&row == &m_dt.back() ? labels.lastRow : "");
        // Rows are padded to the width of the first one. Longer rows keep their additional cells.
        const std::size_t width = std::max(m_dt.front().size(), row.size());
        for (std::size_t col = 0; col < width; ++col) {
            line.append(",").append(col < row.size() ? QuotedIfNeeded(row[col]) : "");
        }
    }
}

void CsvEx::SortByIndex() {
    // Empty rows and keys that are not numbers sort as 0. The stable sort keeps rows with equal
    // keys in their present order.
    const auto key = [](const TextRow& row) { return row.empty() ? 0 : TextToInt(row.front()); };
    std::stable_sort(m_dt.begin(), m_dt.end(), [&key](const TextRow& a, const TextRow& b) { return key(a) < key(b); });
}

}  // namespace LightQz
