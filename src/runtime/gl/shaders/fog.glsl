// Fog, shared by the fragment shaders of the scene.
uniform vec4 uFogColor;
in float vDepth;

vec3 Fogged(vec3 color) {
#ifdef USES_FOG
    float remaining = 1.0;
    if (uFog.x == 1.0) {
        remaining = (uFog.w - vDepth) / max(uFog.w - uFog.z, 0.0001);
    } else if (uFog.x == 2.0) {
        remaining = exp(-uFog.y * vDepth);
    } else if (uFog.x == 3.0) {
        float density = uFog.y * vDepth;
        remaining = exp(-density * density);
    }
    return mix(uFogColor.rgb, color, clamp(remaining, 0.0, 1.0));
#else
    return color;
#endif
}
