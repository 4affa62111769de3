uniform sampler2D _Texture1;
uniform sampler2D _Texture2;
uniform vec4 _SpriteParameter;

void main() {
    vec2 cells = max(floor(_SpriteParameter.xy), vec2(1.0));
    float cell = mod(floor(_SpriteParameter.z + uTime.x * _SpriteParameter.w), cells.x * cells.y);
    // The first cell is at the top left.
    vec2 corner = vec2(mod(cell, cells.x), cells.y - 1.0 - floor(cell / cells.x));
    vec2 margin = min(0.5 * cells / vec2(textureSize(_Texture1, 0)), 0.5);  // It keeps the neighbouring cells out.
    vec4 over = texture(_Texture1, (clamp(vUv, margin, 1.0 - margin) + corner) / cells);
    vec4 image = texture(_Texture2, vUv);
    oColor = vec4(mix(image.rgb, over.rgb, over.a), image.a);
}
