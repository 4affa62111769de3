uniform vec4 _Color;
uniform vec4 _OutLineColor;
uniform float _Thickness;
uniform float _FlashCol;
in vec4 vColor;

// The highest alpha at this distance in texels.
float Coverage(float texels) {
    vec2 reach = texels / vec2(textureSize(_MainTex, 0));
    float coverage = 0.0;
    for (int i = 0; i < 8; ++i) {
        float angle = 0.78539816 * float(i);
        coverage = max(coverage, texture(_MainTex, vUv + reach * vec2(cos(angle), sin(angle))).a);
    }
    return coverage;
}

void main() {
    vec4 texel = texture(_MainTex, vUv);
    float inner = Coverage(0.5 * _Thickness);
    vec4 ring = mix(_OutLineColor, _Color, inner);
    float ringAlpha = ring.a * max(inner, Coverage(_Thickness)) * (1.0 - texel.a);
    float alpha = texel.a + ringAlpha;
    vec3 body = Flashed(texel.rgb * vColor.rgb, _FlashCol);
    vec3 color = (body * texel.a + ring.rgb * ringAlpha) / max(alpha, 0.0001);
    oColor = vec4(Fogged(color), alpha * vColor.a);
}
