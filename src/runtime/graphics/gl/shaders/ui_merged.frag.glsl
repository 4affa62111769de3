uniform sampler2D _Texture2;

void main() {
    vec4 first = texture(_MainTex, vUv);
    first.a *= texture(_MainTex_Alpha, vUv).r;
    vec4 color = vSource.x < 0.5 ? first : texture(_Texture2, vUv);
    Output(vSource.y > 0.5 ? vec4(vColor.rgb, vColor.a * color.a) : color * vColor);
}
