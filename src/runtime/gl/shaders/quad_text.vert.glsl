uniform vec4 _PosUV[192];
uniform vec4 _Color[48];
uniform int _Color_Count;
out vec4 vColor;

void main() {
    int corner = clamp(int(aPosition.z + 0.5), 0, 191);
    gl_Position = vec4(_PosUV[corner].x, -_PosUV[corner].y, 0.0, 1.0);
    vUv = _PosUV[corner].zw;
    vColor = _Color[min(corner / 4, min(_Color_Count, 48) - 1)];
}
