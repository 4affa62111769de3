uniform vec4 _Color;

void main() {
    oColor = vec4(Fogged(_Color.rgb), _Color.a);
}
