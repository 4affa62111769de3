uniform sampler2D _TexAll;
uniform sampler2D _TexAllDepth;
uniform sampler2D _TexMainDepth;
uniform sampler2D _DistortionMap;
uniform float _DistortStrength;
uniform float _DistortOffset;

void main() {
    // The map was blended over transparent black, so its colour is already multiplied by its alpha.
    vec4 map = texture(_DistortionMap, vUv);
    vec2 shift = (map.rg * 2.0 - _DistortOffset * map.a) * _DistortStrength * 20.0;
    bool visible = texture(_TexMainDepth, vUv).r < texture(_TexAllDepth, vUv).r;
    oColor = texture(_TexAll, visible ? vUv + shift : vUv);
}
