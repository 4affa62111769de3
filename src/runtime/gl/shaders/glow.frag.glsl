uniform vec4 _GlowColor;

void main() {
    vec4 color = texture(_MainTex, vUv) * _GlowColor;
    oColor = vec4(Fogged(color.rgb), color.a);
    // The depth of the first drawing may have been rounded differently, and must not hide this one.
    gl_FragDepth = gl_FragCoord.z - 0.000001 - 0.25 * fwidth(gl_FragCoord.z);
}
