uniform sampler2D _BlurTex;
uniform float _FocalDistance;

void main() {
    float distanceToEye = max(mix(uClips.x, uClips.y, SceneDepth(vUv)), 0.0001);
    float defocus = abs(1.0 - mix(uClips.x, uClips.y, _FocalDistance) / distanceToEye);
    oColor = mix(texture(_MainTex, vUv), texture(_BlurTex, vUv), smoothstep(0.1, 0.5, defocus));
}
