#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/csv/CsvEx.h"

namespace LightQz {

class CsvWrapper;

enum class TextEncoding { Gbk, Utf8, Utf16LittleEndian, Utf16BigEndian };

/// The csv files of the authoring tools: where they are, how they are encoded, and how they become the binary tables
/// and the csv pack. A file is replaced only once its new content is complete. File errors throw IoError.
class CsvHelper {
public:
    static constexpr TextEncoding DefaultEncoding = TextEncoding::Gbk;

    // Paths. An unknown id or name gives an empty string.
    /// `id` is one of `eAllCSV`.
    static std::string GetEditorCsvPath(int32_t id, bool relative);
    /// The table's relative folder; for "posteffect" it is the file.
    static std::string GetEditorCsvPathByName(std::string_view name);
    /// Knows the three tables of the catalogue. Every other name gives `eVirtualPoint`.
    static int32_t GetEditorCsvTypeByName(std::string_view name);
    /// Replaces the root of the full paths. None restores `EditorDataFolder`.
    static void setPath(std::optional<std::string> root) { path = std::move(root); }

    // Encodings.
    /// The mark of little-endian UTF-16 is recognised only before the letter "A".
    static TextEncoding GetEncoding(std::span<const uint8_t> file);
    /// Checks the lengths of the sequences, of up to six bytes, and not their values.
    static bool IsUTF8Bytes(std::span<const uint8_t> bytes);
    /// Returns the text as UTF-8. A byte-order mark takes precedence over `encoding`, and is dropped.
    static std::string Decode(std::span<const uint8_t> file, TextEncoding encoding);
    /// Does nothing if the file does not exist.
    static void ConvertGBK2Utf8(const std::string& file);

    // The text form.
    /// The table holds whatever could be parsed; `result` receives the reason if that is not all of it.
    static std::unique_ptr<CsvEx> LoadCsv(const std::string& file, eCsvErrorInfo* result = nullptr);
    /// Only a table whose first column is an integer is sorted. Every encoding but GBK gets its byte-order mark. Throws
    /// ApplicationError for a table that would be read differently, and for characters that the encoding lacks.
    static void SaveCsvData(CsvEx& table, const std::string& file, TextEncoding encoding, bool sort);
    static void SaveCsvData(CsvEx& table, const std::string& file, bool convertToUtf8, bool sort) {
        SaveCsvData(table, file, convertToUtf8 ? TextEncoding::Utf8 : DefaultEncoding, sort);
    }

    // The binary form. These convert whatever could be parsed. If that is not all, they log the table and its first
    // fault as errors, and the result says so.
    static std::vector<uint8_t> GetCsvData(const CsvWrapper& table);
    /// The text is UTF-8 unless a byte-order mark says otherwise. No input gives no result.
    static std::optional<std::vector<uint8_t>> ChangeToLess(std::optional<std::span<const uint8_t>> text,
                                                            const std::string& name, bool* isWhole = nullptr);
    /// Writes the csv pack of these files, and returns whether all of them are whole. Throws ApplicationError for a
    /// file that cannot be read. The stream then holds nothing of the pack.
    static bool ChangeAllCsvToLess(RuvoStream& stream, std::span<const std::string> files);

    /// Creates the placeholder of the shader table in the data folder, unless the file exists.
    static void CheckOrCreateNativeShaderCsvByteFile();

private:
    static inline std::optional<std::string> path;
};

}  // namespace LightQz
