uniform sampler2D _TexAll;
uniform sampler2D _TexAllDepth;
uniform sampler2D _TexMainDepth;
uniform sampler2D _DistortionMap;
uniform float _DistortStrength;
uniform float _DistortOffset;

void main() {
    vec2 direction = texture(_DistortionMap, vUv).rg * _DistortStrength + _DistortOffset / vec2(textureSize(_TexAll, 0));
    bool near = texture(_TexMainDepth, vUv).r < texture(_TexAllDepth, vUv).r;
    oColor = texture(_TexAll, near ? vUv + direction : vUv);
}
