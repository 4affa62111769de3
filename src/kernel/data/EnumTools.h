#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <utility>

namespace LightQz {

// What the converters of the enumerations share.

/// The member with this value if it lies between the two, ends included; otherwise `other`.
template <class Enum>
constexpr Enum EnumInRange(int32_t value, Enum first, Enum last, Enum other) {
    return value >= static_cast<int32_t>(first) && value <= static_cast<int32_t>(last) ? static_cast<Enum>(value)
                                                                                       : other;
}

/// What the text stands for in a short table, or null. Case counts.
template <class Mapped, std::size_t kCount>
constexpr const Mapped* FindByName(const std::pair<std::string_view, Mapped> (&table)[kCount], std::string_view text) {
    for (const auto& [name, mapped] : table) {
        if (name == text) {
            return &mapped;
        }
    }
    return nullptr;
}

}  // namespace LightQz
