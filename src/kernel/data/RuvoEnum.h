#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// An enumeration value as a class: each enumeration derives its own and names itself. In debug mode, a value that the
/// enumeration already has is logged.
class RuvoEnum {
public:
    int32_t Val;

protected:
    RuvoEnum(std::string_view className, int32_t value);
};

}  // namespace LightQz
