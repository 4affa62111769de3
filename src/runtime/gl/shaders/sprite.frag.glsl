uniform vec4 _Color;
uniform float _FlashCol;
in vec4 vColor;

void main() {
    vec4 color = texture(_MainTex, vUv) * _Color * vColor;
    oColor = vec4(Fogged(Flashed(color.rgb, _FlashCol)), color.a);
}
