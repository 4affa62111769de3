#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace LightQz {

/// Splits UTF-8 text into lines, key=value pairs or CSV rows. `Localization` reads its tables with it. In values and
/// fields, a backslash followed by an n stands for a line break.
class ByteReader {
public:
    using Dictionary = std::unordered_map<std::string, std::string>;
    using Row = std::vector<std::string>;

    explicit ByteReader(std::vector<uint8_t> bytes) : mBuffer(std::move(bytes)) {}
    /// Returns none if the file cannot be read. Throws IoError for a file of 2 GB or more.
    static std::optional<ByteReader> Open(std::string_view path);

    bool canRead() const { return mOffset < mBuffer.size(); }
    std::optional<std::string> ReadALine() { return ReadLineSkipLines(true); }
    /// Returns none at the end. Skipping passes over all control characters; without it, CR LF gives an empty line.
    std::optional<std::string> ReadLineSkipLines(bool skipEmptyLines);
    /// Reads all remaining lines. Lines that start with "//" are comments.
    Dictionary ReadDictionary();
    /// Returns none at the end, and for a quoted field that is never closed.
    std::optional<Row> ReadCSV();

private:
    std::vector<uint8_t> mBuffer;
    std::size_t mOffset = 0;
};

}  // namespace LightQz
