#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "kernel/core/LeakTracker.h"

namespace LightQz {

/// The source of a shader program, with the positions at which each texture's storage format is inserted.
class ShaderString : public LeakTracker {
public:
    /// `vTexs` holds one character offset per texture, in source order; -1 for a texture without one.
    ShaderString(std::string str, std::vector<int32_t> vTexs);

    /// Returns the source for these textures. If their number differs from the number of offsets, logs an error and
    /// returns none.
    std::optional<std::string> ApplyTexs(std::span<const uint32_t> vTexs) const;

    const std::string m_strOrgString;
    const std::vector<int32_t> m_vTexsPos;
    /// The source split at the offsets, which gives one more piece than there are offsets.
    std::vector<std::string> m_strSplitOrgString;
};

}  // namespace LightQz
