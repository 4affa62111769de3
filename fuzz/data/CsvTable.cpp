// Reads one table in the text form or the binary form with names, then writes it and reads the result.

#include <iterator>
#include <string>

#include "data/csv/CsvEx.h"
#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"

using namespace LightQz;

namespace {

// Loads the rest of the input as text or binary, chosen by the first byte, runs further table
// operations and saves it as bytes. For a binary table with matching column types, those bytes
// must load without an error and give the same number of rows, or the target traps.
void ReadCsvTable(std::span<const uint8_t> bytes) {
    if (bytes.empty()) {
        return;
    }
    const std::span<const uint8_t> rest = bytes.subspan(1);
    CsvEx table;
    table.m_bCombineStr = (bytes[0] & 2) != 0;
    RuvoStream out(MemoryBuffer(), false);
    // With a first byte of 3 the text form is read with m_bCombineStr on; 2 keeps that flag but
    // reads binary.
    if ((bytes[0] & 1) != 0) {
        const std::string text(rest.begin(), rest.end());
        table.LoadStreamByString(text);
        table.CheckCSV();
        table.SortByIndex();
        table.ParseLine(0, {{1, eCsvValueType::eTypeArray}}, text);
        std::vector<std::string> lines;
        table.SaveStreamToString(&out, lines);
    } else {
        RuvoStream stream(MemoryBuffer({rest.begin(), rest.end()}), true);
        table.LoadStream(&stream, nullptr);
    }
    table.GetAllKeyString();
    table.SaveStreamBytes(out, nullptr);
    // Three columns with two types, for example, skip the check.
    if (table.IsBytes() && table.GetCols() > 0 && table.GetCols() == std::ssize(table.ColumnTypes())) {
        RuvoStream again(out.PopBuffer(), true);
        again.Seek(0);
        CsvEx copy;
        if (copy.LoadStream(&again, nullptr) != eCsvErrorInfo::eNone || copy.GetRows() != table.GetRows()) {
            __builtin_trap();
        }
    }
}

const FuzzTarget fuzzCsvTable("CsvTable", &ReadCsvTable);

}  // namespace
