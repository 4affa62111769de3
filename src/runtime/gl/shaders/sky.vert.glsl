out vec3 vDirection;

void main() {
    vDirection = aPosition;
    gl_Position = (uViewProjection * vec4(uEye.xyz + aPosition, 1.0)).xyww;
    vUv = vec2(0.0);
}
