uniform sampler2D _BlurTex;
uniform float _FocalDistance;

void main() {
    float defocus = abs(SceneDepth(vUv) - _FocalDistance);
    oColor = mix(texture(_MainTex, vUv), texture(_BlurTex, vUv), clamp(defocus * 4.0, 0.0, 1.0));
}
