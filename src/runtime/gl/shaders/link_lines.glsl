// Places the vertices of lightning bolts (BOLT) and beams: up to ten strips that face the camera and run from the
// node's position to that position plus _Direction. Each strip bends into an arc and keeps both ends in place. A bolt
// also moves its inner vertices at random. The position's x is the line, its y the vertex pair and its z the side,
// -0.5 or 0.5; v runs from 0 at the source to 1 at the destination.
const int kLines = 10;
uniform vec4 _Direction;
uniform vec4 _UpDir;              // The direction in which arcs bend.
uniform mat4 _RotMatrix[kLines];  // Rotates that direction around the line.
// The segment count, the texture's speed towards the destination, the width of a bolt or the height of a beam, and the
// v at which the arc is highest.
uniform vec4 _LineInfo[kLines];
#ifdef BOLT
uniform vec4 _LineRandY[kLines];   // The height, the lowest random offset, the range of the offsets and a random seed.
uniform vec4 _LineRandXZ[kLines];  // x is the largest offset out of the plane of the arc.
#else
uniform vec4 _LineSize[kLines];  // x is the width.
#endif

int LineIndex() {
    return min(int(aPosition.x + 0.5), kLines - 1);
}

// The unit vector that is perpendicular to the axis and nearest to `wanted`, or any perpendicular one if there is none.
vec3 Perpendicular(vec3 wanted, vec3 axis) {
    vec3 across = wanted - axis * dot(wanted, axis);
    if (dot(across, across) <= 1e-6 * dot(wanted, wanted)) {
        across = cross(axis, abs(axis.z) < 0.9 ? vec3(0.0, 0.0, 1.0) : vec3(1.0, 0.0, 0.0));
    }
    return normalize(across);
}

// Rises from 0 at the source to 1 at the peak and falls to 0 at the destination. Its slope is in y.
vec2 Arc(float v, float peak) {
    peak = clamp(peak, 0.01, 0.99);
    float span = v < peak ? peak : 1.0 - peak;
    float distanceToPeak = (v - peak) / span;
    return vec2(1.0 - distanceToPeak * distanceToPeak, -2.0 * distanceToPeak / span);
}

vec3 ToViewer(vec3 point) {
    bool orthographic = vec3(uViewProjection[0].w, uViewProjection[1].w, uViewProjection[2].w) == vec3(0.0);
    return orthographic ? vec3(uView[0].z, uView[1].z, uView[2].z) : uEye.xyz - point;
}

vec3 PlacedPosition() {
    vec3 source = uWorld[3].xyz;
    if (aPosition.x >= float(kLines) || dot(_Direction.xyz, _Direction.xyz) < 1e-10) {
        return source;  // The strip collapses and is not drawn.
    }
    int line = LineIndex();
    vec4 info = _LineInfo[line];
    vec3 axis = normalize(_Direction.xyz);
    vec3 up = Perpendicular(mat3(_RotMatrix[line]) * Perpendicular(_UpDir.xyz, axis), axis);
    vec2 arc = Arc(aUv.y, info.w);
    vec3 point = source + _Direction.xyz * aUv.y;
#ifdef BOLT
    // The normal's x is 0 at the two ends, its y a fixed random number and its z a fixed random sign.
    vec4 vertical = _LineRandY[line];
    vec2 noise = fract(sin(aNormal.y * vec2(12.99, 78.23) + vertical.w + aPosition.y / max(info.x, 1.0)) * 437.585);
    point += up * (aNormal.x * (vertical.y + vertical.z * noise.x));
    point += cross(axis, up) * (aNormal.x * aNormal.z * _LineRandXZ[line].x * noise.y);
    float height = vertical.x;
    float width = info.z;
#else
    float height = info.z;
    float width = _LineSize[line].x;
#endif
    point += up * (height * arc.x);
    vec3 tangent = normalize(_Direction.xyz + up * (height * arc.y));
    return point + Perpendicular(cross(tangent, ToViewer(point)), tangent) * (width * aPosition.z);
}

vec2 PlacedUv() {
    return vec2(aUv.x, aUv.y - fract(_LineInfo[LineIndex()].y * uTime.x));
}
