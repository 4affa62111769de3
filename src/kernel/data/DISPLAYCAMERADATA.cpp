/*
 * Blends camera parameters and converts them to and from text. Lerp turns a position between two
 * edges into a ratio and leaves the blending to SimpleLerp.
 */
#include "kernel/data/DISPLAYCAMERADATA.h"

#include "kernel/data/StringProxy.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

void DISPLAYCAMERADATA::SimpleLerp(const DISPLAYCAMERADATA& data0, const DISPLAYCAMERADATA& data1,
                                   DISPLAYCAMERADATA& to, float t) {
    to._bias = runtime::Lerp(data0._bias, data1._bias, t);
    to._dis = runtime::Lerp(data0._dis, data1._dis, t);
    to._angle = runtime::Lerp(data0._angle, data1._angle, t);
}

void DISPLAYCAMERADATA::Lerp(const DISPLAYCAMERADATA& data0, const DISPLAYCAMERADATA& data1, DISPLAYCAMERADATA& to,
                             float edge0, float edge1, float x) {
    const float step = x < edge0 ? 0.0f : 1.0f;  // used if both edges are equal
    // With edges 10 and 20, x = 15 gives 0.5. Equal edges would divide by zero, so the step
    // replaces the ratio there.
    SimpleLerp(data0, data1, to, edge0 == edge1 ? step : (x - edge0) / (edge1 - edge0));
}

std::string DISPLAYCAMERADATA::ToString() const {
    std::string text = runtime::ToText(_bias.x);
    // This order must match the indices that FromString reads.
    for (const float value : {_bias.y, _bias.z, _dis, _angle, _speed}) {
        text += "_" + runtime::ToText(value);
    }
    return text;
}

void DISPLAYCAMERADATA::FromString(std::string_view text) {
    const std::vector<std::string> pieces = StringProxy::Split(text, '_');
    if (pieces.size() < 6) {
        return;
    }
    // All six numbers are parsed before the assignment, so a field that throws leaves the object
    // unchanged. Fields after the sixth are ignored.
    const auto number = [&](int i) { return StringProxy::String2Float(pieces[i]); };
    *this = {{number(0), number(1), number(2)}, number(3), number(4), number(5)};
}

}  // namespace LightQz
