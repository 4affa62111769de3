uniform sampler2D _BaseTex;
uniform float _SampleScale;

void main() {
#ifdef HIGH_QUALITY
    vec3 color = Spread(_SampleScale);
#else
    vec3 color = Quarter(_SampleScale * 0.5);
#endif
    oColor = vec4(texture(_BaseTex, vUv).rgb + color, 1.0);
}
