void main() {
    oColor = vec4(Fogged(vec3(0.0)), 0.5);
}
