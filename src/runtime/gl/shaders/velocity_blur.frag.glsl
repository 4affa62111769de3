uniform sampler2D _Texture1;
uniform sampler2D _Texture2;
uniform vec4 _VelocityScale;
uniform vec4 _SampleNum;

void main() {
    vec2 stored = texture(_MainTex, vUv).rg * 255.0;
    vec2 velocity = (stored - 127.5) / 127.5;
    velocity *= step(vec2(1.0 / 127.0), abs(velocity)) * texture(_Texture2, vUv).a;
    velocity *= _VelocityScale.xy * 0.001;
    int count = clamp(int(_SampleNum.x), 1, 32);
    vec4 sum = vec4(0.0);
    for (int i = 0; i < count; ++i) {
        sum += texture(_Texture1, vUv + velocity * (float(i) / float(count)));
    }
    oColor = sum / float(count);
}
