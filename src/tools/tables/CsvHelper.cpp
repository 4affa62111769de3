/*
 * Converts tables between csv files, `CsvEx` objects, their binary form and the pack that joins
 * many of them. Reading goes from bytes through `Decode` to UTF-8 text and then to the table's
 * parser. Saving is strict: the text is parsed again and the encoding reversed before the file is
 * touched. Exporting is lenient: `ParseForExport` logs faults, blanks bad cells and goes on. The
 * pack relies on a string dictionary shared by all `CsvEx` objects, which must be set before the
 * tables are written and cleared afterwards.
 */
#include "tools/tables/CsvHelper.h"

#include <algorithm>
#include <bit>
#include <unordered_map>
#include <utility>

#include "data/csv/AllCSV.h"
#include "data/csv/CsvWrapper.h"
#include "data/stream/RuvoStream.h"
#include "kernel/config/ProjectQz.h"
#include "resources/core/AllResinfo_Csv.h"
#include "runtime/core/Encoding.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Required.h"
#include "runtime/core/Scope.h"
#include "runtime/platform/Files.h"
#include "tools/tables/EditorPaths.h"

namespace LightQz {

using runtime::Files;

namespace {

constexpr const char *kCsvFolder = "/config/csv/", *kEngineCsvFolder = "/config/csv/enginecsv/";

/// The files below `kCsvFolder`, in the order of `eAllCSV`.
constexpr const char* kCsvFiles[] = {
    "enginecsv/resinfo",
    "animation",
    "displayconfig",
    "map",
    "photostage",
    "enginecsv/objectanimationresid",
    "enginecsv/resourcereleaseship",
    "virtualpoint",
    "enginecsv/shaderindex",
    "posteffect",
    "uiinfo",
    "floatstring",
    "featureinfo",
    "elementinfo",
    "cutsceneinfo",
    "scene2dinfo",
};

// `name` is what the text functions take as the encoding, and `mark` is the byte-order mark at the
// start of a file, empty for an encoding without one.
struct EncodingInfo {
    const char* name;
    std::string_view mark;
};
/// In the order of `TextEncoding`.
constexpr EncodingInfo kEncodings[] = {
    {"gbk", ""}, {"utf-8", "\xEF\xBB\xBF"}, {"utf-16le", "\xFF\xFE"}, {"utf-16be", "\xFE\xFF"}};

const EncodingInfo& InfoOf(TextEncoding encoding) {
    return kEncodings[static_cast<std::size_t>(encoding)];
}

// The result is only a view, so the bytes must outlive it.
std::string_view AsChars(std::span<const uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Encodes the text and decodes it again, and refuses to write if the two differ. The separate
// search for U+FFFD is needed because that character survives the round trip in UTF-8, although it
// shows that something was lost earlier.
void WriteEncoded(const std::string& file, std::string_view text, TextEncoding encoding) {
    const EncodingInfo& info = InfoOf(encoding);
    const std::string bytes = runtime::text::Encode(text, info.name);
    // Reading replaces what it cannot decode by this character, and writing what it cannot encode by a question mark.
    if (text.find("\uFFFD") != std::string_view::npos || runtime::text::Decode(bytes, info.name) != text) {
        throw runtime::ApplicationError(file + " is not saved, because some of its characters would be lost in " +
                                        info.name + ".");
    }
    // The new file takes the place of the old one. It must not replace a link, because the author keeps the table at
    // its target, nor a file that the author has locked.
    using std::filesystem::perms;
    // `canonical` follows links to the real file but fails if there is none. A new file is
    // therefore written at the path as given, without the check of its permissions.
    std::error_code missing;
    std::filesystem::path target = std::filesystem::canonical(Files::Path(file), missing);
    if (missing) {
        target = Files::Path(file);
    } else if ((std::filesystem::status(target).permissions() & perms::owner_write) == perms::none) {
        throw runtime::IoError("Cannot write " + file + ": it is read-only.");
    }
    Files::WriteText(target.string(), std::string(info.mark) + bytes);
}

/// Throws ApplicationError if the table would be read differently from this text form of it.
void RequireReadable(std::string_view text, CsvEx& table, const std::string& file) {
    // Parses the text into a new table of the same class and compares the two, so that the reading
    // rules of that class apply. The header is compared first, because the cells can only be
    // matched once the columns agree.
    const auto fail = [&file](const std::string& reason) {
        throw runtime::ApplicationError(file + " is not saved, because " + reason + ".");
    };
    if (table.IsBytes()) {
        fail("a binary table has no text cells");
    }
    const std::unique_ptr<CsvEx> saved = table.NewEmpty();
    // A value type error alone does not refuse the table. The comparison of the cells below
    // decides whether anything has changed.
    const eCsvErrorInfo result = saved->LoadStreamByString(text);
    if ((result != eCsvErrorInfo::eNone && result != eCsvErrorInfo::eValueTypeError) ||
        saved->GetCols() != table.GetCols() || saved->GetTypeName() != table.GetTypeName() ||
        saved->GetChineseName() != table.GetChineseName() || saved->GetEnglishName() != table.GetEnglishName()) {
        fail("a column has no type, or its name is missing, repeated, or has a comma or a line break");
    }
    // A table of five rows that is read back as four fails at index 4 at the latest, which the
    // message calls row 5.
    for (int32_t row = 0; row < table.GetRows(); ++row) {
        bool same = row < saved->GetRows();
        for (int32_t col = 0; same && col < table.GetCols(); ++col) {
            same = saved->GetData(row, col) == table.GetData(row, col);
        }
        if (!same) {
            fail("row " + std::to_string(row + 1) + " is empty or has a line break in a cell");
        }
    }
}

/// Whether the binary form can hold the cell. An empty cell is also a 0.
bool IsStorable(const std::string& cell, eCsvValueType type) {
    // Cells of the other types, unknown ones included, are limited by their length in bytes: 32767
    // pass and 32768 do not.
    switch (type) {
        case eCsvValueType::eTypeNumber: return cell.empty() || runtime::ParseFloat(cell);
        case eCsvValueType::eTypeInt: return cell.empty() || runtime::ParseInt(cell);
        case eCsvValueType::eTypeUint: return cell.empty() || runtime::ParseUInt(cell);
        case eCsvValueType::eTypeDouble: return cell.empty() || runtime::ParseDouble(cell);
        default: return cell.size() <= INT16_MAX;
    }
}

/// Loads whatever can be parsed, because one fault must not keep the other rows and tables out of the game. Returns
/// whether that is all, and logs an error for each kind of fault.
bool ParseForExport(CsvEx& table, std::string_view text) {
    bool isWhole = true;
    const auto report = [&](const std::string& fault) {
        runtime::Log::Error("The table \"" + table.FileName() + "\" has " + fault);
        isWhole = false;
    };
    // The decoder puts this character in place of bytes that it cannot read, so finding it means
    // that the file did not match its encoding.
    if (text.find("\uFFFD") != std::string_view::npos) {
        report("characters that are not valid in its encoding.");
    }
    // Any code but `eNone` makes the table incomplete, but the rows that were parsed before the
    // error stay in it and go through the checks below.
    if (table.LoadStreamByString(text) != eCsvErrorInfo::eNone) {
        report("an error after its row " + std::to_string(table.GetRows()) + ". The rest of it is not exported.");
    }
    if (table.HasBrokenRows()) {
        report("a line break in a quoted cell. What follows it is exported as another row.");
    }
    bool isStorable = true;
    for (int32_t row = 0; row < table.GetRows(); ++row) {
        for (int32_t col = 0; col < table.GetCols(); ++col) {
            if (IsStorable(table.GetData(row, col), table.GetCsvType(col))) {
                continue;
            }
            // `exchange` returns true only the first time, so a table with 300 bad cells logs one
            // error, while each of the cells is still blanked below.
            if (std::exchange(isStorable, false)) {
                report("no valid " + std::string(CsvValueType::Type2String(table.GetCsvType(col))) + " in row " +
                       std::to_string(row + 1) + ", column \"" + table.GetEnglishNameByIndex(col) +
                       "\". Such cells are exported as 0 or empty.");
            }
            // An empty cell passes `IsStorable` for every type, so after this loop the binary form
            // can hold all cells.
            table.SetData(row, col, "");
        }
    }
    return isWhole;
}

std::vector<uint8_t> BinaryFormOf(CsvEx& table, const CsvEx::SkipSet* skip) {
    RuvoStream stream(MemoryBuffer(), false);
    table.SaveStreamBytes(stream, skip);
    return stream.PopBuffer().Take();
}

/// The wrapper knows which columns the client reads from outside the string pool. Only the catalogue has any. Clears
/// `areWhole` if the table is not whole.
std::unique_ptr<CsvWrapper> ReadTableForPack(const std::string& file, bool& areWhole) {
    const std::filesystem::path location = Files::Path(file);
    std::string text;
    // Whatever goes wrong with the file is rethrown with the file's name, because a pack is built
    // from many files and the original error need not say which one failed.
    try {
        const std::vector<uint8_t> bytes = Files::Read(file);
        text = CsvHelper::Decode(bytes, CsvHelper::GetEncoding(bytes));
    } catch (const runtime::Error& error) {
        throw runtime::ApplicationError("在处理表" + location.filename().string() + "时出现不可预知的错误" +
                                        error.what());
    }
    auto table = std::make_unique<CsvEx>();
    // The name must be set before the parsing, because the log messages use it. It also selects
    // the wrapper below and is written into the pack. For "a/map.csv" it is "map".
    table->SetFileName(location.stem().string());
    table->m_bCombineStr = true;
    areWhole &= ParseForExport(*table, text);
    auto wrapper = AllCSV::String2Type(table->FileName()) == eAllCSV::eResinfo
                       ? std::unique_ptr<CsvWrapper>(std::make_unique<AllResinfo_Csv>())
                       : std::make_unique<CsvWrapper>();
    // The wrapper takes the table over, so `table` is null from here on.
    wrapper->SetCsv(std::move(table));
    return wrapper;
}

}  // namespace

// The distance from `eResinfo` is the position in `kCsvFiles`: `eResinfo` itself gives
// "enginecsv/resinfo" and the next id "animation". A new table must therefore get the same place
// in both lists. The relative form differs only in leaving out the root folder.
std::string CsvHelper::GetEditorCsvPath(int32_t id, bool relative) {
    if (id < eAllCSV::eResinfo || id > std::ssize(kCsvFiles)) {
        return "";
    }
    const std::string root = relative ? "" : path.value_or(EditorDataFolder());
    return root + ProjectQz::Project() + kCsvFolder + kCsvFiles[id - eAllCSV::eResinfo] + ".csv";
}

// The match is exact, upper and lower case included. The map can use views as its keys because
// they point to literals, which live as long as the program.
std::string CsvHelper::GetEditorCsvPathByName(std::string_view name) {
    static const std::unordered_map<std::string_view, const char*> kFolders = {
        {"resinfo", kEngineCsvFolder},
        {"objectanimationresid", kEngineCsvFolder},
        {"resourcereleaseship", kEngineCsvFolder},
        {"shaderindex", kEngineCsvFolder},
        {"animation", kCsvFolder},
        {"displayconfig", kCsvFolder},
        {"map", kCsvFolder},
        {"photostage", kCsvFolder},
        {"soundinfo", kCsvFolder},
        {"virtualpoint", kCsvFolder},
        {"uiinfo", kCsvFolder},
        {"floatstring", kCsvFolder},
        {"featureinfo", kCsvFolder},
        {"cutscene", kCsvFolder},
        {"posteffect", "/config/csv/posteffect.csv"},
    };
    const auto found = kFolders.find(name);
    return found != kFolders.end() ? ProjectQz::Project() + found->second : "";
}

int32_t CsvHelper::GetEditorCsvTypeByName(std::string_view name) {
    return name == "resinfo"                ? eAllCSV::eResinfo
           : name == "objectanimationresid" ? eAllCSV::eObjectAnimationResID
           : name == "resourcereleaseship"  ? eAllCSV::eResourceReleaseship
                                            : eAllCSV::eVirtualPoint;
}

// The order of the tests matters, and the first that fits decides. Up to four bytes count as too
// few, even with a mark. A little-endian file whose first letter is not "A" ends at the default,
// since 0xFF cannot start a UTF-8 sequence, but `Decode` still goes by its mark.
TextEncoding CsvHelper::GetEncoding(std::span<const uint8_t> file) {
    using namespace std::string_view_literals;
    const std::string_view chars = AsChars(file);
    if (chars.size() <= 4) {
        return DefaultEncoding;
    }
    // The suffix keeps the zero byte in the literal. Without it the text would end at the zero,
    // and the mark alone would match.
    if (chars.starts_with("\xFE\xFF\x00"sv)) {
        return TextEncoding::Utf16BigEndian;
    }
    if (chars.starts_with("\xFF\xFE\x41")) {
        return TextEncoding::Utf16LittleEndian;
    }
    // Plain ASCII also passes `IsUTF8Bytes`, so a longer file without any special characters is
    // reported as UTF-8.
    return chars.starts_with(InfoOf(TextEncoding::Utf8).mark) || IsUTF8Bytes(file) ? TextEncoding::Utf8
                                                                                   : DefaultEncoding;
}

// The number of leading one bits tells the kind of a byte: 0 for ASCII, 1 for a continuation, and
// 2 to 6 for the start of a sequence of that length. For E4 BD A0 the counts are 3, 1 and 1, so
// `missing` goes 2, 1, 0 and the text passes.
bool CsvHelper::IsUTF8Bytes(std::span<const uint8_t> bytes) {
    int missing = 0;  // The continuation bytes that the current sequence still needs.
    for (const uint8_t byte : bytes) {
        const int ones = std::countl_one(byte);
        // Fails if a continuation byte comes where none is due, or if another byte comes where one
        // is.
        if ((missing > 0) != (ones == 1) || ones > 6) {
            return false;
        }
        missing = missing > 0 ? missing - 1 : std::max(ones - 1, 0);
    }
    // A sequence that is cut off by the end of the input is not valid either.
    return missing == 0;
}

std::string CsvHelper::Decode(std::span<const uint8_t> file, TextEncoding encoding) {
    const std::string_view chars = AsChars(file);
    for (const EncodingInfo& marked : kEncodings) {
        // Every text starts with the empty mark of GBK, so without the first test the loop would
        // stop there and ignore `encoding`.
        if (!marked.mark.empty() && chars.starts_with(marked.mark)) {
            return runtime::text::Decode(chars.substr(marked.mark.size()), marked.name);
        }
    }
    return runtime::text::Decode(chars, InfoOf(encoding).name);
}

// The result starts with the UTF-8 mark, which `Decode` prefers to GBK. Converting the same file
// twice therefore does not garble it.
void CsvHelper::ConvertGBK2Utf8(const std::string& file) {
    if (Files::Exists(file)) {
        WriteEncoded(file, Decode(Files::Read(file), DefaultEncoding), TextEncoding::Utf8);
    }
}

// The encoding is not detected here. A file counts as GBK unless it has a mark, so a UTF-8 file
// needs one to be read correctly.
std::unique_ptr<CsvEx> CsvHelper::LoadCsv(const std::string& file, eCsvErrorInfo* result) {
    auto table = std::make_unique<CsvEx>();
    const eCsvErrorInfo code = table->LoadStreamByString(Decode(Files::Read(file), DefaultEncoding));
    if (result != nullptr) {
        *result = code;
    }
    return table;
}

void CsvHelper::SaveCsvData(CsvEx& table, const std::string& file, TextEncoding encoding, bool sort) {
    const eCsvValueType keyType = table.GetCsvType(0);
    // The sort changes the caller's table and not just the file, and it stays sorted even if the
    // save is refused below.
    if (sort && (keyType == eCsvValueType::eTypeInt || keyType == eCsvValueType::eTypeUint)) {
        table.SortByIndex();
    }
    const RuvoStream unused(MemoryBuffer(), false);
    std::vector<std::string> lines;
    table.SaveStreamToString(&unused, lines);
    std::string text;
    for (const std::string& line : lines) {
        text.append(line).append("\n");
    }
    // Has to come before the writing, so that a refused table leaves the old file as it was.
    RequireReadable(text, table, file);
    WriteEncoded(file, text, encoding);
}

// The wrapper must hold a table. While a pack is being built, this runs with the shared string
// dictionary set, so the result then belongs to that pack.
std::vector<uint8_t> CsvHelper::GetCsvData(const CsvWrapper& table) {
    return BinaryFormOf(runtime::Required(table.Csv()), table.mapSkipStrPool());
}

// Missing input differs from empty input: the former returns at once and leaves `isWhole`
// unchanged, the latter is parsed like any other text.
std::optional<std::vector<uint8_t>> CsvHelper::ChangeToLess(std::optional<std::span<const uint8_t>> text,
                                                            const std::string& name, bool* isWhole) {
    if (!text) {
        return std::nullopt;
    }
    CsvEx table;
    table.SetFileName(name);
    const bool parsedWhole = ParseForExport(table, Decode(*text, TextEncoding::Utf8));
    if (isWhole != nullptr) {
        *isWhole = parsedWhole;
    }
    return BinaryFormOf(table, nullptr);
}

// Works in two passes. The first reads all tables and collects their strings, because the pool
// stands at the front of the pack and the dictionary must be complete before the first table is
// written. The second writes the tables in the order of `files`.
bool CsvHelper::ChangeAllCsvToLess(RuvoStream& stream, std::span<const std::string> files) {
    bool areWhole = true;
    std::vector<std::unique_ptr<CsvWrapper>> tables;
    std::unordered_map<std::string, int32_t> indexes;
    std::vector<std::string> pool;
    for (const std::string& file : files) {
        tables.push_back(ReadTableForPack(file, areWhole));
        // The last argument is the size of the pool so far, 0 for the first table. If that one
        // adds 120 strings, the second table gets 120.
        tables.back()->CollectStrPool(indexes, pool, static_cast<int32_t>(pool.size()));
    }

    // Everything is put together here and reaches `stream` in a single write at the end, so an
    // exception on the way leaves the caller's stream alone. The layout is the number of strings,
    // the strings, the number of tables, and then the name, size and body of each table.
    RuvoStream pack(MemoryBuffer(), false);
    pack.WriteInt(static_cast<int32_t>(pool.size()));
    for (const std::string& text : pool) {
        pack.WriteString(text);
    }
    pack.WriteInt(static_cast<int32_t>(tables.size()));
    // The dictionary is static, so entries left from earlier use are removed first. The guard
    // clears it on every way out, exceptions included, because tables written later must not use
    // the indexes of this pack.
    CsvEx::ClearStringPool();
    CsvEx::SetStringDic(std::move(indexes));
    const runtime::ScopeExit clear([] { CsvEx::ClearStringPool(); });
    for (const auto& table : tables) {
        // The body is built before anything of the table is written, because its size goes in
        // front of it.
        const std::vector<uint8_t> body = GetCsvData(*table);
        pack.WriteString(table->Csv()->FileName());
        pack.WriteInt(static_cast<int32_t>(body.size()));
        pack.Write(body);
    }
    stream.Write(pack.GetByteBuffer());
    return areWhole;
}

void CsvHelper::CheckOrCreateNativeShaderCsvByteFile() {
    const std::string file = EditorDataFolder() + "/StreamingAssets/bytes/allshaderes.bytes";
    // An existing file is kept whatever it contains. The placeholder is a single zero byte.
    if (!Files::Exists(file)) {
        Files::Write(file, std::vector<uint8_t>{0});
    }
}

}  // namespace LightQz
