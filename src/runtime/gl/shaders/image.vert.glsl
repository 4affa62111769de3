void main() {
    gl_Position = uViewProjection * (uWorld * vec4(aPosition, 1.0));
    vUv = MainUv();
}
