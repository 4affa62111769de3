uniform sampler2D _Texture2;

void main() {
    oColor = texture(_Texture2, vUv);
}
