// The table of play limits in its binary form, or as text rows. What was read is saved again.

#include <string>

#include "elements/ElementLimitConfigCsv.h"
#include "fuzz/Driver.h"

using namespace LightQz;

namespace {

void ReadLimitTable(std::span<const uint8_t> bytes) {
    if (bytes.empty()) {
        return;
    }
    ElementLimitConfigCsv table;
    if ((bytes[0] & 1) != 0) {
        table.LoadByString("控制列,a,b,c,d\n,a,b,c,d\n,int,string,int,int\n5\n," +
                           std::string(bytes.begin() + 1, bytes.end()));
    } else {
        RuvoStream stream(MemoryBuffer({bytes.begin() + 1, bytes.end()}), true);
        table.LoadStream(&stream);
    }
    table._Save(true);
}

const FuzzTarget fuzzLimitTable("ElementLimitTable", &ReadLimitTable);

}  // namespace
