uniform vec4 _Color;
uniform vec4 _MainTex_ST;
in vec3 vDirection;

void main() {
    vec3 direction = normalize(vDirection);
    vec2 uv = vec2(atan(direction.x, direction.z) * 0.15915494 + 0.5, asin(clamp(direction.y, -1.0, 1.0)) * 0.31830989 + 0.5);
    oColor = vec4((texture(_MainTex, uv * _MainTex_ST.xy + _MainTex_ST.zw) * _Color).rgb, 1.0);
}
