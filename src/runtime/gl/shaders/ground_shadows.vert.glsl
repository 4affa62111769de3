uniform vec4 _PosOffset[100];
out float vDepth;

void main() {
    vec4 square = _PosOffset[clamp(int(aPosition.y + 0.5), 0, 99)];
    vec2 point = square.xy + aPosition.xz * square.zw;
    vec4 position = uWorld * vec4(point.x, 0.0, point.y, 1.0);
    vDepth = -(uView * position).z;
    vUv = MainUv();
    gl_Position = OverGround(position);
}
