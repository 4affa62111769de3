uniform sampler2D _Texture2;
uniform float _Cutoff;
in vec4 vColor;
in vec2 vUv1;

void main() {
    vec4 color = texture(_MainTex, vUv) * vColor;
    if (color.a < _Cutoff) {
        discard;
    }
#ifdef HAS_Texture2
    color.rgb *= texture(_Texture2, vUv1).rgb * 2.0;
#endif
    oColor = vec4(Fogged(color.rgb), 1.0);
}
