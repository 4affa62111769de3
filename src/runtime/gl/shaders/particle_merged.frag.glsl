uniform vec4 _ClipRange0;
uniform float _MMultiplierArr[ENTRIES];
uniform vec4 _UVTransform1[ENTRIES];
uniform vec4 _TexSampleMode[ENTRIES];
flat in int vEntry;
in vec4 vColor;
in vec2 vPosition;

#ifdef HAS_UVFrame2
uniform sampler2D _Texture2;
uniform vec4 _UVTransform2[ENTRIES];
in vec2 vFilterUv;
#endif

// Samples an image in an atlas as if it were a texture of its own. `area` holds the scale and offset of the image; a
// scale of zero stands for the whole texture. `mode` is (1, 0) to repeat the image and (0, 1) to clamp it.
vec4 Sampled(sampler2D atlas, vec2 uv, vec4 area, vec2 mode) {
    if (area.x == 0.0 || area.y == 0.0) {
        return texture(atlas, uv);
    }
    vec2 inside = mode.x > mode.y ? fract(uv) : clamp(uv, 0.0, 1.0);
    // The filter must not reach the images beside this one.
    vec2 margin = 0.5 / vec2(textureSize(atlas, 0)) * vec2(lessThan(area.xy, vec2(1.0)));
    vec2 at = clamp(inside * area.xy + area.zw, area.zw + margin, area.zw + area.xy - margin);
    return textureGrad(atlas, at, dFdx(uv) * area.xy, dFdy(uv) * area.xy);
}

void main() {
#ifdef HAS_ClipRange0
    if (any(lessThan(vPosition, _ClipRange0.xw)) || any(greaterThan(vPosition, _ClipRange0.zy))) {
        discard;
    }
#endif
    vec4 color = vColor * _MMultiplierArr[vEntry];
    color *= Sampled(_MainTex, vUv, _UVTransform1[vEntry], _TexSampleMode[vEntry].xy);
#ifdef HAS_UVFrame2
    color *= Sampled(_Texture2, vFilterUv, _UVTransform2[vEntry], _TexSampleMode[vEntry].zw);
#endif
    oColor = vec4(Fogged(color.rgb), clamp(color.a, 0.0, 1.0));
}
