uniform vec4 _PosOffset[ENTRIES];
uniform vec4 _UVOffset[ENTRIES];
uniform vec4 _Color[ENTRIES];
uniform int _PosOffset_Count;
uniform int _UVOffset_Count;
uniform int _Color_Count;
out vec4 vColor;

int Entry(int count) {  // A single vector applies to every rectangle.
    return clamp(int(aPosition.z + 0.5), 0, min(count, ENTRIES) - 1);
}

void main() {
    vec4 position = _PosOffset[Entry(_PosOffset_Count)];
    vec4 part = _UVOffset[Entry(_UVOffset_Count)];
    gl_Position = vec4(position.xy + aPosition.xy * position.zw, 0.0, 1.0);
#ifdef Y_DOWN
    gl_Position.y = -gl_Position.y;
#endif
    vUv = MainUv() * part.zw + part.xy;
    vUv.y = 1.0 - vUv.y;
    vColor = _Color[Entry(_Color_Count)];
}
