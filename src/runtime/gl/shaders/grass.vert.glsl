uniform vec4 _Wavex;
uniform vec4 _Wavez;
uniform vec4 _Wave;
uniform vec4 _Wind;
uniform vec4 _Posit;
uniform vec4 _Texture2_ST;
out vec4 vColor;
out vec2 vUv1;
out float vDepth;

void main() {
    vec4 position = uWorld * vec4(aPosition, 1.0);

    vec4 phases = (position.x * _Wavex + position.z * _Wavez) / max(_Wind.x, 0.01) + _Wave * (_Wind.y * uTime.x);
    vec4 waves = sin(6.2831853 * fract(phases)) * (_Wind.z * aUv2.x);
    position.xz += vec2(dot(waves, _Wavex), dot(waves, _Wavez));

    vec2 fromFocus = position.xz - _Posit.xy;
    float remaining = _Posit.z > 0.0 ? clamp(4.0 * (1.0 - dot(fromFocus, fromFocus) / _Posit.z), 0.0, 1.0) : 1.0;
    vColor = vec4(aColor.rgb, remaining);
    gl_Position = uViewProjection * position;
    vDepth = -(uView * position).z;
    vUv = MainUv();
    vUv1 = aUv1.xy * _Texture2_ST.xy + _Texture2_ST.zw;
}
