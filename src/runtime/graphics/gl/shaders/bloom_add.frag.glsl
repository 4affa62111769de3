uniform sampler2D _BaseTex;
uniform float _SampleScale;
uniform float _Intensity;

void main() {
#ifdef HIGH_QUALITY
    vec3 color = Spread(_SampleScale);
#else
    vec3 color = Quarter(_SampleScale * 0.5);
#endif
    color *= _Intensity;
#ifdef LINEAR_COLOR
    color = pow(color, vec3(1.0 / 2.2));
#endif
    vec4 base = texture(_BaseTex, vUv);
    oColor = vec4(base.rgb + color, base.a);
}
