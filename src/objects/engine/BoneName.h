#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "runtime/core/Object.h"

namespace runtime {
class Node;
}

namespace LightQz {

/// The slots of a display: bone slots, at which things are attached, and suit-part slots, whose meshes are swapped.
enum class eBoneName : int32_t {
    eBody,
    eClavicle_l,
    eClavicle_r,
    eBuff,
    eBack,
    eWeapon_l,
    eWeapon_r,
    eHead,
    eEffect,
    eEffect1,
    eEffect2,
    eEffect3,
    ePhoto1,
    ePhoto2,
    eWeapon,
    eRide_link,
    eMax_Bone,  // It ends the bone slots and also means "no bone".
    ePart_body,
    ePart_helmet,
    ePart_hand,
    ePart_leg,
    ePart_shoes,
    ePart_end,
    eBoneCount,
};

inline constexpr std::size_t kBoneSlots = static_cast<std::size_t>(eBoneName::eBoneCount);

/// One node for each slot, indexed by `eBoneName`.
using SlotNodes = std::array<runtime::Ref<runtime::Node>, kBoneSlots>;

/// Binds each slot to the name of the node that carries it in a character model.
struct BoneName {
    /// Empty for `eMax_Bone`, and "none" from `ePart_end` on and for negative values.
    static std::string_view GetBoneName(eBoneName bone);
    /// The bone slot with this node name. Every other name, also that of a suit part, gives `eMax_Bone`.
    static eBoneName StringToType(std::string_view name);
    /// Unknown values and `eMax_Bone` give `eBody`. `eBoneCount` passes, so check the result with `IsSlot`.
    static eBoneName IntToType(int32_t val);
    /// Whether the value is an index of the slot arrays.
    static constexpr bool IsSlot(eBoneName bone) { return static_cast<std::size_t>(bone) < kBoneSlots; }
    /// Whether the slot's node is part of the animated skeleton, as opposed to a virtual point.
    static bool IsSkeleton(eBoneName bone);

    // The half-open range of the suit-part slots.
    static constexpr eBoneName GetEquipmentStart() { return eBoneName::ePart_body; }
    static constexpr eBoneName GetEquipmentEnd() { return eBoneName::ePart_end; }
    static constexpr int32_t GetEquipmentStartIndex() { return static_cast<int32_t>(GetEquipmentStart()); }
    static constexpr int32_t GetEquipmentEndIndex() { return static_cast<int32_t>(GetEquipmentEnd()); }
};

/// Settings of the equipment features.
struct EquipmentConfig {
    static constexpr int32_t s_min_equipment_part_index = BoneName::GetEquipmentStartIndex();
    static constexpr int32_t s_max_equipment_part_index = BoneName::GetEquipmentEndIndex();
    /// Seconds between an equipment request and its change.
    static inline float s_change_equipment_waiting_time = 0.01f;
};

}  // namespace LightQz
