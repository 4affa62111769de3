/*
 * Reads one shader property from a stream: type name, flags, then a default value whose layout
 * depends on the type. An unlisted type reads no value and leaves _defaultValue as it was.
 */
#include "data/shader/SHADERPROPERTY.h"

#include "data/stream/ReadCount.h"

namespace LightQz {

using runtime::Mat4;
using runtime::Vec4;

void SHADERPROPERTY::Load(RuvoStream& lf) {
    _strType = lf.ReadString();
    const int32_t count = ReadCountOrZero(lf, RuvoStream::s_IntSize);
    for (int32_t i = 0; i < count; ++i) {
        _vFlags.push_back(lf.ReadInt());
    }

    if (_strType == "2D" || _strType == "2d") {
        _defaultValue = lf.ReadString();
        _IsTex = true;
    } else if (_strType == "float") {
        const float a = lf.ReadFloat();
        _defaultValue = Vec4{a, a, a, a};
    } else if (_strType == "float2") {
        // Braces evaluate left to right, so the first float read becomes x; parentheses would not
        // guarantee that.
        _defaultValue = Vec4{lf.ReadFloat(), lf.ReadFloat(), 0, 0};
    } else if (_strType == "float3") {
        _defaultValue = Vec4{lf.ReadFloat(), lf.ReadFloat(), lf.ReadFloat(), 0};
    } else if (_strType == "range") {
        // The limits are read to advance the stream, then dropped.
        const runtime::Vec3 valueAndLimits = lf.ReadVector3();
        _defaultValue = Vec4{valueAndLimits.x, valueAndLimits.x, valueAndLimits.x, valueAndLimits.x};
    } else if (_strType == "Color" || _strType == "color" || _strType == "float4") {
        _defaultValue = lf.ReadVector4();
    } else if (_strType == "float3x3" || _strType == "float3x4" || _strType == "float4x4") {
        // No bytes are consumed for a matrix.
        _defaultValue = Mat4();
    }
}

}  // namespace LightQz
