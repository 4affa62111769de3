#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "data/csv/CsvText.h"
#include "data/csv/CsvValueType.h"
#include "runtime/core/Value.h"

namespace LightQz {

class RuvoStream;

/// One data table in memory, with named, typed columns. Tables are authored as text and shipped in binary form. Rows
/// hold strings after loading the text form, and typed values (`IsBytes`) after loading the binary form.
///
/// In fast-read mode, which the typed tables use while loading, the table stores no rows: the getters read the next
/// cell from the stream and ignore their row and column arguments.
///
/// Column 0 is the key. Indexes outside the table read as 0, false or "", and writes there do nothing.
class CsvEx {
public:
    using Names = std::vector<std::string>;
    using Types = std::vector<eCsvValueType>;
    using TextRow = std::vector<std::string>;
    using ObjectRow = std::vector<runtime::Value>;
    /// Columns whose strings are stored inline rather than pooled in the binary form, and are skipped when it is read.
    using SkipSet = std::set<int32_t>;
    /// Cells of the text form that belong to no column, by position.
    using SkippedCells = std::map<int32_t, eCsvValueType>;

    CsvEx() = default;
    CsvEx(const CsvEx&) = default;
    CsvEx(CsvEx&&) = default;
    CsvEx& operator=(const CsvEx&) = default;
    CsvEx& operator=(CsvEx&&) = default;
    virtual ~CsvEx() = default;
    /// Returns an empty table of the same class.
    virtual std::unique_ptr<CsvEx> NewEmpty() const { return std::make_unique<CsvEx>(); }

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
    std::string GetChineseName() const;  // all names, joined by ","
    std::string GetEnglishName() const;
    virtual std::string GetTypeName() const;
    void SetTitle(Names chineseNames, Names englishNames, Types types);
    void ClearTitle();

    // Cells. The first group reads text rows, `GetObjectData` binary ones.
    int32_t GetRows();
    std::string GetData(int32_t row, int32_t col);
    int32_t GetIntData(int32_t row, int32_t col);
    int32_t GetUIntData(int32_t row, int32_t col);
    virtual float GetFloatData(int32_t row, int32_t col);
    virtual double GetDoubleData(int32_t row, int32_t col);
    bool GetBoolData(int32_t row, int32_t col);
    runtime::Value GetObjectData(int32_t row, int32_t col) const;
    /// Returns the cell as a string, for both text rows and binary rows.
    std::string CellText(int32_t row, int32_t col) const;
    /// Appends an empty text or binary row, depending on `IsBytes`, and returns its index.
    int32_t AddRow();
    void SetData(int32_t row, int32_t col, std::optional<std::string> value);
    /// A none value stores the zero of the column's type.
    void SetObjectData(int32_t row, int32_t col, runtime::Value value);
    /// Removes the rows, and with `bDeep` also the columns.
    void Clear(bool bDeep);

    /// Returns all keys, each followed by ";".
    std::string GetAllKeyString() const;
    /// Returns the row's cells, each as "column_text;".
    std::string GetOneKeyString(int32_t row) const;

    // Text form.
    eCsvErrorInfo LoadStreamByString(std::string_view text);
    /// Whether the text had columns without a name or a known type. They were dropped, so saving would lose them.
    bool HasSkippedColumns() const { return m_bSkippedColumns; }
    /// Whether a row of the text ended inside quotes, as at a line break in a cell. What follows it became another row.
    bool HasBrokenRows() const { return m_bBrokenRows; }
    /// Appends the table to `lines`. A cell that contains a comma or begins with a quote is written in quotes.
    void SaveStreamToString(const RuvoStream* stream, std::vector<std::string>& lines);
    /// Sorts the rows by the number in column 0.
    virtual void SortByIndex();
    /// Splits a line into cells, without its label and the skipped cells. Returns none if all cells are empty. Sets
    /// `endsInQuotes` if the last cell lacks its closing quote.
    static std::optional<TextRow> ParseLine2(std::string_view line, const SkippedCells& skipped, bool& endsInQuotes);
    /// Like `ParseLine2`, but an array or object cell extends to its closing bracket and may contain commas.
    std::optional<TextRow> ParseLine(int32_t nRow, const SkippedCells& skipped, std::string_view line) const;
    /// Checks that rows have equal length, by comparing each row of the first half with one row of the second half.
    virtual bool CheckCSV() const;
    /// Returns false if a name in the first half equals the name at the same index of the second half.
    bool NoSame(const Names& names) const;

