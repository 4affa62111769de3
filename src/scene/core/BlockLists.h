#pragma once

#include <algorithm>
#include <vector>

#include "data/stream/ReadCount.h"

namespace LightQz {

/// Reads an int32 count and that many records. `Record::kMinSize` is the size of the smallest stored record.
template <class Record, class... Arguments>
void ReadRecords(RuvoStream& stream, std::vector<Record>& records, Arguments... arguments) {
    records = std::vector<Record>(ReadCountOrZero(stream, Record::kMinSize));
    for (Record& record : records) {
        record.Read(stream, arguments...);
    }
}

template <class Record>
void WriteRecords(RuvoStream& stream, const std::vector<Record>& records) {
    stream.WriteInt(static_cast<int32_t>(records.size()));
    for (const Record& record : records) {
        record.Write(stream);
    }
}

/// Reads a grid's width and height and returns its number of cells. If the stream cannot hold them, it throws
/// OutOfRanceError and leaves the outputs unchanged.
inline int64_t ReadGridSize(RuvoStream& stream, int32_t cellSize, int32_t& width, int32_t& height) {
    const int32_t columns = std::max(stream.ReadInt(), 0);
    const int32_t rows = std::max(stream.ReadInt(), 0);
    const int64_t cells = int64_t{columns} * rows;
    stream.CheckRest(cells);  // Without this check, the product below could overflow.
    stream.CheckRest(cells * cellSize);
    width = columns;
    height = rows;
    return cells;
}

/// Returns the element at an index that a file names, or null if the index is outside the list.
template <class List>
auto* ElementOrNull(List& list, int64_t index) {
    return index >= 0 && index < std::ssize(list) ? &list[static_cast<std::size_t>(index)] : nullptr;
}

}  // namespace LightQz
