// Sampling, clipping and the grey state, shared by the fragment shaders of the user interface.
uniform sampler2D _MainTex_Alpha;
uniform sampler2D _Texture2;
uniform sampler2D _ClipTex;
uniform vec4 _ClipRange0;
uniform vec4 _ClipRange1;
uniform vec4 _ClipRange2;
uniform vec4 _ClipRange4;
uniform vec4 _ClipArgs0;
uniform vec4 _ClipArgs1;
uniform vec4 _ClipArgs2;
uniform vec4 _ClipArgs3;
in vec4 vColor;
in vec4 vSource;
in vec2 vUv1;
in vec4 vClip01;
in vec4 vClip23;
in float vGray;

vec4 MainTexel() {
    vec4 texel = texture(_MainTex, vUv);
    texel.a *= texture(_MainTex_Alpha, vUv).r;
    return texel;
}

// In a merged draw call, the tangent's x selects the second texture. Other meshes have no tangents.
vec4 SelectedTexel() {
    vec4 first = MainTexel();
    vec4 second = texture(_Texture2, vUv);
    return vSource.x < 0.5 ? first : second;
}

float Inside(vec2 p, vec4 range, vec4 arguments) {
    vec2 inner = (1.0 - abs(p)) * arguments.xy;
    return range == vec4(0.0) ? 1.0 : clamp(min(inner.x, inner.y), 0.0, 1.0);
}

float Visibility() {
    return texture(_ClipTex, vClip01.xy * 0.5 + 0.5).a *
           Inside(vClip01.xy, _ClipRange0, _ClipArgs0) * Inside(vClip01.zw, _ClipRange1, _ClipArgs1) *
           Inside(vClip23.xy, _ClipRange2, _ClipArgs2) * Inside(vClip23.zw, _ClipRange4, _ClipArgs3);
}

void Output(vec4 color) {
    float visibility = Visibility();
    color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), vGray);
    // With premultiplied alpha, the colour must fade together with the alpha.
    oColor = uPremultiplied > 0.0 ? color * visibility : vec4(color.rgb, color.a * visibility);
}
