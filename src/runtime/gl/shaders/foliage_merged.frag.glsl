uniform float _Cutoff;
in vec4 vColor;

void main() {
    vec4 color = texture(_MainTex, vUv) * vColor;
    if (color.a < _Cutoff) {
        discard;
    }
    oColor = vec4(Fogged(color.rgb), color.a);
}
