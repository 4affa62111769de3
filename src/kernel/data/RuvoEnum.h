#pragma once

#include <cstdint>
#include <string_view>

namespace LightQz {

/// Base class of enumerations that are modelled as classes. Each subclass passes its own name. In debug mode, a
/// duplicate value is logged.
class RuvoEnum {
public:
    int32_t Val;

protected:
    RuvoEnum(std::string_view className, int32_t value);
};

}  // namespace LightQz
