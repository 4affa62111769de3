void main() {
    oColor = vec4(vec3(SceneDepth(vUv)), 1.0);
}
