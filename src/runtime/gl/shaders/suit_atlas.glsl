// The layout of the atlases of a merged suit. The legs and the chest share the upper row, and the helmet, the gloves
// and the shoes the lower one.
uniform vec4 _UVPos1;  // x is the width of the first column, and w the height of the lower row.
uniform vec4 _UVPos2;  // y is the width of the gloves.

// The corner and the size of a part's cell.
vec4 SuitCell(int part) {
    float column = _UVPos1.x;
    float row = _UVPos1.w;
    float shoes = column + _UVPos2.y;
    vec4 cells[5] = vec4[5](vec4(column, row, 1.0 - column, 1.0 - row), vec4(0.0, 0.0, column, row),
                            vec4(column, 0.0, _UVPos2.y, row), vec4(0.0, row, column, 1.0 - row),
                            vec4(shoes, 0.0, 1.0 - shoes, row));
    return cells[part];
}

// Where a part's own uv lies in the atlas. It keeps a texel away from the cell's edge, so that filtering does not reach
// the neighbour.
vec2 SuitAtlasUv(int part, vec2 uv, vec2 texel) {
    vec4 cell = SuitCell(part);
    vec2 repeated = mix(fract(uv), uv, equal(uv, vec2(1.0)));
    return cell.xy + clamp(repeated * cell.zw, texel, cell.zw - texel);
}
