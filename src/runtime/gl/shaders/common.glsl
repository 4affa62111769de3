// Declarations at the start of every vertex and fragment shader.
precision highp float;
precision highp int;
precision highp sampler2D;

layout(std140) uniform Frame {
    mat4 uViewProjection;
    mat4 uView;
    vec4 uEye;
    vec4 uAmbient[3];  // From above, from the sides and from below.
    vec4 uFog;   // The FogMode (0 for no fog), density, start and end.
    vec4 uTime;  // x is the time in seconds.
};
