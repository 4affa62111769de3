uniform vec4 _hide_ColorToIlluminance;

void main() {
    vec4 color = texture(_MainTex, vUv);
    oColor = vec4(vec3(dot(color.rgb, _hide_ColorToIlluminance.xyz)), color.a);
}
