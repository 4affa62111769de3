uniform sampler2D _Texture2;
uniform float _Radius;

void main() {
    oColor = vec4(texture(_Texture2, vUv).rgb + Spread(_Radius), 1.0);
}
