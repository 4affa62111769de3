out vec3 vOffset;

void main() {
    vOffset = mat3(uWorld) * aPosition;
    gl_Position = uViewProjection * (uWorld * vec4(aPosition, 1.0));
    vUv = MainUv();
}
