/*
 * Reads and writes the binary form of a table, whose cells follow each other without separators,
 * so that reader and writer must agree on column types, pooling and skip set. With the fast-read
 * switch on, `LoadStream` reads only the column types and leaves the stream at the row count,
 * where `GetRows` and the cell getters continue. With the switch off, `LoadNamed` reads the header
 * strings and then all rows into `m_dtObject`. Pooled strings are stored as indexes, which are
 * resolved through a pool set for the current thread before loading and a dictionary set before
 * saving.
 */
#include <algorithm>

#include "data/csv/CsvEx.h"
#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

// The binary form of CsvEx, and the fast-read mode.

namespace LightQz {

namespace {

/// Returns the names of a header row without its first cell, which is the row's label.
CsvEx::Names HeaderNames(std::string_view header) {
    // Each name starts after a comma, so the text before the first one is dropped: ",id,name"
    // gives "id" and "name". A header without a comma gives no names, and a comma at the end gives
    // an empty last name.
    CsvEx::Names names;
    for (std::size_t comma = header.find(','); comma != std::string_view::npos;) {
        const std::size_t next = header.find(',', comma + 1);
        // If no comma follows, `next` is npos, which as a length takes the rest of the string and
        // also ends the loop.
        names.emplace_back(header.substr(comma + 1, next == std::string_view::npos ? next : next - comma - 1));
        comma = next;
    }
    return names;
}

void Append(CsvEx::Names& names, CsvEx::Names more) {
    names.insert(names.end(), std::make_move_iterator(more.begin()), std::make_move_iterator(more.end()));
}

bool Pooled(bool combined) {
    // Both the table's flag and the engine version must allow pooling. Loading and saving share
    // this test so that they choose the same string format.
    return combined && GlobalConfig::s_nEngineVersion > 1;
}

}  // namespace

const CsvStringPool& CsvEx::StringPool() {
    static const CsvStringPool kNone;
    // Falls back to an empty pool, so callers get a valid reference even when none is set. Do not
    // keep the reference beyond the next change of this thread's pool.
    return s_strPool != nullptr ? *s_strPool : kNone;
}

void CsvEx::ClearStringPool() {
    // Without the dictionary, `SaveStreamBytes` writes strings inline even for tables that combine
    // them.
    s_strPool.reset();
    m_strDic.reset();
}

void CsvEx::SetFaseRead(RuvoStream* stream, const SkipSet* skip) {
    // Both pointers are stored as they are, so the stream and the skip set must outlive the
    // fast-read mode.
    m_lFastRead = stream;
    m_mapSkipStrPool = skip;
    m_bCorruptRowCount = false;
}

RuvoStream* CsvEx::FastRead() const {
    // With the switch off, the getters use the stored rows even if a stream has been set.
    return GlobalConfig::s_bOpenFastCsvRead ? m_lFastRead : nullptr;
}

eCsvErrorInfo CsvEx::LoadStream(RuvoStream* stream, const SkipSet* skip) {
    if (stream == nullptr || stream->GetRest() == 0) {
        return eCsvErrorInfo::eNullStream;
    }
    if (!GlobalConfig::s_bOpenFastCsvRead) {
        return LoadNamed(*stream, skip);
    }
    const int32_t columns = stream->ReadInt();
    // Each column needs one integer. Dividing the remaining bytes, rather than multiplying the
    // count, keeps a huge count from overflowing. A count of zero or less passes and gives a table
    // without columns.
    if (columns > 0 && static_cast<uint32_t>(columns) > stream->GetRest() / RuvoStream::s_IntSize) {
        runtime::Log::Error(m_strFileName + ": the table is too short for " + std::to_string(columns) + " columns");
        return eCsvErrorInfo::eCSVRuleError;
    }
    m_IndexType.clear();
    for (int32_t i = 0; i < columns; ++i) {
        m_IndexType.push_back(static_cast<eCsvValueType>(stream->ReadInt()));
    }
    return eCsvErrorInfo::eNone;
}

// Reads the strings in stored order: title, display names, program names, types, fifth row. Names
// and rows are appended to what the table already holds, while the types are replaced, so a table
// that is loaded again needs `ForceReload` and `Clear` first.
eCsvErrorInfo CsvEx::LoadNamed(RuvoStream& stream, const SkipSet* skip) {
    m_bBytes = true;
    m_strLine1 = stream.ReadString();
    const std::string chinese = stream.ReadString();
    const std::string english = stream.ReadString();
    if (english.empty()) {
        return eCsvErrorInfo::eCSVRuleError;
    }
    Append(m_strArrEName, HeaderNames(english));
    if (!NoSame(m_strArrEName)) {
        return eCsvErrorInfo::eEnglishNameRepeat;
    }
    if (chinese.empty()) {
        return eCsvErrorInfo::eCSVRuleError;
    }
    Append(m_strArrCName, HeaderNames(chinese));
    if (!NoSame(m_strArrCName)) {
        return eCsvErrorInfo::eChineseNameRepeat;
    }
    const std::string types = stream.ReadString();
    if (types.empty()) {
        return eCsvErrorInfo::eCSVRuleError;
    }
    m_IndexType.clear();
    for (const std::string& name : HeaderNames(types)) {
        m_IndexType.push_back(CsvValueType::String2Type(name));
    }
    m_strLine5 = stream.ReadString();

    const bool pooled = Pooled(m_bCombineStr);
    const std::optional<int32_t> rows = ReadRowCount(stream, skip, pooled);
    if (!rows) {
        return eCsvErrorInfo::eCSVRuleError;
    }
    // `ReadRowCount` has already checked the count against the remaining bytes, so a damaged count
    // cannot cause an enormous reservation.
    m_dtObject.reserve(m_dtObject.size() + *rows);
    for (int32_t i = 0; i < *rows; ++i) {
        m_dtObject.push_back(pooled ? GetLineCombinStr(stream, skip) : GetLine(stream));
    }
    return eCsvErrorInfo::eNone;
}

/// Logs an error and returns none if the remaining bytes cannot hold the rows. A negative count reads as 0.
std::optional<int32_t> CsvEx::ReadRowCount(RuvoStream& stream, const SkipSet* skip, bool pooled) const {
    const int32_t rows = std::max(stream.ReadInt(), 0);
    // Adds up the fewest bytes a row can take. An inline string counts only with its length
    // prefix, so the check can pass and a long string may still run past the end.
    int64_t width = 0;
    for (std::size_t col = 0; col < m_IndexType.size(); ++col) {
        switch (m_IndexType[col]) {
            case eCsvValueType::eTypeBool: width += RuvoStream::s_BoolSize; break;
            case eCsvValueType::eTypeDouble: width += RuvoStream::s_DoubleSize; break;
            case eCsvValueType::eTypeString:
            case eCsvValueType::eTypeArray:
            case eCsvValueType::eTypeObject: {
                const bool inFull = !pooled || (skip != nullptr && skip->contains(static_cast<int32_t>(col)));
                width += inFull ? RuvoStream::s_ShortSize : RuvoStream::s_IntSize;
                break;
            }
            default: width += RuvoStream::s_IntSize;
        }
    }
    // A width of at least 1 also limits the count of a table without columns: 10 rows then need 10
    // bytes. The product is computed in 64 bits and cannot overflow.
    if (rows * std::max<int64_t>(width, 1) > stream.GetRest()) {
        runtime::Log::Error(m_strFileName + ": the table is too short for " + std::to_string(rows) + " rows");
        return std::nullopt;
    }
    return rows;
}

template <class ReadText>
CsvEx::ObjectRow CsvEx::ReadRow(RuvoStream& stream, ReadText readText) const {
    // Reads one cell per column in column order. The two string layouts differ only in `readText`.
    // Each value keeps the exact type of its column, which `SaveCell` relies on.
    ObjectRow row(m_IndexType.size());
    for (std::size_t col = 0; col < row.size(); ++col) {
        switch (m_IndexType[col]) {
            case eCsvValueType::eTypeNumber: row[col] = stream.ReadFloat(); break;
            case eCsvValueType::eTypeInt: row[col] = stream.ReadInt(); break;
            case eCsvValueType::eTypeUint: row[col] = stream.ReadUInt(); break;
            case eCsvValueType::eTypeBool: row[col] = stream.ReadBool(); break;
            case eCsvValueType::eTypeDouble: row[col] = stream.ReadDouble(); break;
            case eCsvValueType::eTypeString:
            case eCsvValueType::eTypeArray:
            case eCsvValueType::eTypeObject: row[col] = readText(static_cast<int32_t>(col)); break;
            // The size of a cell of unknown type is unknown too, so the cells after it could not
            // be found.
            default: throw OutOfRanceError();
        }
    }
    return row;
}

CsvEx::ObjectRow CsvEx::GetLine(RuvoStream& stream) const {
    return ReadRow(stream, [&stream](int32_t) { return stream.ReadString(); });
}

CsvEx::ObjectRow CsvEx::GetLineCombinStr(RuvoStream& stream, const SkipSet* skip) const {
    return ReadRow(stream, [&](int32_t col) { return _LoadStringByPool(stream, col, skip); });
}

std::string CsvEx::_LoadStringByPool(RuvoStream& stream, int32_t column, const SkipSet* skip) const {
    // Columns in the skip set hold inline text even in a pooled table. The set must therefore
    // equal the one used for saving, or an index would be taken for a length.
    return skip != nullptr && skip->contains(column) ? ReadSkippedText(stream)
                                                     : std::string(StringPool()[stream.ReadInt()]);
}

std::string CsvEx::ReadSkippedText(RuvoStream& stream) const {
    if (m_bKeepSkippedText) {
        return stream.ReadString();
    }
    // Moves past the text without building a string. Both branches have to consume the whole cell,
    // because the next one starts right behind it.
    const uint16_t size = stream.ReadUShort();
    stream.Skip(size);
    return "";
}

void CsvEx::SaveStreamBytes(RuvoStream& stream, const SkipSet* skip) {
    // Text rows always get the layout without names. The switch selects it for typed rows as well.
    if (!m_bBytes || GlobalConfig::s_bOpenFastCsvRead) {
        stream.WriteInt(static_cast<int32_t>(m_IndexType.size()));
        for (const eCsvValueType type : m_IndexType) {
            stream.WriteInt(static_cast<int32_t>(type));
        }
    } else {
        m_strLine1.clear();
        m_strLine5.clear();
        stream.WriteString("");
        // Every header starts with a label or an empty cell, which `HeaderNames` drops when the
        // table is read back.
        stream.WriteString("控制列," + GetChineseName());
        stream.WriteString("," + GetEnglishName());
        stream.WriteString("," + GetTypeName());
        stream.WriteString("");
    }
    // Counts the stored rows directly, since `GetRows` could take its number from a fast-read
    // stream.
    const auto rows = static_cast<int32_t>(m_bBytes ? m_dtObject.size() : m_dt.size());
    const int32_t columns = GetCols();
    // Pooling also needs a dictionary on this thread. Without one, all strings are written inline.
    const bool pooled = m_strDic && Pooled(m_bCombineStr);
    stream.WriteInt(rows);
    for (int32_t row = 0; row < rows; ++row) {
        for (int32_t col = 0; col < columns; ++col) {
            SaveCell(stream, row, col, pooled && (skip == nullptr || !skip->contains(col)));
        }
    }
}

void CsvEx::SaveCell(RuvoStream& stream, int32_t row, int32_t col, bool pooled) const {
    // `As` throws if the value's type differs from the column's.
    const runtime::Value value = m_bBytes ? GetObjectData(row, col) : runtime::Value();
    // Text rows are parsed here, and a cell that does not parse as a number is written as 0. Each
    // case has to write the same kind of value that `ReadRow` reads for that type.
    const std::string text = CellText(row, col);
    switch (GetCsvType(col)) {
        case eCsvValueType::eTypeNumber:
            stream.WriteFloat(m_bBytes ? value.As<float>() : runtime::ParseFloat(text).value_or(0));
            break;
        case eCsvValueType::eTypeInt:
            stream.WriteInt(m_bBytes ? value.As<int32_t>() : runtime::ParseInt(text).value_or(0));
            break;
        case eCsvValueType::eTypeUint:
            stream.WriteUInt(m_bBytes ? value.As<uint32_t>() : runtime::ParseUInt(text).value_or(0));
            break;
        case eCsvValueType::eTypeBool: stream.WriteBool(m_bBytes ? value.As<bool>() : TextToBool(text)); break;
        case eCsvValueType::eTypeDouble:
            stream.WriteDouble(m_bBytes ? value.As<double>() : runtime::ParseDouble(text).value_or(0));
            break;
        case eCsvValueType::eTypeString:
        case eCsvValueType::eTypeArray:
        case eCsvValueType::eTypeObject:
            if (pooled) {
                const auto found = m_strDic->find(text);
                // Text that is missing from the dictionary is written as index 0, without an
                // error.
                stream.WriteInt(found != m_strDic->end() ? found->second : 0);
            } else {
                stream.WriteString(text);
            }
            break;
        default:
            throw runtime::ApplicationError("无法认知的数据格式导致csv保存失败在" + m_strFileName + "第" +
                                            std::to_string(row) + "行" + std::to_string(col) + "列");
    }
}

void CsvEx::UnLoadUnuse() {
    // Names and types stay, so the column getters keep working after the rows are gone.
    m_dt = {};
    m_dtObject = {};
}

void CsvEx::ForceReload() {
    // The loaders append names, and `ReadTitle` appends to the title, so leftovers would mix with
    // the next table. The rows are not touched here.
    ClearTitle();
    m_strLine1.clear();
    m_strLine5.clear();
}

}  // namespace LightQz
