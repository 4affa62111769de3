out vec4 vColor;
out vec3 vNormal;
out vec3 vPosition;
#ifdef USES_LIGHT_MAP
out vec2 vUv1;
#endif
out float vDepth;

#ifdef HAS_Transforms
uniform vec4 _Transforms[100];
uniform mat4 _Rotation;
#endif

#ifdef MERGED_SUIT
uniform vec4 _Color1[5], _Color2[5], _FlowLightColor[5];
uniform float _ChangeSpeed[5], _FlashCol[5];
uniform int _Color1_Count, _Color2_Count, _FlowLightColor_Count, _ChangeSpeed_Count, _FlashCol_Count;
flat out int vPart;
// A single value applies to every part.
#define OF_PART(values, count) values[clamp(vPart, 0, max(count, 1) - 1)]
#elif defined(CHARACTER)
uniform vec4 _Color1, _Color2, _FlowLightColor;
uniform float _ChangeSpeed, _FlashCol;
#define OF_PART(value, count) value
#endif

#ifdef CHARACTER
uniform float _Playing;
out vec4 vTint;  // The colour of the cycle; w is the flash level.
out vec3 vFlowLight;
out vec2 vFlowUv;

void SetCharacterLook() {
#ifdef MERGED_SUIT
    vPart = clamp(int(aUv2.x + 0.5), 0, 4);
#endif
    // The owner moves the pair of colours on by one whenever this blend starts again.
    float blend = fract(2.0 * OF_PART(_ChangeSpeed, _ChangeSpeed_Count) * uTime.x);
    vTint.rgb = mix(OF_PART(_Color1, _Color1_Count).rgb, OF_PART(_Color2, _Color2_Count).rgb, blend);
    vTint.w = OF_PART(_FlashCol, _FlashCol_Count);
    vFlowLight = OF_PART(_FlowLightColor, _FlowLightColor_Count).rgb * _Playing;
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
#ifdef USES_LIGHT_MAP
    vec4 area = uLightMapScaleOffset;
    vUv1 = aUv1.xy * area.xy + area.zw;
#endif
#ifdef CHARACTER
    SetCharacterLook();
#endif
}
