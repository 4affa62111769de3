// The map table in its binary form, or as the cells of one text row. What was read is saved again.

#include <string>

#include "fuzz/Driver.h"
#include "scene/core/MapCsv.h"

using namespace LightQz;

namespace {

/// The header lines of the text form.
std::string MapTableHeader() {
    MapCsv titles;
    titles.ReCreateCSVTitle();
    return "控制列," + titles.GetChineseName() + "\n," + titles.GetEnglishName() + "\n," + titles.GetTypeName() +
           "\n5\n";
}

void ReadMapTable(std::span<const uint8_t> bytes) {
    if (bytes.empty()) {
        return;
    }
    MapCsv table;
    if ((bytes[0] & 1) != 0) {
        static const std::string header = MapTableHeader();
        table.LoadByString(header + "," + std::string(bytes.begin() + 1, bytes.end()));
    } else {
        RuvoStream stream(MemoryBuffer({bytes.begin() + 1, bytes.end()}), true);
        table.LoadStream(&stream);
    }
    for (const MapCsv::Row& row : table.Rows()) {
        if (row->uType == eMapType::eMap_None || table.GetMapCsv(row->nMapID) != row) {
            __builtin_trap();
        }
    }
    table._Save(true);
}

const FuzzTarget fuzzMapTable("MapTable", &ReadMapTable);

}  // namespace
