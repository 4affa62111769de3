uniform vec4 _Param;
in vec3 vOffset;

void main() {
    oColor = vec4(vec3(clamp(length(vOffset) * _Param.y - _Param.z, 0.0, 1.0)), 1.0);
}
