// Declarations of every vertex shader. The attribute locations are the values of MeshChannel.
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec4 aTangent;
layout(location = 3) in vec4 aColor;
layout(location = 4) in vec4 aUv;
layout(location = 5) in vec4 aUv1;
layout(location = 6) in vec4 aUv2;
layout(location = 7) in vec4 aUv3;
uniform mat4 uWorld;
uniform mat4 uNormal;
uniform vec4 uLightMapScaleOffset;
uniform vec4 _MainTex_ST;
out vec2 vUv;

// The clip position of a point on the ground, with the depth of a point 2 cm nearer to the camera. A shadow then covers
// the ground, but not the feet that stand on it.
vec4 OverGround(vec4 position) {
    vec4 clip = uViewProjection * position;
    vec4 nearer = uViewProjection * (position + vec4(vec3(0.0, 0.0, 0.02) * mat3(uView), 0.0));
    return nearer.w > 0.1 ? vec4(clip.xy, nearer.z * clip.w / nearer.w, clip.w) : clip;
}

// This is a macro so that it reads the uv that placed_vertex.glsl substitutes.
#define MainUv() (aUv.xy * _MainTex_ST.xy + _MainTex_ST.zw)
