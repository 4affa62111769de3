uniform sampler2D _Texture1;
uniform sampler2D _Texture2;
uniform vec4 _Texture2_ST;
uniform float _Offset;
uniform float _Power;

void main() {
    vec2 direction = texture(_Texture2, vUv * _Texture2_ST.xy + _Texture2_ST.zw).rg * 2.0 + _Offset;
    oColor = texture(_Texture1, vUv + direction * _Power * 20.0);
}
