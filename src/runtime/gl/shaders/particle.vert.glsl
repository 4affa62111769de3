uniform vec4 _TintColor;
uniform float _MMultiplier;
uniform vec4 _DetailTex_ST;
uniform float _ScrollX;
uniform float _ScrollY;
uniform float _Scroll2X;
uniform float _Scroll2Y;
uniform vec4 _DissolveTiles;
out vec4 vDissolve;  // The position in tiles, the amount and the variant of the pattern.
out vec4 vColor;
out vec2 vUv1;
out vec2 vPosition;
out float vDepth;

#ifdef FILTER
uniform vec4 _Color;
uniform vec4 _Scroll_X_Y_2X_2Y;
uniform vec4 _Texture2_ST;
out vec2 vFilterUv;
#endif

#ifdef BILLBOARDS
uniform mat4 _TransMatrix[ENTRIES];
uniform vec4 _TransPos[ENTRIES];
uniform int _TransPos_Count;

vec3 Turned(vec3 point) {
    int entry = clamp(int(aUv2.x + 0.5), 0, min(_TransPos_Count, ENTRIES) - 1);
    vec4 pivot = _TransPos[entry];  // Its w is 1 until the material has received the arrays.
    return pivot.w == 0.0 ? pivot.xyz + mat3(_TransMatrix[entry]) * (point - pivot.xyz) : point;
}
#else
#define Turned(point) point
#endif

void main() {
    vec4 position = uWorld * vec4(Turned(aPosition), 1.0);
    gl_Position = uViewProjection * position;
    vPosition = position.xy;
    vDepth = -(uView * position).z;
    vColor = 2.0 * _TintColor * aColor * _MMultiplier;
    vDissolve = _DissolveTiles.x > 0.0 ? vec4(aUv.xy * _DissolveTiles.xy, aUv.zw) : vec4(0.0);
    vUv = MainUv() + fract(vec2(_ScrollX, _ScrollY) * uTime.x);
    vUv1 = aUv.xy * _DetailTex_ST.xy + _DetailTex_ST.zw + fract(vec2(_Scroll2X, _Scroll2Y) * uTime.x);
#ifdef FILTER
    vec4 scroll = fract(_Scroll_X_Y_2X_2Y * uTime.x);
    vColor *= _Color;
    vUv += scroll.xy;
    vFilterUv = aUv.xy * _Texture2_ST.xy + _Texture2_ST.zw + fract(vec2(_Scroll2X, _Scroll2Y) * uTime.x) + scroll.zw;
#endif
}
