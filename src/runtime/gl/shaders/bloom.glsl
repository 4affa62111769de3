// Sampling kernels of the bloom shaders, and the properties in which bloom plus differs.
#ifdef PLUS
uniform sampler2D _Texture2;
uniform float _Radius;
#define BASE _Texture2
#define UP_TEXELS (0.5 + 5.0 * _Radius)
#define DOWN_TEXELS UP_TEXELS
#else
uniform sampler2D _BaseTex;
uniform float _SampleScale;
#define BASE _BaseTex
#define UP_TEXELS _SampleScale
#define DOWN_TEXELS 1.0
#endif

float Brightness(vec3 color) {
    return max(color.r, max(color.g, color.b));
}
vec3 Spread(float texels) {  // A 3 x 3 tent filter.
    vec2 d = texels / vec2(textureSize(_MainTex, 0));
    vec3 sum = texture(_MainTex, vUv).rgb * 4.0;
    sum += (texture(_MainTex, vUv + vec2(d.x, 0.0)).rgb + texture(_MainTex, vUv - vec2(d.x, 0.0)).rgb +
            texture(_MainTex, vUv + vec2(0.0, d.y)).rgb + texture(_MainTex, vUv - vec2(0.0, d.y)).rgb) * 2.0;
    sum += texture(_MainTex, vUv + d).rgb + texture(_MainTex, vUv - d).rgb +
           texture(_MainTex, vUv + vec2(d.x, -d.y)).rgb + texture(_MainTex, vUv + vec2(-d.x, d.y)).rgb;
    return sum / 16.0;
}
vec3 Quarter(float texels) {  // Four samples between texels, each the mean of four texels.
    vec2 d = texels / vec2(textureSize(_MainTex, 0));
    vec3 a = texture(_MainTex, vUv + d).rgb, b = texture(_MainTex, vUv - d).rgb;
    vec3 c = texture(_MainTex, vUv + vec2(d.x, -d.y)).rgb, e = texture(_MainTex, vUv + vec2(-d.x, d.y)).rgb;
#ifdef ANTI_FLICKER
    // Single bright pixels get less weight, because they would flicker as they move.
    vec4 w = 1.0 / (1.0 + vec4(Brightness(a), Brightness(b), Brightness(c), Brightness(e)));
    return (a * w.x + b * w.y + c * w.z + e * w.w) / (w.x + w.y + w.z + w.w);
#else
    return (a + b + c + e) * 0.25;
#endif
}
