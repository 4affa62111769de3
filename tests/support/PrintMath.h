#pragma once

#include <ostream>

#include "runtime/math/Matrix.h"
#include "runtime/math/Rotation.h"
#include "runtime/math/Shapes.h"
#include "runtime/math/Vectors.h"

// GoogleTest calls these for the operands of a failed comparison, and would otherwise print their bytes. Every test
// file is compiled with this header.

namespace runtime {

inline void PrintTo(const Vec2& value, std::ostream* out) {
    *out << ToText(value);
}
inline void PrintTo(const Vec3& value, std::ostream* out) {
    *out << ToText(value);
}
inline void PrintTo(const Vec4& value, std::ostream* out) {
    *out << ToText(value);
}
inline void PrintTo(const Color& value, std::ostream* out) {
    *out << ToText(value);
}
inline void PrintTo(const Quat& value, std::ostream* out) {
    *out << ToText(value);
}
inline void PrintTo(const Mat4& value, std::ostream* out) {
    *out << ToText(value);
}
inline void PrintTo(const Rect& value, std::ostream* out) {
    *out << ToText(value);
}
inline void PrintTo(const Bounds& value, std::ostream* out) {
    *out << ToText(value);
}

}  // namespace runtime
