uniform vec4 _Color;
out vec4 vColor;
out vec2 vUv1;
out vec2 vPosition;
out float vDepth;

#ifdef FLOW
uniform float _MMultiplier;
uniform vec4 _DetailTex_ST;
uniform float _ScrollX, _ScrollY, _Scroll2X, _Scroll2Y;

void SetLayers() {
    vColor = _Color * aColor * vec4(vec3(_MMultiplier), 1.0);
    vUv = MainUv() + fract(vec2(_ScrollX, _ScrollY) * uTime.x);
    vUv1 = aUv.xy * _DetailTex_ST.xy + _DetailTex_ST.zw + fract(vec2(_Scroll2X, _Scroll2Y) * uTime.x);
}
#else
uniform vec4 _Alpha;
uniform float _AlphaCon;
uniform vec4 _MaskTex_ST;

void SetLayers() {
    vColor = 2.0 * _Alpha * _Color * aColor * vec4(1.0, 1.0, 1.0, _AlphaCon);
    vUv = MainUv();
    vUv1 = aUv.xy * _MaskTex_ST.xy + _MaskTex_ST.zw;
}
#endif

void main() {
    vec4 position = uWorld * vec4(aPosition, 1.0);
    gl_Position = uViewProjection * position;
    vPosition = position.xy;
    vDepth = -(uView * position).z;
    SetLayers();
}
