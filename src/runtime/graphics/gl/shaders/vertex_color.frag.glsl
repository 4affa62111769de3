in vec4 vColor;

void main() {
    oColor = texture(_MainTex, vUv) * vColor;
}
