uniform vec4 _SDirection;
out float vDepth;

void main() {
    vec4 position = uWorld * vec4(aPosition, 1.0);
    vUv = MainUv();
    if (abs(_SDirection.y) < 0.0001) {
        vDepth = 0.0;
        gl_Position = vec4(0.0, 0.0, 2.0, 1.0);  // This lies outside the view volume.
        return;
    }
    position.xyz += _SDirection.xyz * ((_SDirection.w - position.y) / _SDirection.y);
    vDepth = -(uView * position).z;
    gl_Position = OverGround(position);
}
