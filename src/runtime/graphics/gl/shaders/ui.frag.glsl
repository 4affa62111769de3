void main() {
    vec4 color = texture(_MainTex, vUv) * vColor;
    color.a *= texture(_MainTex_Alpha, vUv).r;
    Output(color);
}
