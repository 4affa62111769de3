// The tangent's y marks text, which takes only the alpha from its texture.
void main() {
    vec4 color = SelectedTexel();
    Output(vSource.y > 0.5 ? vec4(vColor.rgb, vColor.a * color.a) : color * vColor);
}
