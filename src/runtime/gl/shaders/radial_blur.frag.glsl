uniform float _fSampleDist;
uniform float _fSampleStrength;

void main() {
    vec2 inward = vec2(0.5) - vUv;
    float span = length(inward);
    vec2 direction = inward / max(span, 0.0001) * _fSampleDist;
    vec4 color = texture(_MainTex, vUv);
    vec4 sum = color;
    for (int i = 1; i <= 5; ++i) {
        float reach = 0.016 * float(i);
        sum += texture(_MainTex, vUv + direction * reach) + texture(_MainTex, vUv - direction * reach);
    }
    oColor = mix(color, sum / 11.0, clamp(span * _fSampleStrength, 0.0, 1.0));
}
