uniform vec4 _Offsets;

// A kernel of nine texels. The outer samples lie between two texels, so that filtering reads both.
const float kPosition[5] = float[5](0.0, 1.384615, -1.384615, 3.230769, -3.230769);
const float kWeight[5] = float[5](0.227027, 0.316216, 0.316216, 0.070270, 0.070270);

vec4 Line(vec2 uv, vec2 spacing) {
    vec4 sum = vec4(0.0);
    for (int i = 0; i < 5; ++i) {
        sum += textureLod(_MainTex, uv + spacing * kPosition[i], 0.0) * kWeight[i];
    }
    return sum;
}

void main() {
    vec2 spacing = _Offsets.xy * max(1.0 / vec2(textureSize(_MainTex, 0)), fwidth(vUv));
    if (_Offsets.x == 0.0 || _Offsets.y == 0.0) {
        oColor = Line(vUv, spacing);
        return;
    }
    oColor = vec4(0.0);
    for (int i = 0; i < 5; ++i) {
        oColor += Line(vUv + vec2(0.0, spacing.y * kPosition[i]), vec2(spacing.x, 0.0)) * kWeight[i];
    }
}
