#pragma once

#include <cstdint>

namespace LightQz {

/// The bits of an object-visibility mask. Each one stands for the models, effects or skills of one group of characters.
struct SceneNodeViviableMask {
    static constexpr uint32_t s_MainRoleModel = 0x2, s_MainRoleEffect = 0x4, s_MainRoleSkill = 0x8;
    static constexpr uint32_t s_MainRoleFriendModel = 0x10, s_MainRoleFriendEffect = 0x20, s_MainRoleFriendSkill = 0x40;
    static constexpr uint32_t s_TeamRoleModel = 0x80, s_TeamRoleEffect = 0x100, s_TeamRoleSkill = 0x200;
    static constexpr uint32_t s_RoleModel = 0x400, s_RoleEffect = 0x800, s_RoleSkill = 0x1000;
    static constexpr uint32_t s_MainMonsterModel = 0x2000, s_MainMonsterEffect = 0x4000, s_MainMonsterSkill = 0x8000;
    static constexpr uint32_t s_MonsterModel = 0x10000, s_MonsterEffect = 0x20000, s_MonsterSkill = 0x40000;
};

}  // namespace LightQz
