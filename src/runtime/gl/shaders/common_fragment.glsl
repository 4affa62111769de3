// Declarations of every fragment shader.
uniform float uPremultiplied;
uniform sampler2D _MainTex;
in vec2 vUv;
out vec4 oColor;

#ifdef HAS_Opacity
#define main Shade  // The main function is in fade.glsl.
#endif

vec3 Flashed(vec3 color, float level) {
    return mix(color, vec3(1.0), clamp(level, 0.0, 1.0));
}

vec3 Gray(vec3 color) {
    return vec3(dot(color, vec3(0.299, 0.587, 0.114)));
}
