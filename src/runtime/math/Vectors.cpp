/*
 * Turns vectors and colours into text and lists their fields by name for the type descriptions.
 * The longer text forms are built from the number overload of ToText, so number formatting is
 * decided in one place.
 */
#include "runtime/math/Vectors.h"

#include "runtime/core/Numbers.h"
#include "runtime/core/Types.h"

namespace runtime {

// These instantiations match the `extern template` declarations in the header; without them, other
// files that call TypeOf for these types would not link.
template const Type& TypeOf<Vec2>();
template const Type& TypeOf<Vec3>();
template const Type& TypeOf<Vec4>();
template const Type& TypeOf<Color>();
static const Described<Vec2> describedVec2;
static const Described<Vec3> describedVec3;
static const Described<Vec4> describedVec4;
static const Described<Color> describedColor;

std::string ToText(const Vec2& v) {
    return "(" + ToText(v.x) + ", " + ToText(v.y) + ")";
}

std::string ToText(const Vec3& v) {
    return "(" + ToText(v.x) + ", " + ToText(v.y) + ", " + ToText(v.z) + ")";
}

std::string ToText(const Vec4& v) {
    return "(" + ToText(v.x) + ", " + ToText(v.y) + ", " + ToText(v.z) + ", " + ToText(v.w) + ")";
}

// Goes through the conversion to Vec4, so the text lists r, g, b, a and looks like a vector's.
std::string ToText(const Color& c) {
    return ToText(Vec4(c));
}

void Describe(TypeInfo<Vec2>& type) {
    type.Name("NativeEngine.Vec2").Field("x", &Vec2::x).Field("y", &Vec2::y);
}

void Describe(TypeInfo<Vec3>& type) {
    type.Name("NativeEngine.Vec3").Field("x", &Vec3::x).Field("y", &Vec3::y).Field("z", &Vec3::z);
}

void Describe(TypeInfo<Vec4>& type) {
    type.Name("NativeEngine.Vec4").Field("x", &Vec4::x).Field("y", &Vec4::y).Field("z", &Vec4::z).Field("w", &Vec4::w);
}

void Describe(TypeInfo<Color>& type) {
    type.Name("NativeEngine.Color")
        .Field("r", &Color::r)
        .Field("g", &Color::g)
        .Field("b", &Color::b)
        .Field("a", &Color::a);
}

}  // namespace runtime
