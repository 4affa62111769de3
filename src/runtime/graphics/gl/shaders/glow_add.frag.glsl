uniform sampler2D _Texture2;
uniform float _Radius;
uniform float _Intensity;

void main() {
    vec4 base = texture(_Texture2, vUv);
    oColor = vec4(base.rgb + Spread(_Radius) * _Intensity, base.a);
}
