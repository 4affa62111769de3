in vec4 vColor;

void main() {
    oColor = vec4(vColor.rgb, vColor.a * texture(_MainTex, vUv).a);
}
