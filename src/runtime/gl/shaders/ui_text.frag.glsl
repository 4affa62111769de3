void main() {
    Output(vec4(vColor.rgb, vColor.a * texture(_MainTex, vUv).a));
}
