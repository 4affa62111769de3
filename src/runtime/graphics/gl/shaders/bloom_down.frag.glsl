void main() {
    oColor = vec4(Quarter(1.0), 1.0);
}
