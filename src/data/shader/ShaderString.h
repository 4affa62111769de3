#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "kernel/core/LeakTracker.h"

namespace LightQz {

/// The text of a shader program with the places where its textures say how they are stored.
class ShaderString : public LeakTracker {
public:
    /// The places count characters, one for each texture in the order of the text; -1 for a texture without one.
    ShaderString(std::string str, std::vector<int32_t> vTexs);

    /// The text for these textures. None, and an error in the log, when they are not as many as the places.
    std::optional<std::string> ApplyTexs(std::span<const uint32_t> vTexs) const;

    const std::string m_strOrgString;
    const std::vector<int32_t> m_vTexsPos;
    /// The text between the places: one piece more than there are places.
    std::vector<std::string> m_strSplitOrgString;
};

}  // namespace LightQz
