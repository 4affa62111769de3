#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <utility>

namespace LightQz {

// What the converters of the enumerations share.

/// The member with this value if it lies between the two, ends included; otherwise `other`.
template <class Enum>
constexpr Enum Within(int32_t value, Enum first, Enum last, Enum other) {
    return value >= static_cast<int32_t>(first) && value <= static_cast<int32_t>(last) ? static_cast<Enum>(value)
                                                                                       : other;
}

/// What the text stands for in a short table, or null. Case counts.
template <class Meaning, std::size_t kCount>
constexpr const Meaning* FindText(const std::pair<std::string_view, Meaning> (&table)[kCount], std::string_view text) {
    for (const auto& [known, meaning] : table) {
        if (known == text) {
            return &meaning;
        }
    }
    return nullptr;
}

}  // namespace LightQz
