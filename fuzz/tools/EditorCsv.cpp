// The text of a table in the authoring tools' model. What was loaded is written and must load again with the same
// cells.

#include <string>
#include <vector>

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "tools/tables/CsvExForEditor.h"

using namespace LightQz;

namespace {

void ReadEditorCsv(std::span<const uint8_t> bytes) {
    CsvExForEditor table;
    const bool loaded = table.LoadStreamByString(std::string(bytes.begin(), bytes.end())) == eCsvErrorInfo::eNone;
    table.CheckCSV();
    RuvoStream stream(MemoryBuffer(), false);
    std::vector<std::string> lines;
    table.SaveStreamToString(&stream, lines);
    std::string text;
    for (const std::string& line : lines) {
        text += line + "\n";
    }

    CsvExForEditor copy;
    if (loaded && copy.LoadStreamByString(text) == eCsvErrorInfo::eNone) {
        for (int32_t row = 0; row < table.GetRows(); ++row) {
            for (int32_t col = 0; col < table.GetCols(); ++col) {
                if (copy.GetData(row, col) != table.GetData(row, col)) {
                    __builtin_trap();
                }
            }
        }
    }
    table.SaveStreamBytes(stream, nullptr);
    table.SortByIndex();
    table.GetFloatData(0, 1);
}

const FuzzTarget fuzzEditorCsv("EditorCsv", &ReadEditorCsv);

}  // namespace
