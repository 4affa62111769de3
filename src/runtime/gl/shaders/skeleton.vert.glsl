uniform vec4 _Params;
uniform vec4 _WorldPos;
out vec4 vColor;
out float vDepth;

// Stretches the trailing side and makes it narrower by the same factor, so that the body keeps its area.
vec2 Warped(vec2 offset) {
    float reach = length(_Params.xy);
    vec2 back = reach > 0.0001 ? _Params.xy / reach : vec2(0.0);
    float along = dot(offset, back);
    if (along <= 0.0) {
        return offset;
    }
    float stretch = 1.0 + clamp(0.1 * _Params.z, 0.0, 1.0);
    float share = along / length(offset);
    return back * along * stretch + (offset - back * along) / mix(1.0, stretch, share);
}

void main() {
    vec4 position = uWorld * vec4(aPosition, 1.0);
    position.xy = _WorldPos.xy + Warped(position.xy - _WorldPos.xy);
    gl_Position = uViewProjection * position;
    vDepth = -(uView * position).z;
    vColor = aColor;
    vUv = MainUv();
}
