// Places the vertices of ribbon and smoke trails. The normal is the world point, the tangent is the width direction
// (xyz) and the half width (w), and the position's y is the side, -1 or 1. Smoke drifts away from its point along the
// xyz of the second uv set, by its w.
uniform vec4 _Params;  // xy scales the uv.

vec3 PlacedPosition() {
    return aNormal + aTangent.xyz * (aTangent.w * aPosition.y) + aUv1.xyz * aUv1.w;
}

vec2 PlacedUv() {
    return min(aUv.xy * _Params.xy, 1.0);  // The unused vertices beyond the newest point would exceed 1.
}
