#pragma once

#include <string>
#include <string_view>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// A placement of the main camera.
struct DISPLAYCAMERADATA {
    runtime::Vec3 _bias;
    float _dis = -1;
    float _angle = 44;  // degrees
    float _speed = 5;   // of the move to this placement

    void CopyPropertiesFrom(const DISPLAYCAMERADATA& other) { *this = other; }

    /// Writes what lies between two placements, except for the speed. `t` counts from 0 to 1.
    static void SimpleLerp(const DISPLAYCAMERADATA& data0, const DISPLAYCAMERADATA& data1, DISPLAYCAMERADATA& to,
                           float t);
    /// The same for an `x` between two edges.
    static void Lerp(const DISPLAYCAMERADATA& data0, const DISPLAYCAMERADATA& data1, DISPLAYCAMERADATA& to, float edge0,
                     float edge1, float x);

    /// Bias, distance, angle and speed joined by "_", as saved cameras are stored.
    std::string ToString() const;
    /// A text with fewer than six pieces changes nothing, one whose pieces are no numbers throws ParseError.
    void FromString(std::string_view text);
};

}  // namespace LightQz
