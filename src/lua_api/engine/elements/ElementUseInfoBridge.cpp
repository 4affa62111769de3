/*
 * Takes one snapshot of the play statistics and turns it into a single line of text: the total,
 * then a bracketed section for each limit group, filled by picking that group's items out of the
 * snapshot's common list.
 */
#include "lua_api/engine/elements/ElementUseInfoBridge.h"

#include "elements/ElementLimitConfigCsv.h"
#include "lua_api/engine/Engine.h"

namespace luaBridge {
namespace {

void AppendElements(const LightQz::ELEMENT_PLAY_INFO& info, int32_t group, std::string& text) {
    for (const auto& item : info.itemInfo) {
        if (item->_group != group) {
            continue;
        }
        // An id of 12 with a count of 3 becomes a red "12_3", and with a count of 1 just "12". A
        // count of 0 leaves only the comma.
        if (item->_hasCreatNum > 0) {
            text += "<color=#ff0000>" + std::to_string(item->_elementID);
            text += item->_hasCreatNum > 1 ? "_" + std::to_string(item->_hasCreatNum) : "";
            text += "</color>";
        }
        text += ',';
    }
}

}  // namespace

std::string ElementUseInfoBridge::GetStringInfo() {
    using std::to_string;
    LightQz::ELEMENT_PLAY_INFO info;
    if (!Engine().GetElementPlayInfo(info, false)) {
        throw runtime::NullReferenceError("The element limit table is not loaded.");
    }
    std::string text = "元素打印:{ 当前地图元素总数 <color=#00ff00>" + to_string(info.creatTotalCount) + "</color>: ";
    for (const auto& group : info.groupInfo) {
        text += "[第" + to_string(group->_group) + "组元素上限" + to_string(group->_limitNum);
        text += "，已显示个数 <color=#00ff00>" + to_string(group->_hasCreatNum) + "</color>(元素id：";
        AppendElements(info, group->_group, text);
        text += ")...];";
    }
    return text + " }";
}

}  // namespace luaBridge
