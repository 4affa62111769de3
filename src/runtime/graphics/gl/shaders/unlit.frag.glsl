uniform vec4 _Color;
uniform float _Cutoff;

void main() {
    vec4 color = texture(_MainTex, vUv) * _Color;
#ifdef CUTOUT
    if (color.a < _Cutoff) {
        discard;
    }
#endif
    oColor = vec4(Fogged(color.rgb), color.a);
}
