uniform vec4 _Color;
in vec4 vColor;

void main() {
    vec4 color = _Color * vColor;
    oColor = vec4(Fogged(color.rgb), color.a * texture(_MainTex, vUv).a);
}
