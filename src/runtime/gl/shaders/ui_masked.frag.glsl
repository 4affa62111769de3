uniform sampler2D _Mask;

void main() {
    vec4 color = SelectedTexel() * vColor;
    color.a *= texture(_Mask, vUv1).a;
    Output(color);
}
