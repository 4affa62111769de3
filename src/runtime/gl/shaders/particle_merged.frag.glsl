in vec4 vColor;

void main() {
    vec4 color = texture(_MainTex, vUv) * vColor;
    oColor = vec4(Fogged(color.rgb), clamp(color.a, 0.0, 1.0));
}
