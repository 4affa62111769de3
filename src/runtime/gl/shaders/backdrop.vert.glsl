uniform vec4 _PosOffset;
out vec4 vColor;
out float vDepth;

void main() {
    if (_PosOffset.zw != vec2(0.0)) {
        // It lies just in front of the far plane, so that it covers nothing that has written its depth.
        gl_Position = vec4(_PosOffset.xy + aPosition.xy * _PosOffset.zw, 0.9999, 1.0);
        vDepth = 0.0;
    } else {
        vec4 position = uWorld * vec4(aPosition, 1.0);
        gl_Position = uViewProjection * position;
        vDepth = -(uView * position).z;
    }
    vColor = aColor;
    vUv = MainUv();
}
