uniform float _OutLineWidth;
out float vDepth;

#ifdef OUTER
const float kShare = 1.0;
#else
const float kShare = 0.5;
#endif

void main() {
    vec4 position = uWorld * vec4(aPosition, 1.0);
    vDepth = -(uView * position).z;
    vUv = MainUv();

    // The lengths of these rows are the scales of the projection. They give the size of the view at this depth.
    mat4 rows = transpose(uViewProjection);
    float halfHeight = dot(rows[3], position) / length(rows[1].xyz);
    float width = 0.008 * halfHeight * _OutLineWidth * kShare;
    vec2 outward = (mat3(uView) * mat3(uNormal) * aNormal).xy;
    outward /= max(length(outward), 0.00001);
    gl_Position = uViewProjection * (position + vec4(vec3(outward * width, 0.0) * mat3(uView), 0.0));

    // Only the depth moves backwards, which puts the outer ring behind the inner one and both behind the model.
    vec4 behind = uViewProjection * (position + vec4(vec3(0.0, 0.0, -4.0 * width) * mat3(uView), 0.0));
    gl_Position.z = behind.z * gl_Position.w / behind.w;
}
