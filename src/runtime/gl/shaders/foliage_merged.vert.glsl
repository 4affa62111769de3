uniform float uHasUv2;  // 1 if the mesh has a third uv set.
uniform vec4 _Color;
uniform vec4 _lightingColorArr[ENTRIES];
uniform vec4 _shadowColorArr[ENTRIES];
uniform vec4 _rotXArr[ENTRIES];
uniform float _shadowColorIntensityArr[ENTRIES];
uniform float _ambientColorIntensityArr[ENTRIES];
uniform int _lightingColorArr_Count;
out vec4 vColor;
out float vDepth;

void main() {
    vec4 position = uWorld * vec4(aPosition, 1.0);
    gl_Position = uViewProjection * position;
    vDepth = -(uView * position).z;
    vUv = MainUv();

    float index = uHasUv2 > 0.0 ? aUv2.x : aUv1.x;
    int entry = clamp(int(index + 0.5), 0, min(_lightingColorArr_Count, ENTRIES) - 1);
    vec3 normal = mat3(uNormal) * aNormal;
    vec3 toLight = _rotXArr[entry].xyz;
    float facing = dot(normal, toLight) / max(length(normal) * length(toLight), 0.00001);
    float shade = clamp((0.5 - 0.5 * facing) * _shadowColorIntensityArr[entry], 0.0, 1.0);
    vec3 light = mix(_lightingColorArr[entry].rgb, _shadowColorArr[entry].rgb, shade) +
                 uAmbient[1].rgb * _ambientColorIntensityArr[entry];
    vColor = vec4(light, 1.0) * _Color;
}
