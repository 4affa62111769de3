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

void main() {
    vec4 position = uWorld * vec4(aPosition, 1.0);
    gl_Position = uViewProjection * position;
    vPosition = position.xy;
    vDepth = -(uView * position).z;
    vColor = 2.0 * _TintColor * aColor * _MMultiplier;
    vDissolve = _DissolveTiles.x > 0.0 ? vec4(aUv.xy * _DissolveTiles.xy, aUv.zw) : vec4(0.0);
    vUv = MainUv() + fract(vec2(_ScrollX, _ScrollY) * uTime.x);
    vUv1 = aUv.xy * _DetailTex_ST.xy + _DetailTex_ST.zw + fract(vec2(_Scroll2X, _Scroll2Y) * uTime.x);
}
