uniform vec4 _XRayColor;
in vec3 vNormal;
in vec3 vPosition;

void main() {
    float facing = abs(dot(vNormal / max(length(vNormal), 0.00001), normalize(uEye.xyz - vPosition)));
    oColor = vec4(_XRayColor.rgb, _XRayColor.a * (1.0 - 0.6 * facing));
}
