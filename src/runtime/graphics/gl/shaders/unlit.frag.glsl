uniform vec4 _Color;
uniform float _Cutoff;
uniform float _CutX;
uniform float _Rev;

void main() {
    vec4 color = texture(_MainTex, vUv) * _Color;
    color.a *= float((max(vUv.x, 0.0) < _CutX) == (_Rev > 0.5));
#ifdef CUTOUT
    if (color.a < _Cutoff) {
        discard;
    }
#endif
    oColor = vec4(Fogged(color.rgb), color.a);
}
