uniform vec4 _Color;
in vec4 vColor;

void main() {
    vec4 color = texture(_MainTex, vUv) * _Color * vColor;
    oColor = vec4(Fogged(color.rgb), color.a);
}
