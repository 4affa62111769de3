uniform vec4 _ArrColor[ENTRIES];
uniform int _ArrColor_Count;
out vec4 vColor;
out float vDepth;

void main() {
    vec4 position = uWorld * vec4(aPosition, 1.0);
    gl_Position = uViewProjection * position;
    vDepth = -(uView * position).z;
    vColor = _ArrColor[clamp(int(aUv2.x + 0.5), 0, min(_ArrColor_Count, ENTRIES) - 1)];
    vUv = MainUv();
}
