void main() {
    oColor = texture(_MainTex, vUv);
}
