uniform mat4 uNormal;
out vec4 vColor;
out vec3 vNormal;
out vec3 vPosition;
out vec2 vUv1;
out float vDepth;

#ifdef HAS_Transforms
uniform vec4 _Transforms[100];
uniform mat4 _Rotation;
#endif

#ifdef CHARACTER
uniform vec4 _Color1;
uniform vec4 _Color2;
uniform float _ChangeSpeed;
uniform float _FlashCol;
uniform vec4 _FlowLightColor;
uniform float _Playing;
out vec4 vTint;  // The colour of the cycle; w is the flash level.
out vec3 vFlowLight;
out vec2 vFlowUv;

void SetCharacterLook() {
    // The owner moves the pair of colours on by one whenever this blend starts again.
    vTint = vec4(mix(_Color1.rgb, _Color2.rgb, fract(2.0 * _ChangeSpeed * uTime.x)), _FlashCol);
    vFlowLight = _FlowLightColor.rgb * _Playing;
    vFlowUv = aUv.xy - vec2(0.0, fract(0.5 * uTime.x));
}
#endif

void main() {
    vec3 point = aPosition;
    vec3 normal = aNormal;
#ifdef HAS_Transforms
    vec4 copy = _Transforms[clamp(int(aUv1.x + 0.5), 0, 99)];
    point = copy.xyz + mat3(_Rotation) * point * copy.w;
    normal = mat3(_Rotation) * normal;
#endif
    vec4 position = uWorld * vec4(point, 1.0);
    gl_Position = uViewProjection * position;
    vPosition = position.xyz;
    vDepth = -(uView * position).z;
    vNormal = mat3(uNormal) * normal;
    vColor = aColor;
    vUv = MainUv();
    vUv1 = aUv1.xy;
#ifdef CHARACTER
    SetCharacterLook();
#endif
}
