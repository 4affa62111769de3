uniform sampler2D _DetailTex;
uniform vec4 _ClipRange0;
in vec4 vColor;
in vec2 vUv1;
in vec2 vPosition;

void main() {
    if (_ClipRange0 != vec4(0.0) &&
        (any(lessThan(vPosition, _ClipRange0.xw)) || any(greaterThan(vPosition, _ClipRange0.zy)))) {
        discard;
    }
    vec4 color = texture(_MainTex, vUv) * texture(_DetailTex, vUv1) * vColor;
    oColor = vec4(Fogged(color.rgb), clamp(color.a, 0.0, 1.0));
}
