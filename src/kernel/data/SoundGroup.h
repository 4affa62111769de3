#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace LightQz {

/// Sounds are muted and their volume is set by group. Sounds without an explicit group, including all 3D sounds, belong
/// to `eSG_UnGroup`.
enum class eSoundGroup : int32_t {
    eSG_Group0,
    eSG_Group1,
    eSG_Group2,
    eSG_Group3,
    eSG_Group4,
    eSG_Group5,
    eSG_Group6,
    eSG_Group7,
    eSG_Group8,
    eSG_UnGroup,
    eSG_Max,  // the number of groups
};

struct SoundGroup {
    /// Both conversions return `eSG_Max` for unknown input.
    static eSoundGroup IntToType(int32_t u);
    /// Converts a purpose such as "Skill", "Scene" or "UI".
    static eSoundGroup StringToType(std::string_view str);
    /// Returns the names of all groups, each followed by "_".
    static std::string GetAllSoundGroupName();

    static constexpr std::array<std::string_view, 10> s_AllSGName = {"Group0", "Group1", "Group2", "Group3", "Group4",
                                                                     "Group5", "Group6", "Group7", "Group8", "UnGroup"};
};

}  // namespace LightQz
