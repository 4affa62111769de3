layout(std140) uniform Lights {
    vec4 uLightPosition[8];      // With w = 0, xyz is the direction towards the light.
    vec4 uLightColor[8];      // w is the range.
    vec4 uLightDirection[8];  // The axis of a spot light; w is the cosine at its edge, or -1 for no cone.
    vec4 uLightCount;
};
uniform vec4 _Color;
uniform float _Cutoff;
uniform sampler2D uLightMap;
uniform float uLightMapScale;
in vec3 vNormal;
in vec3 vPosition;
#ifdef USES_LIGHT_MAP
in vec2 vUv1;
#endif

vec3 Light(vec3 normal) {
#ifdef USES_LIGHT_MAP
    return texture(uLightMap, vUv1).rgb * uLightMapScale;
#else
    vec3 sum = mix(uAmbient[1].rgb, (normal.y > 0.0 ? uAmbient[0] : uAmbient[2]).rgb, abs(normal.y));
    for (int i = 0; i < int(uLightCount.x); ++i) {
        vec3 direction = uLightPosition[i].xyz - vPosition * uLightPosition[i].w;
        float span = length(direction);
        direction /= max(span, 0.00001);
        float strength = max(dot(normal, direction), 0.0);
        if (uLightPosition[i].w > 0.0) {
            float remaining = clamp(1.0 - span * span / max(uLightColor[i].w * uLightColor[i].w, 0.00001), 0.0, 1.0);
            strength *= remaining * remaining;
            float edge = uLightDirection[i].w;
            if (edge > -1.0) {
                strength *= smoothstep(edge, mix(edge, 1.0, 0.3), -dot(direction, uLightDirection[i].xyz));
            }
        }
        sum += uLightColor[i].rgb * strength;
    }
    return sum;
#endif
}

uniform vec4 _LightDir;

float Highlight(vec3 normal) {
    if (_LightDir.xyz == vec3(0.0)) {
        return 0.0;
    }
    vec3 toLight = normalize(_LightDir.w > 0.5 ? -_LightDir.xyz : _LightDir.xyz);
    vec3 toEye = normalize(uEye.xyz - vPosition);
    return pow(max(dot(reflect(-toLight, normal), toEye), 0.0), 12.0) * step(0.0001, dot(normal, toLight));
}

#ifdef LAMPS
uniform vec4 _centerPos, _centerPos0, _centerPos1, _centerPos2, _centerPos3;
uniform vec4 _maskColor, _maskColor0, _maskColor1, _maskColor2, _maskColor3;

vec3 Lamp(vec4 position, vec4 color) {
    return color.rgb * color.a * clamp(1.0 - distance(vPosition, position.xyz) / max(position.w, 0.0001), 0.0, 1.0);
}
vec3 Lamps() {
    return Lamp(_centerPos, _maskColor) + Lamp(_centerPos0, _maskColor0) + Lamp(_centerPos1, _maskColor1) +
           Lamp(_centerPos2, _maskColor2) + Lamp(_centerPos3, _maskColor3);
}
#else
vec3 Lamps() {
    return vec3(0.0);
}
#endif

uniform vec4 _RimColor;
uniform float _RimValue;
uniform vec4 _Parameter;

vec3 Rim(vec3 normal) {
    float strength = _RimValue + _Parameter.z;
    if (strength <= 0.0) {
        return vec3(0.0);
    }
    float grazing = 1.0 - abs(dot(normal, normalize(uEye.xyz - vPosition)));
    return _RimColor.rgb * (_RimColor.a * strength * grazing * grazing);
}

#ifdef CHARACTER
uniform sampler2D _Texture2;
uniform sampler2D _Texture3;
in vec4 vTint;
in vec3 vFlowLight;
in vec2 vFlowUv;
#else
uniform float _FlashCol;
#endif

#ifdef MERGED_SUIT
flat in int vPart;
#endif

void main() {
#ifdef MERGED_SUIT
    vec2 uv = SuitAtlasUv(vPart, vUv, 1.0 / vec2(textureSize(_MainTex, 0)));
#else
    vec2 uv = vUv;
#endif
    vec4 color = texture(_MainTex, uv) * _Color;
#ifdef CUTOUT
    if (color.a < _Cutoff) {
        discard;
    }
#endif
    vec3 normal = vNormal / max(length(vNormal), 0.00001);  // A mesh may have no normals.
    color.rgb *= Light(normal) + Lamps();
#ifdef HAS_LightDir
    color.rgb += Highlight(normal);
#endif
#if defined(HAS_RimValue) || defined(HAS_Parameter)
    color.rgb += Rim(normal);
#endif
#ifdef CHARACTER
    vec2 mask = vec2(1.0);
#ifdef HAS_Texture3
    mask = texture(_Texture3, uv).rg;
#endif
    color.rgb *= mix(vec3(1.0), vTint.rgb, mask.r);
#ifdef HAS_Texture2
    color.rgb += texture(_Texture2, fract(vFlowUv)).rgb * vFlowLight * mask.g;
#endif
    float flash = vTint.w;
#else
    float flash = _FlashCol;
#endif
    oColor = vec4(Fogged(Flashed(color.rgb, flash)), color.a);
}
