uniform sampler2D _Texture1, _Texture2, _Texture3, _Texture4, _Texture5;

void DrawPart(int part, sampler2D image) {
    vec4 cell = SuitCell(part);
    vec2 uv = (vUv - cell.xy) / cell.zw;
    vec4 color = texture(image, uv);  // It is sampled outside the branch, where the derivatives are defined.
    if (all(greaterThanEqual(uv, vec2(0.0))) && all(lessThanEqual(uv, vec2(1.0)))) {
        oColor = color;
    }
}

void main() {
    oColor = vec4(0.0);
    DrawPart(0, _Texture1);
    DrawPart(1, _Texture2);
    DrawPart(2, _Texture3);
    DrawPart(3, _Texture4);
    DrawPart(4, _Texture5);
}
