uniform vec4 _PanelAlphaMix;
uniform vec4 _ClipRange0;
uniform vec4 _ClipRange1;
uniform vec4 _ClipRange2;
uniform vec4 _ClipRange4;  // This is the fourth range.
uniform vec4 _ClipArgs0;
uniform vec4 _ClipArgs1;
uniform vec4 _ClipArgs2;
uniform vec4 _ClipArgs3;
out vec4 vColor;
out vec4 vSource;
out vec2 vUv1;
out vec4 vClip01;
out vec4 vClip23;
#ifdef HAS_GrayWidgets
out float vGray;
#endif

vec2 RotatedClipPoint(vec4 range, vec4 arguments) {
    vec2 rotation = arguments.zw;  // The sine and cosine of the angle.
    vec2 p = vec2(aPosition.x * rotation.y - aPosition.y * rotation.x, aPosition.x * rotation.x + aPosition.y * rotation.y);
    return p * range.zw + range.xy;
}

void main() {
    gl_Position = uViewProjection * (uWorld * vec4(aPosition, 1.0));
    vec2 uv = aUv.xy;
#ifdef HAS_GrayWidgets
    vGray = step(_PanelAlphaMix.y, uv.y);
    uv.y -= 20.0 * vGray;
#endif
    vUv = uv * _MainTex_ST.xy + _MainTex_ST.zw;
    vUv1 = aUv1.xy;
    vColor = aColor;
    vSource = aTangent;
    vClip01 = vec4(RotatedClipPoint(_ClipRange0, _ClipArgs0), RotatedClipPoint(_ClipRange1, _ClipArgs1));
    vClip23 = vec4(RotatedClipPoint(_ClipRange2, _ClipArgs2), RotatedClipPoint(_ClipRange4, _ClipArgs3));
}
