uniform float _alpha;

void main() {
    oColor = texture(_MainTex, vUv) * vec4(1.0, 1.0, 1.0, _alpha);
}
