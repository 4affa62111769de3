uniform sampler2D _DetailTex;
uniform vec4 _ClipRange0;
in vec4 vDissolve;
in vec4 vColor;
in vec2 vUv1;
in vec2 vPosition;

#ifdef FILTER
uniform sampler2D _Texture2;
in vec2 vFilterUv;
#endif

float RandomAt(ivec2 cell, int variant) {
    uint bits = uint(cell.x) * 0x9E3779B1u + uint(cell.y) * 0x85EBCA77u + uint(variant) * 0xC2B2AE3Du;
    bits = (bits ^ (bits >> 15)) * 0x2C1B3C6Du;
    return float((bits ^ (bits >> 13)) & 0xFFFFu) / 65535.0;
}

float Noise(vec2 point, int variant) {
    ivec2 cell = ivec2(point);
    vec2 blend = smoothstep(0.0, 1.0, fract(point));
    return mix(mix(RandomAt(cell, variant), RandomAt(cell + ivec2(1, 0), variant), blend.x),
               mix(RandomAt(cell + ivec2(0, 1), variant), RandomAt(cell + ivec2(1, 1), variant), blend.x), blend.y);
}

// The fraction of this pixel that the dissolve amount leaves.
float Undissolved() {
    const float kEdge = 0.08;
    vec2 point = fract(vDissolve.xy);
    int variant = int(vDissolve.w + 0.5);
    float noise = 0.7 * Noise(point * 5.0, variant) + 0.3 * Noise(point * 13.0, variant);
    // Most values of the noise lie near 0.5. Spreading them makes the holes grow at an even rate.
    float threshold = vDissolve.z * (1.0 + kEdge);
    return smoothstep(threshold - kEdge, threshold, smoothstep(0.1, 0.9, noise));
}

void main() {
#ifdef HAS_ClipRange0
    if (any(lessThan(vPosition, _ClipRange0.xw)) || any(greaterThan(vPosition, _ClipRange0.zy))) {
        discard;
    }
#endif
    vec4 color = texture(_MainTex, vUv) * vColor;
#ifdef HAS_DetailTex
    color *= texture(_DetailTex, vUv1);
#endif
#ifdef FILTER
    color *= texture(_Texture2, vFilterUv);
#endif
#ifdef HAS_Gray
    color.rgb = Gray(color.rgb);
#endif
    oColor = vec4(Fogged(color.rgb), clamp(color.a, 0.0, 1.0));
#ifdef HAS_DissolveTiles
    if (vDissolve.z > 0.0) {
        oColor.a *= Undissolved();
    }
#endif
}
