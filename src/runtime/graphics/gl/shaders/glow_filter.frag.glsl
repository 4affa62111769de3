uniform float _Threshold;
uniform float _Exposure;
uniform float _Hide_MaxValue;

void main() {
    vec3 color = texture(_MainTex, vUv).rgb;
    float bright = Brightness(color);
    color *= max(bright - _Threshold * _Exposure, 0.0) / max(bright, 0.0001);
    oColor = vec4(min(color, vec3(_Hide_MaxValue)), 1.0);
}
