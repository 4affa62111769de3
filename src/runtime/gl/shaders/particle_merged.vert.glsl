uniform vec4 _TransRow0[ENTRIES];
uniform vec4 _TransRow1[ENTRIES];
uniform vec4 _TransRow2[ENTRIES];
uniform vec4 _TintColorArr[ENTRIES];
uniform vec4 _UVFrame1[ENTRIES];
flat out int vEntry;
out vec4 vColor;
out vec2 vPosition;
out float vDepth;

#ifdef HAS_UVFrame2
uniform vec4 _UVFrame2[ENTRIES];
uniform vec4 _ScrollArr[ENTRIES];
out vec2 vFilterUv;
#endif

void main() {
    vEntry = clamp(int(aUv2.x + 0.5), 0, ENTRIES - 1);
    vec4 local = vec4(aPosition, 1.0);
    vec4 position = uWorld * vec4(dot(_TransRow0[vEntry], local), dot(_TransRow1[vEntry], local), dot(_TransRow2[vEntry], local), 1.0);
    gl_Position = uViewProjection * position;
    vPosition = position.xy;
    vDepth = -(uView * position).z;
    vColor = _TintColorArr[vEntry] * aColor;
    vUv = MainUv() * _UVFrame1[vEntry].xy + _UVFrame1[vEntry].zw;
#ifdef HAS_UVFrame2
    vec4 scroll = fract(_ScrollArr[vEntry] * uTime.x);
    vUv += scroll.xy;
    vFilterUv = aUv.xy * _UVFrame2[vEntry].xy + _UVFrame2[vEntry].zw + scroll.zw;
#endif
}
