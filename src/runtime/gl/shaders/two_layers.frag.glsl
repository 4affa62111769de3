uniform float _Range;
uniform vec4 _ClipRange0;
in vec4 vColor;
in vec2 vUv1;
in vec2 vPosition;

#ifdef FLOW
uniform sampler2D _DetailTex;

// The gradients are those of the unwrapped coordinates, so that the mip level does not jump at the seam.
vec4 Tiled(sampler2D image, vec2 uv) {
    return textureGrad(image, fract(uv), dFdx(uv), dFdy(uv));
}

vec4 Layers() {
    return Tiled(_MainTex, vUv) * Tiled(_DetailTex, vUv1);
}
#else
uniform sampler2D _MaskTex;

vec4 Layers() {
    vec4 mask = texture(_MaskTex, vUv1);
    return texture(_MainTex, vUv) * vec4(1.0, 1.0, 1.0, mask.r * mask.a);
}
#endif

// The share of a pixel that _Range leaves. The edge of the dissolved area is soft.
float Undissolved(vec4 texel) {
    const float edge = 0.1;
    float brightness = max(texel.r, max(texel.g, texel.b)) * texel.a;
    return clamp((brightness - mix(-edge, 1.0, _Range)) / edge, 0.0, 1.0);
}

void main() {
    vec4 texel = Layers();
    if (_ClipRange0 != vec4(0.0) &&
        (any(lessThan(vPosition, _ClipRange0.xw)) || any(greaterThan(vPosition, _ClipRange0.zy)))) {
        discard;
    }
    vec4 color = texel * vColor;
    oColor = vec4(Fogged(color.rgb), clamp(color.a, 0.0, 1.0) * Undissolved(texel));
}
