uniform float _Threshold;
uniform float _Cutoff;
uniform float _PrefilterOffs;
uniform float _Exposure;
uniform float _Hide_MaxValue;

void main() {
#ifdef ANTI_FLICKER
    vec3 color = Quarter(1.0);
#else
    vec3 color = texture(_MainTex, vUv + _PrefilterOffs / vec2(textureSize(_MainTex, 0))).rgb;
#endif
#ifdef LINEAR_COLOR
    color = pow(color, vec3(2.2));
#endif
    float bright = Brightness(color);
    float excess = max(bright - _Threshold, 0.0);
#ifdef PLUS
    color = min(color * (excess / max(bright, 0.0001) * _Exposure), vec3(_Hide_MaxValue));
#else
    color *= min(excess * inversesqrt(max(_Cutoff - _Threshold, 0.0001)), 1.0);
#endif
    oColor = vec4(color, 1.0);
}
