uniform float _Radius;

void main() {
    oColor = vec4(Quarter(max(_Radius, 0.5)), 1.0);
}
