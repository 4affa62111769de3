/*
 * Maps numbers and purpose words to sound groups through a range check and a constant table, and
 * joins the group names into one string.
 */
#include "kernel/data/SoundGroup.h"

#include "kernel/data/EnumTools.h"

namespace LightQz {

eSoundGroup SoundGroup::IntToType(int32_t u) {
    // The range stops at eSG_UnGroup, so 10, the number of groups, is treated like any unknown
    // number.
    return EnumInRange(u, eSoundGroup::eSG_Group0, eSoundGroup::eSG_UnGroup, eSoundGroup::eSG_Max);
}

// The words are purposes, not the names in s_AllSGName: "Skill" gives eSG_Group0, whereas "Group0"
// gives eSG_Max.
eSoundGroup SoundGroup::StringToType(std::string_view str) {
    static constexpr std::pair<std::string_view, eSoundGroup> kPurposes[] = {
        {"Skill", eSoundGroup::eSG_Group0},    {"Scene", eSoundGroup::eSG_Group1},
        {"UI", eSoundGroup::eSG_Group2},       {"BG", eSoundGroup::eSG_Group3},
        {"Custom0", eSoundGroup::eSG_Group4},  {"Custom1", eSoundGroup::eSG_Group5},
        {"Custom2", eSoundGroup::eSG_Group6},  {"Custom3", eSoundGroup::eSG_Group7},
        {"CutScene", eSoundGroup::eSG_Group8}, {"UnGroup", eSoundGroup::eSG_UnGroup},
    };
    const eSoundGroup* group = FindByName(kPurposes, str);
    return group != nullptr ? *group : eSoundGroup::eSG_Max;
}

std::string SoundGroup::GetAllSoundGroupName() {
    std::string names;
    for (const std::string_view name : s_AllSGName) {
        names.append(name).append("_");
    }
    return names;
}

}  // namespace LightQz
