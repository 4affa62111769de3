#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <utility>

namespace LightQz {

// Helpers for the enumeration converters.

/// Returns the member with this value if it is in the range [first, last]; otherwise returns `other`.
template <class Enum>
constexpr Enum EnumInRange(int32_t value, Enum first, Enum last, Enum other) {
    return value >= static_cast<int32_t>(first) && value <= static_cast<int32_t>(last) ? static_cast<Enum>(value)
                                                                                       : other;
}

/// Looks a name up in a short table, case-sensitively. Returns null if it is not found.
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
