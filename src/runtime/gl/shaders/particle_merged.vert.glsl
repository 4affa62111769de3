uniform vec4 _TransRow0[ENTRIES];
uniform vec4 _TransRow1[ENTRIES];
uniform vec4 _TransRow2[ENTRIES];
uniform vec4 _TintColorArr[ENTRIES];
uniform vec4 _UVFrame1[ENTRIES];
uniform vec4 _UVTransform1[ENTRIES];
uniform float _MMultiplierArr[ENTRIES];
out vec4 vColor;
out float vDepth;

void main() {
    int entry = clamp(int(aUv1.x + 0.5), 0, ENTRIES - 1);
    vec4 local = vec4(aPosition, 1.0);
    vec4 position = uWorld * vec4(dot(_TransRow0[entry], local), dot(_TransRow1[entry], local), dot(_TransRow2[entry], local), 1.0);
    gl_Position = uViewProjection * position;
    vDepth = -(uView * position).z;
    vColor = 2.0 * _TintColorArr[entry] * aColor * _MMultiplierArr[entry];
    vec2 uv = MainUv() * _UVTransform1[entry].zw + _UVTransform1[entry].xy;
    vUv = uv * _UVFrame1[entry].zw + _UVFrame1[entry].xy;
}
