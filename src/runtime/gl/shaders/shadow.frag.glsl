uniform vec4 _Color;

void main() {
    float opacity = 0.5;
#ifdef FADED
    opacity *= _Color.a;
    if (opacity <= 0.0) {
        discard;  // Each pixel takes only one shadow, and may still get that of another model.
    }
#endif
    oColor = vec4(Fogged(vec3(0.0)), opacity);
}
