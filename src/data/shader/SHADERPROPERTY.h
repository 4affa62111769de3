#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Matrix.h"

namespace LightQz {

class RuvoStream;

/// A property that a stored shader declares, with the value that it has in new materials.
class SHADERPROPERTY : public LeakTracker {
public:
    using LeakTracker::LeakTracker;

    bool IsTexture() const { return _IsTex; }
    /// Throws OutOfRanceError where the stored counts pass the end.
    void Load(RuvoStream& lf);
    void Destroy() override { _defaultValue = {}; }

    std::string _strType;  // "2D", "float3", "Color", ...
    std::vector<int32_t> _vFlags;
    /// None, the name of a texture, up to four numbers, or a matrix.
    std::variant<std::monostate, std::string, runtime::Vec4, runtime::Mat4> _defaultValue;
    bool _IsTex = false;
};

}  // namespace LightQz
