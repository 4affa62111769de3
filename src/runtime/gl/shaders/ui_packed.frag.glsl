void main() {
    vec4 picked = step(0.500001, vColor);
    vec4 color = clamp((vColor - picked * 0.51) / 0.49, 0.0, 1.0);
    Output(vec4(color.rgb, color.a * min(dot(SelectedTexel(), picked), 1.0)));
}
