out vec4 vColor;
out float vDepth;

void main() {
    vec4 position = uWorld * vec4(aPosition, 1.0);
    gl_Position = uViewProjection * position;
    vDepth = -(uView * position).z;
    vColor = vec4(1.0, 1.0, 1.0, aUv1.x);
    vUv = MainUv();
}
