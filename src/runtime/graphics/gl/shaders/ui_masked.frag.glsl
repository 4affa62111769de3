uniform sampler2D _Mask;

void main() {
    vec4 color = texture(_MainTex, vUv) * vColor;
    color.a *= texture(_MainTex_Alpha, vUv).r * texture(_Mask, vUv1).a;
    Output(color);
}
