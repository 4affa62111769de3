// The tables of displays, virtual points, animation resources, cut scenes, floating texts and 2D scene elements. The
// first byte chooses the table and its form; the rest is the binary form, or the cells of the text rows. What was read
// is saved again.

#include <memory>
#include <string>

#include "fuzz/Driver.h"
#include "objects/tables/CutSceneCsv.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "objects/tables/FloatStringCsv.h"
#include "objects/tables/ObjectAnimationResidCsv.h"
#include "objects/tables/Scene2DCsv.h"
#include "objects/tables/VirtualPointCsv.h"

using namespace LightQz;

namespace {

std::unique_ptr<CsvWrapper> NewObjectTable(int kind) {
    switch (kind) {
        case 0: return std::make_unique<ObjectAnimationResidCsv>();
        case 1: return std::make_unique<VirtualPointCsv>();
        case 2: return std::make_unique<CutSceneCsv>();
        case 3: return std::make_unique<FloatStringCsv>();
        case 4: return std::make_unique<Scene2DCsv>();
        default: return std::make_unique<DisplayConfigCsv>();
    }
}

/// The header lines of a text table that has as many string columns as its first row has cells.
std::string ObjectTableHeader(std::string_view rows) {
    std::string names, types;
    int column = 0;
    for (const char c : rows.substr(0, rows.find('\n'))) {
        if (c == ',') {
            names += ",c" + std::to_string(column++);
            types += ",string";
        }
    }
    return "控制列" + names + "\n" + names + "\n" + types + "\n5\n";
}

void CheckDisplayRows(const DisplayConfigCsv& table) {
    for (const DisplayConfigCsv::Row& row : table.Rows()) {
        if (!row->IsValidBoundingBox() || !row->IsValidPhysicBoundingBox() || row->_strBody.empty()) {
            __builtin_trap();
        }
        row->GetResUsedByDisplay();
    }
}

void ReadObjectTable(std::span<const uint8_t> bytes) {
    if (bytes.empty()) {
        return;
    }
    const std::unique_ptr<CsvWrapper> table = NewObjectTable(bytes[0] >> 1 & 7);
    table->SetIsOnlyLoadCsv(false);
    if ((bytes[0] & 1) != 0) {
        const std::string rows = "," + std::string(bytes.begin() + 1, bytes.end());
        table->LoadByString(ObjectTableHeader(rows) + rows);
    } else {
        RuvoStream stream(MemoryBuffer({bytes.begin() + 1, bytes.end()}), true);
        table->LoadStream(&stream);
    }
    if (const auto* displays = dynamic_cast<const DisplayConfigCsv*>(table.get())) {
        CheckDisplayRows(*displays);
    }
    table->_Save(true);
}

const FuzzTarget fuzzObjectTables("ObjectTables", &ReadObjectTable);

}  // namespace
