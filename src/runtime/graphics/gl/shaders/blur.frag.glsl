uniform vec4 _Offsets;

void main() {
    vec2 direction = _Offsets.xy / vec2(textureSize(_MainTex, 0));
    oColor = texture(_MainTex, vUv) * 0.227027 +
             (texture(_MainTex, vUv + direction) + texture(_MainTex, vUv - direction)) * 0.194595 +
             (texture(_MainTex, vUv + direction * 2.0) + texture(_MainTex, vUv - direction * 2.0)) * 0.121622 +
             (texture(_MainTex, vUv + direction * 3.0) + texture(_MainTex, vUv - direction * 3.0)) * 0.054054 +
             (texture(_MainTex, vUv + direction * 4.0) + texture(_MainTex, vUv - direction * 4.0)) * 0.016216;
}
