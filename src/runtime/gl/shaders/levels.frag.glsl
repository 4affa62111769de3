uniform float _rCoeff;
uniform float _gCoeff;
uniform float _bCoeff;
uniform float _contrast;
uniform float _brightness;
uniform float _gamma;

void main() {
    vec4 color = texture(_MainTex, vUv);
    vec3 middle = vec3(_rCoeff, _gCoeff, _bCoeff);
    vec3 changed = (color.rgb - middle) * (1.0 + _contrast) + middle + _brightness;
    oColor = vec4(pow(max(changed, 0.0), vec3(1.0 / max(_gamma, 0.0001))), color.a);
}
