void main() {
    oColor = vec4(Quarter(DOWN_TEXELS), 1.0);
}
