uniform mat4 uNormal;
out vec4 vColor;
out vec3 vNormal;
out vec3 vPosition;
out vec2 vUv1;
out float vDepth;

void main() {
    vec4 position = uWorld * vec4(aPosition, 1.0);
    gl_Position = uViewProjection * position;
    vPosition = position.xyz;
    vDepth = -(uView * position).z;
    vNormal = mat3(uNormal) * aNormal;
    vColor = aColor;
    vUv = MainUv();
    vUv1 = aUv1.xy;
}
