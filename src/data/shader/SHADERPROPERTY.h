#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Matrix.h"

namespace LightQz {

class RuvoStream;

/// A property declared by a stored shader, with its default value.
class SHADERPROPERTY : public LeakTracker {
public:
    using LeakTracker::LeakTracker;

    bool IsTexture() const { return _IsTex; }
    /// Throws OutOfRanceError if a stored count exceeds the remaining bytes.
    void Load(RuvoStream& lf);
    void Destroy() override { _defaultValue = {}; }

    std::string _strType;  // "2D", "float3", "Color", ...
    std::vector<int32_t> _vFlags;
    /// None, the name of a texture, up to four numbers, or a matrix.
    std::variant<std::monostate, std::string, runtime::Vec4, runtime::Mat4> _defaultValue;
    bool _IsTex = false;
};

}  // namespace LightQz
