uniform float _Intensity;

void main() {
#if defined(HIGH_QUALITY) || defined(PLUS)
    vec3 color = Spread(UP_TEXELS);
#else
    vec3 color = Quarter(UP_TEXELS * 0.5);
#endif
    vec4 base = texture(BASE, vUv);
#if defined(FINAL)
    color *= _Intensity;
#ifdef LINEAR_COLOR
    color = pow(color, vec3(1.0 / 2.2));
#endif
    oColor = vec4(base.rgb + color, base.a);
#elif defined(PLUS)
    oColor = vec4(mix(base.rgb, color, 0.7), 1.0);
#else
    oColor = vec4(base.rgb + color, 1.0);
#endif
}
