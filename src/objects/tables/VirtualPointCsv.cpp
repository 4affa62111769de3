#include "objects/tables/VirtualPointCsv.h"

#include <algorithm>

#include "kernel/core/LDebug.h"
#include "objects/tables/CellNumbers.h"
#include "runtime/core/Text.h"

namespace LightQz {

namespace {

constexpr std::array<eBoneName, VIRTUALPOINT::kCount> kPointSlots = {eBoneName::eClavicle_l, eBoneName::eClavicle_r,
                                                                     eBoneName::eBuff,       eBoneName::eEffect1,
                                                                     eBoneName::eEffect2,    eBoneName::eRide_link};

}  // namespace

void VIRTUALPOINT::FromString(int32_t u, std::string_view str) {
    const std::vector<std::string> fields = runtime::text::Split(str, "_");
    const std::vector<float> numbers = cell_numbers::ParseFloats(str);
    vValild.at(u) = fields.size() >= 7 && numbers.size() >= 6;
    if (vValild[u]) {
        vOffset[u] = {numbers[0], numbers[1], numbers[2]};
        vEuler[u] = {numbers[3], numbers[4], numbers[5]};
        vPositionEnable[u] = fields[6] == "1" || fields[6] == "3";
        vRotationEnable[u] = fields[6] == "2" || fields[6] == "3";
    }
}

std::string VIRTUALPOINT::ToString(int32_t u) const {
    if (!vValild.at(u)) {
        return "0";
    }
    const int mode = (vPositionEnable[u] ? 1 : 0) + (vRotationEnable[u] ? 2 : 0);
    return cell_numbers::Join(vOffset[u]) + "_" + cell_numbers::Join(vEuler[u]) + "_" + std::to_string(mode);
}

int32_t VIRTUALPOINT::GetValidCount() const {
    return static_cast<int32_t>(std::count(vValild.begin(), vValild.end(), true));
}

eBoneName VIRTUALPOINT::Index2BoneName(int32_t u) {
    if (u < 0 || u >= kCount) {
        LDebug::Error("超出索引范围!!");
        return eBoneName::eBody;
    }
    return kPointSlots[u];
}

int32_t VIRTUALPOINT::BoneName2Index(eBoneName u) {
    const auto found = std::find(kPointSlots.begin(), kPointSlots.end(), u);
    return found != kPointSlots.end() ? static_cast<int32_t>(found - kPointSlots.begin()) : kNoPoint;
}

void VirtualPointCsv::Columns(CsvCells& cell, VIRTUALPOINT& points) {
    static constexpr const char* kNames[] = {"up", "middle", "bottom", "effect1", "effect2", "ride"};
    cell(points.uID, "ID", "ID");
    for (int32_t i = 0; i < VIRTUALPOINT::kCount; ++i) {
        std::string text = points.ToString(i);
        cell(text, kNames[i], kNames[i]);
        if (cell.Reading()) {
            points.FromString(i, text);
        }
    }
}

}  // namespace LightQz
