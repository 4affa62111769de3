#pragma once

#include <string>
#include <string_view>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// Parameters that position the main camera.
struct DISPLAYCAMERADATA {
    runtime::Vec3 _bias;
    float _dis = -1;
    float _angle = 44;  // degrees
    float _speed = 5;   // speed of the transition to these parameters

    void CopyPropertiesFrom(const DISPLAYCAMERADATA& other) { *this = other; }

    /// Interpolates everything but the speed into `to`. `t` runs from 0 to 1.
    static void SimpleLerp(const DISPLAYCAMERADATA& data0, const DISPLAYCAMERADATA& data1, DISPLAYCAMERADATA& to,
                           float t);
    /// Like `SimpleLerp`, with `t` given by the position of `x` between the two edges.
    static void Lerp(const DISPLAYCAMERADATA& data0, const DISPLAYCAMERADATA& data1, DISPLAYCAMERADATA& to, float edge0,
                     float edge1, float x);

    /// Returns bias, distance, angle and speed joined by "_", the format of saved cameras.
    std::string ToString() const;
    /// A string with fewer than six fields changes nothing. A field that is not a number throws ParseError.
    void FromString(std::string_view text);
};

}  // namespace LightQz
