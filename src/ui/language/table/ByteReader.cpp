/*
 * Reads a byte buffer from front to back through one shared offset, so each call goes on where the
 * last one stopped. ReadLineSkipLines is the base: ReadDictionary takes its lines until none is
 * left, and ReadCSV joins several of them when a quoted field spans lines.
 */
#include "ui/language/table/ByteReader.h"

#include <limits>

#include "runtime/core/Errors.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

std::string WithLineBreaks(std::string_view text) {
    return runtime::text::Replace(text, "\\n", "\n");
}

}  // namespace

std::optional<ByteReader> ByteReader::Open(std::string_view path) {
    try {
        if (runtime::Files::Size(path) <= std::numeric_limits<int32_t>::max()) {
            return ByteReader(runtime::Files::Read(path));
        }
    } catch (const runtime::IoError&) {
        return std::nullopt;
    }
    // This stands outside the try block, so the error reaches the caller instead of becoming none.
    throw runtime::IoError("The file is too large: " + std::string(path));
}

std::optional<std::string> ByteReader::ReadLineSkipLines(bool skipEmptyLines) {
    while (skipEmptyLines && canRead() && mBuffer[mOffset] < ' ') {
        ++mOffset;
    }
    if (!canRead()) {
        return std::nullopt;
    }
    const std::string_view rest(reinterpret_cast<const char*>(&mBuffer[mOffset]), mBuffer.size() - mOffset);
    const std::string_view line = rest.substr(0, rest.find_first_of("\r\n"));
    // The extra one passes the line break. After a last line without a break the offset ends one
    // past the size, which canRead also takes as the end.
    mOffset += line.size() + 1;
    return runtime::text::ToUtf8(runtime::text::ToUtf16(line));  // This replaces invalid bytes.
}

ByteReader::Dictionary ByteReader::ReadDictionary() {
    Dictionary pairs;
    while (const std::optional<std::string> read = ReadALine()) {
        const std::string_view line = *read;
        const std::size_t equals = line.find('=');
        // Only the first equals sign separates, so "a=b=c" maps a to "b=c". Lines without a key or
        // without anything after the sign are dropped.
        if (!line.starts_with("//") && equals != line.npos && equals > 0 && equals + 1 < line.size()) {
            pairs[std::string(runtime::text::Trim(line.substr(0, equals)))] =
                WithLineBreaks(runtime::text::Trim(line.substr(equals + 1)));
        }
    }
    return pairs;
}

std::optional<ByteReader::Row> ByteReader::ReadCSV() {
    Row row;
    std::string line;
    std::size_t start = 0, i = 0;
    bool inQuotes = false;
    // Only a quoted field continues on the next line.
    while (const std::optional<std::string> next = ReadLineSkipLines(!inQuotes)) {
        line.append(inQuotes ? "\n" : "").append(WithLineBreaks(*next));
        // i is kept across lines, as the text before it is already split. The line a,"b,""c""",d
        // gives the fields a, then b,"c" with the doubled quotes reduced, then d.
        for (; i < line.size(); ++i) {
            const char following = line[i + 1];  // This is 0 at the end of the line.
            if (!inQuotes) {
                if (line[i] == ',') {
                    row.push_back(line.substr(start, i - start));
                }
                inQuotes = line[i] == '"';
                start = inQuotes || line[i] == ',' ? i + 1 : start;
            } else if (line[i] == '"' && following == '"') {
                ++i;
            } else if (line[i] == '"') {
                row.push_back(runtime::text::Replace(line.substr(start, i - start), "\"\"", "\""));
                inQuotes = false;
                if (following == ',' || i + 1 == line.size()) {
                    // Steps over the comma too, which would otherwise push the same text again.
                    start = ++i + 1;
                }
            }
        }
        // Nothing is left after a closing quote or a comma at the end, so "a," gives one field.
        if (start >= line.size()) {
            return row;
        }
        if (!inQuotes) {
            row.push_back(line.substr(start));
            return row;
        }
    }
    return std::nullopt;
}

}  // namespace LightQz
