uniform sampler2D _MainTex_Alpha;
in vec4 vColor;

void main() {
    oColor = texture(_MainTex, vUv) * vColor;
#ifdef HAS_MainTex_Alpha
    oColor.a *= texture(_MainTex_Alpha, vUv).r;
#endif
}
