#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "data/csv/CsvText.h"
#include "data/csv/CsvValueType.h"
#include "runtime/core/Value.h"

namespace LightQz {

class RuvoStream;

/// One data table in memory: named, typed columns and rows of cells. Tables are authored as text and travel in binary
/// form. The rows are texts after reading the text form, and typed values (`IsBytes`) after reading the binary form.
///
/// In fast-read mode, which the typed tables use while they load, a table has no rows at all: the getters take the next
/// cell straight from the stream, whatever row and column they are asked for.
///
/// Column 0 is the key. Indexes outside the table read as 0, false or "", and writes there do nothing.
class CsvEx {
public:
    using Names = std::vector<std::string>;
    using Types = std::vector<eCsvValueType>;
    using TextRow = std::vector<std::string>;
    using ObjectRow = std::vector<runtime::Value>;
    /// Columns whose texts stand in full in the binary form and are stepped over when it is read.
    using SkipSet = std::set<int32_t>;
    /// Cells of the text form that belong to no column, by position.
    using SkippedCells = std::map<int32_t, eCsvValueType>;

    bool IsBytes() const { return m_bBytes; }
    void SetIsBytes(bool value) { m_bBytes = value; }
    /// The table's name, for messages.
    const std::string& FileName() const { return m_strFileName; }
    void SetFileName(std::string value) { m_strFileName = std::move(value); }

    // Columns.
    int32_t GetCols() const;
    eCsvValueType GetCsvType(int32_t col) const;
    const Types& ColumnTypes() const { return m_IndexType; }
    std::string GetChineseNameByIndex(int32_t i) const;
    std::string GetEnglishNameByIndex(int32_t i) const;
    std::string GetChineseName() const;  // all, joined by ","
    std::string GetEnglishName() const;
    std::string GetTypeName() const;
    void SetTitle(Names chineseNames, Names englishNames, Types types);
    void ClearTitle();

    // Cells. The first group reads text rows, `GetObjectData` binary ones.
    int32_t GetRows();
    std::string GetData(int32_t row, int32_t col);
    int32_t GetIntData(int32_t row, int32_t col);
    int32_t GetUIntData(int32_t row, int32_t col);
    float GetFloatData(int32_t row, int32_t col);
    double GetDoubleData(int32_t row, int32_t col);
    bool GetBoolData(int32_t row, int32_t col);
    runtime::Value GetObjectData(int32_t row, int32_t col) const;
    /// The cell as text, whichever kind of rows the table has.
    std::string CellText(int32_t row, int32_t col) const;
    /// Appends an empty row of the kind that the table has and answers its index.
    int32_t AddRow();
    void SetData(int32_t row, int32_t col, std::optional<std::string> value);
    /// None stands for the zero of the column's type.
    void SetObjectData(int32_t row, int32_t col, runtime::Value value);
    /// Drops the rows; `bDeep` the columns, too.
    void Clear(bool bDeep);

    /// Each key followed by ";".
    std::string GetAllKeyString() const;
    /// Each cell of the row as "column_text;".
    std::string GetOneKeyString(int32_t row) const;

    // Text form.
    eCsvErrorInfo LoadStreamByString(std::string_view text);
    /// Appends the table to `lines`. Cells are written as they are: one that holds a comma reads back as two.
    void SaveStreamToString(const RuvoStream* stream, std::vector<std::string>& lines);
    /// By the number in column 0.
    void SortByIndex();
    /// A line's cells without its label and the skipped ones; none when all are empty.
    static std::optional<TextRow> ParseLine2(std::string_view line, const SkippedCells& skipped);
    /// The same, but arrays and objects reach to their closing bracket, commas included.
    std::optional<TextRow> ParseLine(int32_t nRow, const SkippedCells& skipped, std::string_view line) const;
    /// Whether the rows are equally long, as far as comparing each of the first half with one of the second tells.
    bool CheckCSV() const;
    /// False when a name of the first half stands at the same place of the second half.
    bool NoSame(const Names& names) const;

    // Binary form. Two of them: with the fast-read switch on, and for all tables of texts, columns have no names.
    eCsvErrorInfo LoadStream(RuvoStream* stream, const SkipSet* skip);
    void SaveStreamBytes(RuvoStream& stream, const SkipSet* skip);
    ObjectRow GetLine(RuvoStream& stream) const;
    ObjectRow GetLineCombinStr(RuvoStream& stream, const SkipSet* skip) const;
    /// Enters fast-read mode, or leaves it with null. The stream is the caller's.
    void SetFaseRead(RuvoStream* stream, const SkipSet* skip);
    /// The stream of the fast-read mode, or null.
    RuvoStream* FastRead() const;
    const SkipSet* FastReadSkips() const { return m_mapSkipStrPool; }
    /// Whether fast-read mode found a row count that the remaining bytes cannot hold. `GetRows` then returns 0.
    bool HasCorruptRowCount() const { return m_bCorruptRowCount; }
    /// Frees the rows, which the typed table no longer needs.
    void UnLoadUnuse();
    /// Makes the table ready for another load.
    void ForceReload();
    /// Whether texts are kept in the pool.
    bool m_bCombineStr = false;

    // The pools of the pack that is being read and of the one that is being written. Empty outside of that.
    static void SetStringPool(std::shared_ptr<const CsvStringPool> pool) { s_strPool = std::move(pool); }
    static const CsvStringPool& StringPool();
    static void SetStringDic(std::unordered_map<std::string, int32_t> indexes) { m_strDic = std::move(indexes); }
    static void ClearStringPool();

    // What is shared with those who read cells themselves.
    /// Steps over a text that stands in full. Throws OutOfRanceError where it passes the end.
    static void SkipText(RuvoStream& stream);
    /// As the text form has it: "TRUE" and "FALSE" are numbers, too.
    static int32_t TextToInt(std::string_view cell);
    static bool TextToBool(std::string_view cell);

private:
    static std::string _LoadStringByPool(RuvoStream& stream, int32_t column, const SkipSet* skip);
    template <class ReadText>
    ObjectRow ReadRow(RuvoStream& stream, ReadText readText) const;
    eCsvErrorInfo LoadNamed(RuvoStream& stream, const SkipSet* skip);
    void SaveCell(RuvoStream& stream, int32_t row, int32_t col, bool pooled) const;
    std::optional<int32_t> ReadRowCount(RuvoStream& stream, const SkipSet* skip, bool pooled) const;

    std::vector<TextRow> m_dt;
    std::vector<ObjectRow> m_dtObject;
    Types m_IndexType;
    Names m_strArrCName, m_strArrEName;
    bool m_bBytes = false;
    std::string m_strFileName;
    std::string m_strLine1;  // everything above the columns' names
    std::string m_strLine5;  // the row between types and data
    int32_t m_nRows = -1;    // fast-read mode: -1 until read
    bool m_bCorruptRowCount = false;
    RuvoStream* m_lFastRead = nullptr;
    const SkipSet* m_mapSkipStrPool = nullptr;

    static inline std::shared_ptr<const CsvStringPool> s_strPool;
    static inline std::optional<std::unordered_map<std::string, int32_t>> m_strDic;
};

}  // namespace LightQz
