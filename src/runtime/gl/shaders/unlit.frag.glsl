uniform vec4 _Color;
uniform float _Cutoff;
uniform float _CutX;
uniform float _Rev;
uniform float _FlashCol;
uniform sampler2D _MainTex_Alpha;

void main() {
    vec4 color = texture(_MainTex, vUv) * _Color;
    color.a *= float((max(vUv.x, 0.0) < _CutX) == (_Rev > 0.5));
#ifdef HAS_MainTex_Alpha
    color.a *= texture(_MainTex_Alpha, vUv).r;
#endif
#ifdef HAS_Gray
    color.rgb = Gray(color.rgb);
#endif
#ifdef CUTOUT
    if (color.a < _Cutoff) {
        discard;
    }
#endif
    oColor = vec4(Fogged(Flashed(color.rgb, _FlashCol)), color.a);
}
