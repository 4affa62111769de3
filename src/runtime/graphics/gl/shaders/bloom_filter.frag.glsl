uniform float _Threshold;
uniform float _Cutoff;

void main() {
#ifdef ANTI_FLICKER
    vec3 color = Quarter(1.0);
#else
    vec3 color = texture(_MainTex, vUv).rgb;
#endif
#ifdef LINEAR_COLOR
    color = pow(color, vec3(2.2));
#endif
    float bright = Brightness(color);
    float knee = _Threshold * 0.5 + 0.0001;
    float soft = clamp(bright - _Threshold + knee, 0.0, 2.0 * knee);
    float kept = max(bright - _Threshold, soft * soft / (4.0 * knee)) / max(bright, 0.0001);
    oColor = vec4(min(color * kept, vec3(_Cutoff > 0.0 ? _Cutoff : 65000.0)), 1.0);
}