    // Binary form. There are two layouts: column names are omitted when the fast-read switch is on and for tables of
    // text rows.
    eCsvErrorInfo LoadStream(RuvoStream* stream, const SkipSet* skip);
    void SaveStreamBytes(RuvoStream& stream, const SkipSet* skip);
    ObjectRow GetLine(RuvoStream& stream) const;
    ObjectRow GetLineCombinStr(RuvoStream& stream, const SkipSet* skip) const;
    /// Enters fast-read mode, or leaves it if `stream` is null. The caller keeps ownership of the stream.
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
    /// Whether string cells are stored as indexes into the string pool.
    bool m_bCombineStr = false;

    // The string pools of the packs that this thread is reading and writing. They are empty at other times.
    static void SetStringPool(std::shared_ptr<const CsvStringPool> pool) { s_strPool = std::move(pool); }
    static const CsvStringPool& StringPool();
    static void SetStringDic(std::unordered_map<std::string, int32_t> indexes) { m_strDic = std::move(indexes); }
    static void ClearStringPool();

    // Helpers for code that reads cells directly.
    /// Reads past a cell of the skip set's columns, and returns it only after `KeepSkippedText`. Throws OutOfRanceError
    /// if it extends past the end of the stream.
    std::string ReadSkippedText(RuvoStream& stream) const;
    /// Parse a cell of the text form, in which "TRUE" and "FALSE" are also valid numbers.
    static int32_t TextToInt(std::string_view cell);
    static bool TextToBool(std::string_view cell);

    /// Makes the pooled readers return the cells of the skip set's columns, which they otherwise drop.
    void KeepSkippedText() { m_bKeepSkippedText = true; }

protected:
    /// The cells of the four header rows of the text form, without their labels. A missing fifth row has none.
    struct HeaderRows {
        std::vector<std::string_view> chinese, english, types, fifth;
    };
    /// The first cells of the rows of the text form that carry no data.
    struct RowLabels {
        std::string_view english, lastRow;
    };

    // The authoring tools' model replaces these steps of the text form.
    virtual void ReadTitle(std::span<const std::string_view> lines);
    /// Appends the columns, and enters the positions that are none in `skipped`. Returns false for invalid headers.
    virtual bool ReadColumns(const HeaderRows& headers, SkippedCells& skipped);
    virtual RowLabels Labels() const { return {}; }
    virtual std::string FifthLine();

    /// The pair of rows, if any, for which `CheckCSV` fails, as the start of its message.
    std::optional<std::string> FindUnevenRows() const;
    static std::string Join(const Names& names);
    /// The cell at this position, or an empty one if the row is shorter.
    static std::string_view CellAt(std::span<const std::string_view> row, std::size_t position) {
        return position < row.size() ? row[position] : std::string_view();
    }

    std::vector<TextRow> m_dt;
    Types m_IndexType;
    Names m_strArrCName, m_strArrEName;
    std::string m_strLine1;  // the title lines above the column names

private:
    std::string _LoadStringByPool(RuvoStream& stream, int32_t column, const SkipSet* skip) const;
    template <class ReadText>
    ObjectRow ReadRow(RuvoStream& stream, ReadText readText) const;
    eCsvErrorInfo LoadNamed(RuvoStream& stream, const SkipSet* skip);
    void SaveCell(RuvoStream& stream, int32_t row, int32_t col, bool pooled) const;
    std::optional<int32_t> ReadRowCount(RuvoStream& stream, const SkipSet* skip, bool pooled) const;

    std::vector<ObjectRow> m_dtObject;
    bool m_bBytes = false;
    std::string m_strFileName;
    std::string m_strLine5;  // the row between types and data
    int32_t m_nRows = -1;    // fast-read mode: -1 until read
    bool m_bCorruptRowCount = false;
    bool m_bKeepSkippedText = false;
    bool m_bSkippedColumns = false, m_bBrokenRows = false;
    RuvoStream* m_lFastRead = nullptr;
    const SkipSet* m_mapSkipStrPool = nullptr;

    static inline thread_local std::shared_ptr<const CsvStringPool> s_strPool;
    static inline thread_local std::optional<std::unordered_map<std::string, int32_t>> m_strDic;
};

}  // namespace LightQz
