// Follows ribbon.glsl or link_lines.glsl. It makes the vertex shader after it see an ordinary mesh in world space, so
// every program can draw trails, bolts and beams. The channels that the placement used read as neutral values.
#define uWorld mat4(1.0)
#define aPosition PlacedPosition()
#define aUv vec4(PlacedUv(), 0.0, 0.0)
#define aUv1 vec4(0.0)
#define aNormal vec3(0.0, 1.0, 0.0)
#define aTangent vec4(0.0)
