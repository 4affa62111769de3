// Reads a pack of tables, at once or table by table, with and without the fast-read mode.

#include <string>

#include "data/csv/CsvTable.h"
#include "data/csv/CsvWrapperManager.h"
#include "fuzz/Driver.h"
#include "kernel/config/GlobalConfig.h"

using namespace LightQz;

namespace {

// Loads a pack through a manager in which every added id has the same row layout. The first input
// byte selects the mode and the rest is the pack. Read sets a global flag before loading and must
// clear it, with the string pool, before the next input.
struct Record {
    int32_t id = 0;
    uint32_t mask = 0;
    bool on = false;
    float size = 0;
    double exact = 0;
    std::string name;
    CsvText path;
};

class Table : public CsvTable<&Record::id> {
public:
    Table() { m_mapSkipStrPool = {5}; }

protected:
    void Columns(CsvCells& cell, Record& record) override {
        cell(record.id);
        cell(record.mask);
        cell(record.on);
        cell(record.size);
        cell(record.exact);
        cell(record.name);
        cell(record.path);
    }
};

void Read(std::span<const uint8_t> bytes) {
    if (bytes.empty()) {
        return;
    }
    // Bit 0 switches fast reading on and bit 1 is passed to LoadStream: 3 does both, 2 only the
    // latter.
    const uint8_t how = bytes[0];
    GlobalConfig::s_bOpenFastCsvRead = (how & 1) != 0;
    CsvWrapperManager tables;
    for (int32_t id = 1; id <= eAllCSV::eScene2DInfo; ++id) {
        tables.AddCSVCreate<Table>(id);
    }
    RuvoStream stream(MemoryBuffer({bytes.begin() + 1, bytes.end()}), true);
    try {
        if (!tables.LoadStream(stream, (how & 2) != 0)) {
            tables.LoadCsvByNames();
        }
        tables.ClearUnUsedData(100);
    } catch (const runtime::Error&) {
    }
    // Reached after a runtime::Error too, because the catch swallows it.
    GlobalConfig::s_bOpenFastCsvRead = false;
    CsvEx::ClearStringPool();
}

const FuzzTarget fuzzCsvPack("CsvPack", &Read);

}  // namespace
