uniform vec4 _OutLineColor1;
uniform vec4 _OutLineColor2;
uniform float _Cutoff;

void main() {
#ifdef HAS_Cutoff
    if (texture(_MainTex, vUv).a < _Cutoff) {
        discard;
    }
#endif
#ifdef OUTER
    vec4 color = _OutLineColor2;
#else
    vec4 color = _OutLineColor1;
#endif
    oColor = vec4(Fogged(color.rgb), color.a);
}
