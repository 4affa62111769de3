#include "elements/ElementLimitConfigCsv.h"

namespace LightQz {

void ElementLimitConfigCsv::Columns(CsvCells& cell, ELEMENTITEMLIMITDATA& item) {
    cell(item._elementID, "ElementID", "元素ID");
    cell(item._elementName, "ElementName", "元素名字");
    cell(item._limitNum, "Limit", "上限");
    cell(item._group, "Group", "分组");
    if (cell.Reading() && m_csv->IsBytes()) {
        item._elementName.clear();  // Only tools need the names, and they load the text form.
    }
}

}  // namespace LightQz
