// Sampling, clipping and the grey state, shared by the fragment shaders of the user interface.
uniform sampler2D _MainTex_Alpha;
uniform sampler2D _Texture2;
uniform sampler2D _ClipTex;
uniform vec4 _ClipArgs0;
uniform vec4 _ClipArgs1;
uniform vec4 _ClipArgs2;
uniform vec4 _ClipArgs3;
in vec4 vColor;
in vec4 vSource;
in vec2 vUv1;
in vec4 vClip01;
in vec4 vClip23;
#ifdef HAS_GrayWidgets
in float vGray;
#endif

vec4 MainTexel() {
    vec4 texel = texture(_MainTex, vUv);
#ifdef HAS_MainTex_Alpha
    texel.a *= texture(_MainTex_Alpha, vUv).r;
#endif
    return texel;
}

// In a merged draw call, the tangent's x selects the second texture. Other meshes have no tangents.
vec4 SelectedTexel() {
    vec4 first = MainTexel();
#ifdef HAS_Texture2
    vec4 second = texture(_Texture2, vUv);
#else
    vec4 second = vec4(1.0);
#endif
    return vSource.x < 0.5 ? first : second;
}

float Inside(vec2 p, vec4 arguments) {
    vec2 inner = (1.0 - abs(p)) * arguments.xy;
    return clamp(min(inner.x, inner.y), 0.0, 1.0);
}

float Visibility() {
    float visibility = 1.0;
#ifdef HAS_ClipTex
    visibility *= texture(_ClipTex, vClip01.xy * 0.5 + 0.5).a;
#endif
#ifdef HAS_ClipRange0
    visibility *= Inside(vClip01.xy, _ClipArgs0);
#endif
#ifdef HAS_ClipRange1
    visibility *= Inside(vClip01.zw, _ClipArgs1);
#endif
#ifdef HAS_ClipRange2
    visibility *= Inside(vClip23.xy, _ClipArgs2);
#endif
#ifdef HAS_ClipRange4
    visibility *= Inside(vClip23.zw, _ClipArgs3);
#endif
    return visibility;
}

void Output(vec4 color) {
    float visibility = Visibility();
#ifdef HAS_GrayWidgets
    color.rgb = mix(color.rgb, Gray(color.rgb), vGray);
#endif
    // With premultiplied alpha, the colour must fade together with the alpha.
    oColor = uPremultiplied > 0.0 ? color * visibility : vec4(color.rgb, color.a * visibility);
}
