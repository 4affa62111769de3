#include "objects/engine/BoneName.h"

#include <algorithm>

namespace LightQz {
namespace {

constexpr std::array<std::string_view, 22> kSlotNodeNames = {
    "body",     "v_shoulder_l", "v_shoulder_r", "v_buff",      "v_back",   "v_weapon_l", "v_weapon_r", "v_head",
    "v_effect", "v_effect1",    "v_effect2",    "v_head_buff", "v_photo1", "v_photo2",   "v_weapon",   "v_ride_link",
    "",         "mod_chest",    "mod_helmet",   "mod_glove",   "mod_leg",  "mod_shoes"};

}  // namespace

std::string_view BoneName::GetBoneName(eBoneName bone) {
    const auto index = static_cast<std::size_t>(bone);
    return index < kSlotNodeNames.size() ? kSlotNodeNames[index] : "none";
}

eBoneName BoneName::StringToType(std::string_view name) {
    const auto bonesEnd = kSlotNodeNames.begin() + static_cast<int32_t>(eBoneName::eMax_Bone);
    return static_cast<eBoneName>(std::find(kSlotNodeNames.begin(), bonesEnd, name) - kSlotNodeNames.begin());
}

eBoneName BoneName::IntToType(int32_t val) {
    const auto bone = static_cast<eBoneName>(val);
    return val < 0 || bone > eBoneName::eBoneCount || bone == eBoneName::eMax_Bone ? eBoneName::eBody : bone;
}

bool BoneName::IsSkeleton(eBoneName bone) {
    using enum eBoneName;
    return bone == eBody || (bone >= eBack && bone <= eEffect) || bone == eWeapon || bone == eRide_link;
}

}  // namespace LightQz
