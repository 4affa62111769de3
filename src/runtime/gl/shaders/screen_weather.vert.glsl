uniform vec4 _posoffset;

void main() {
    gl_Position = vec4(_posoffset.xy + aPosition.xy * _posoffset.zw, 0.0, 1.0);
    vUv = MainUv();
}
