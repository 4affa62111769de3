uniform sampler2D _GrabTexture;
uniform vec4 _Intensity;
uniform float _R;
uniform float _Delta;
uniform float _rCoeff, _gCoeff, _bCoeff;
uniform float _brightness;
uniform float _contrast;
uniform float _gamma;

void main() {
    vec2 size = vec2(textureSize(_GrabTexture, 0));
    vec2 outward = (vUv * 2.0 - 1.0) * size / length(size);
    float radius = length(outward);
    float across = clamp((_R - radius) / max(_Delta, 0.0001), 0.0, 1.0);  // From the front of the wave to its back.
    float wave = 0.5 - 0.5 * cos(across * 6.2831853);

    vec4 color = texture(_GrabTexture, vUv - outward / max(radius, 0.0001) * _Intensity.xy * wave);
    vec3 brightened = color.rgb * (1.0 + _Intensity.z * wave) * _brightness;
    vec3 contrasted = mix(vec3(_rCoeff, _gCoeff, _bCoeff), brightened, _contrast);
    oColor = vec4(pow(max(contrasted, 0.0), vec3(1.0 / max(_gamma, 0.0001))), color.a);
}
