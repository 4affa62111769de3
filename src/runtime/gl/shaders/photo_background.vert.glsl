uniform vec4 _posoffset;
uniform vec4 _PosOffset;

void main() {
    vec4 rectangle = _PosOffset.zw != vec2(0.0) ? _PosOffset : _posoffset;
    gl_Position = vec4(rectangle.xy + aPosition.xy * rectangle.zw, 0.0, 1.0);
    vUv = aPosition.xy;
}
