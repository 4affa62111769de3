void main() {
    vec4 color = texture(_MainTex, vUv);
    oColor = vec4(Fogged(color.rgb), color.a);
}
